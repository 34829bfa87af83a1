#pragma once

#include <Vyk/PixelProcessing/Operations/BordersManagementMode.h>

#include <cstddef>
#include <cstdint>
#include <functional>
#include <vector>

namespace Vyk
{

class PixelData;

/// Reads rows of a plane, with the pixels that a filter needs beyond both ends.
class WideRows
{
public:
    /// The plane is one of a planar image of type 8u, 16s, 16u or 32f, the mode mirrorBorder,
    /// replicateEdgesBorder or zeroPadding.
    WideRows(const PixelData& pixels, int plane, int left, int right, BordersManagementMode mode);

    void Read(int y, float* row) const;

    /// Only for type 8u.
    void Read(int y, std::uint8_t* row) const;

    std::size_t GetLength() const;

private:
    template <class T, class Number>
    void ReadAs(int y, Number* row) const;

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

/// Vectors that lie across cache lines take twice as long to load.
struct alignas(64) CacheLine
{
    std::byte bytes[64];
};

/// Walks down an image and shows the rows in the window around the pixels of one row, with what lies above
/// and below the image. Numbers are floats or bytes.
template <class Number>
class WindowRowsOf
{
public:
    /// Samples after the end of each row that may be read and written too.
    static constexpr int kSlack = 64;

    /// Writes a row of the image.
    using Reader = std::function<void(int y, Number* row)>;

    WindowRowsOf(int height, std::size_t length, int top, int bottom, BordersManagementMode mode,
                 Reader read);

    /// From the top of the window to its bottom, at first that of row 0.
    const Number* const* GetRows() const { return rows_.data(); }

    void MoveDown();

private:
    void Load(int y, Number* row) const;

    int height_;
    std::size_t length_;
    BordersManagementMode mode_;
    Reader read_;
    std::vector<CacheLine> lines_;
    std::vector<Number*> rows_;
    int lastRow_;  ///< of the window
};

class WindowRows : public WindowRowsOf<float>
{
public:
    using WindowRowsOf::WindowRowsOf;

    /// Shows a plane as WideRows reads it.
    WindowRows(const PixelData& pixels, int plane, const WindowReach& reach, BordersManagementMode mode);

private:
    WindowRows(int height, const WideRows& rows, const WindowReach& reach, BordersManagementMode mode);
};

}  // namespace Vyk
