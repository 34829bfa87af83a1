#pragma once

#include <Vyk/PixelProcessing/BordersManagementMode.h>

#include <cstddef>
#include <vector>

namespace Vyk
{

class PixelData;

/// How far the window of a filter reaches from its pixel.
struct WindowReach
{
    int left;
    int right;
    int top;
    int bottom;
};

/// Walks down a plane and shows the rows in the window around the pixels of one row, as floats and with what
/// lies beyond the edges of the image.
class WindowRows
{
public:
    /// Samples after the end of each row that may be read too.
    static constexpr int kSlack = 32;

    /// The plane is one of a planar image of type 8u, 16s or 32f, the mode mirrorBorder, replicateEdgesBorder
    /// or zeroPadding.
    WindowRows(const PixelData& pixels, int plane, const WindowReach& reach, BordersManagementMode mode);

    /// The rows from the top of the window to its bottom, each from the left of the window of its first
    /// pixel.
    const float* const* GetRows() const { return rows_.data(); }

    void MoveDown();

private:
    void Load(int y, float* row) const;

    const PixelData& pixels_;
    int plane_;
    WindowReach reach_;
    BordersManagementMode mode_;
    std::vector<int> outerColumns_;  ///< where the pixels left and right of the image come from
    std::vector<float> samples_;
    std::vector<float*> rows_;
    int lastRow_;  ///< of the window
};

}  // namespace Vyk
