/*
 * Works on the pixels near a line segment, one image row at a time. ForEachRowNearSegment limits
 * columns and rows to the valid part of the image within reach of the segment and hands each such
 * row to an operation. MarkNearPixels and LowerToDistance do the work on one row: the first writes
 * a fixed value, the second keeps the smaller distance, so its row must already hold distances.
 */
#pragma once

#include <Vyk/Core/CStyle/VYKImage.h>

#include "Foundation/System/Vectorized.h"
#include "PixelProcessing/Buffers/Operands.h"
#include "PixelProcessing/Drawing/SegmentRow.h"

#include <algorithm>
#include <cmath>

namespace Vyk
{

template <class T>
void MarkNearPixels(const SegmentRow& segment, float squaredRadius, T value, T* row, int from, int to)
{
    NarrowToNearPixels(segment, squaredRadius, from, to);
    std::fill(row + from, row + to, value);
}

/// Replaces distances by smaller ones.
VYK_VECTORIZED inline void LowerToDistance(const SegmentRow& segment, float* row, int from, int to)
{
    // Writes through row cannot change a local copy, so its values need not be read again for each
    // pixel.
    const SegmentRow line = segment;
    for (int x = from; x < to; ++x)
        row[x] = std::min(row[x], std::sqrt(line.GetSquaredDistance(x)));
}

/// Calls operation(segment, row, from, to) for the rows with pixels within the reach of a line.
template <class T, class Operation>
void ForEachRowNearSegment(VYKImage& image, const Point2D_T<float>& start, const Point2D_T<float>& end,
                           float reach, const Operation& operation)
{
    const Rect rect = image.GetValidRect();
    const PixelRange columns(start.x, end.x, reach, rect.GetX(), rect.GetWidth());
    const PixelRange rows(start.y, end.y, reach, rect.GetY(), rect.GetHeight());
    const TargetPlane plane = GetPlane(image);
    for (int y = rows.from; y < rows.to; ++y)
        operation(SegmentRow(start, end, y), plane.GetPixel<T>(0, y), columns.from, columns.to);
}

}  // namespace Vyk
