#pragma once

#include <Vyk/PixelProcessing/Operations/BordersManagementMode.h>

#include "Foundation/System/Vectorized.h"

#include <cstddef>
#include <functional>
#include <vector>

namespace Vyk
{

class PixelData;

template <class T>
VYK_VECTORIZED void CopyAsFloats(const T* from, float* to, std::ptrdiff_t count)
{
    for (std::ptrdiff_t x = 0; x < count; ++x)
        to[x] = static_cast<float>(from[x]);
}

/// Reads rows of a plane as floats, with the pixels that a filter needs beyond both ends.
class WideRows
{
public:
    /// The plane is one of a planar image of type 8u, 16s, 16u or 32f, the mode mirrorBorder,
    /// replicateEdgesBorder or zeroPadding.
    WideRows(const PixelData& pixels, int plane, int left, int right, BordersManagementMode mode);

    void Read(int y, float* row) const;

    std::size_t GetLength() const;

private:
    const PixelData& pixels_;
    int plane_;
    int left_;
    bool isPadded_;
    std::vector<int> outerColumns_;  ///< where the pixels beyond the ends come from
};

/// How far the window of a filter reaches from its pixel.
struct WindowReach
{
    int left;
    int right;
    int top;
    int bottom;
};

/// Walks down an image and shows the rows in the window around the pixels of one row, with what lies above
/// and below the image.
class WindowRows
{
public:
    /// Samples after the end of each row that may be read and written too.
    static constexpr int kSlack = 32;

    /// Writes a row of the image.
    using Reader = std::function<void(int y, float* row)>;

    WindowRows(int height, std::size_t length, int top, int bottom, BordersManagementMode mode, Reader read);

    /// Shows a plane as WideRows reads it.
    WindowRows(const PixelData& pixels, int plane, const WindowReach& reach, BordersManagementMode mode);

    /// From the top of the window to its bottom, at first that of row 0.
    const float* const* GetRows() const { return rows_.data(); }

    void MoveDown();

private:
    WindowRows(int height, const WideRows& rows, const WindowReach& reach, BordersManagementMode mode);
    void Load(int y, float* row) const;

    int height_;
    std::size_t length_;
    BordersManagementMode mode_;
    Reader read_;
    std::vector<float> samples_;
    std::vector<float*> rows_;
    int lastRow_;  ///< of the window
};

}  // namespace Vyk
