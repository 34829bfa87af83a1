/*
 * Gathers the stamps of a stroke in a float buffer of its own and later blends them into a mask.
 * Stamp clips each stamp to the buffer, builds up the strengths and widens painted_; MoveTo visits
 * just that box, so the box has to enclose all nonzero pixels. Opacity is applied once, in MoveTo,
 * after overlapping stamps have built up.
 */
#include "Core/Masks/StrokeBuffer.h"

#include <Vyk/PixelProcessing/Operations/PixelCopy.h>

#include "Foundation/Math/FloatToInt.h"
#include "Foundation/System/Vectorized.h"
#include "PixelProcessing/PixelRows.h"

#include <algorithm>

namespace Vyk
{

namespace
{

/// Strengths build up towards 1.
VYK_VECTORIZED void AddStrengths(const float* added, float factor, float* strengths, int count)
{
    // Two strengths of 0.5 give 1 - 0.5 * 0.5 = 0.75.
    for (int i = 0; i < count; ++i)
        strengths[i] = 1 - (1 - factor * added[i]) * (1 - strengths[i]);
}

/// The pixels of a stamp that lie inside the buffer, in one direction.
struct Overlap
{
    // Centre 1, stamp length 5, origin 0 and buffer length 10 give start -1, from 1 and count 4.
    // The other members are computed from start, so it must stay declared first.
    Overlap(float center, int stampLength, int origin, int length)
        : start(std::int64_t{TruncateToInt(center - static_cast<float>(stampLength / 2))} - origin),
          from(static_cast<int>(std::clamp<std::int64_t>(-start, 0, stampLength))),
          count(static_cast<int>(std::clamp<std::int64_t>(length - start, 0, stampLength)) - from)
    {
    }

    std::int64_t start;  ///< of the stamp in the buffer
    int from;
    int count;
};

}  // namespace

StrokeBuffer::StrokeBuffer(const Rect& rect)
    : origin_(rect.GetTopLeftPoint()),
      pixels_(kSampleType32f, kSampleLayoutY, rect.GetSize(), "strokeRasterization")
{
    if (IsValid()) ip_ipp::ClearPixelData(pixels_);
}

void StrokeBuffer::Stamp(const PixelData& stamp, const Point2D_T<float>& center)
{
    const Overlap x(center.x, stamp.Width(), origin_.x, pixels_.Width());
    const Overlap y(center.y, stamp.Height(), origin_.y, pixels_.Height());
    if (x.count <= 0 || y.count <= 0) return;
    const Rect box(static_cast<int>(x.start + x.from), static_cast<int>(y.start + y.from), x.count, y.count);
    for (int row = 0; row < y.count; ++row)
        AddStrengths(RowOf<float>(stamp, 0, y.from + row).data() + x.from, 1,
                     RowOf<float>(pixels_, 0, box.GetY() + row).data() + box.GetX(), x.count);
    painted_ = painted_.IsEmpty() ? box : painted_.GetBoundingRectWith(box);
}

// Mask and buffer are addressed with the same coordinates, so pixel (0, 0) of the mask must lie at
// origin_.
void StrokeBuffer::MoveTo(PixelData& mask, float opacity)
{
    for (int y = painted_.GetTop(); y <= painted_.GetBottom(); ++y)
    {
        float* const stroke = RowOf<float>(pixels_, 0, y).data() + painted_.GetX();
        AddStrengths(stroke, opacity, RowOf<float>(mask, 0, y).data() + painted_.GetX(), painted_.GetWidth());
        std::fill_n(stroke, painted_.GetWidth(), 0.0f);
    }
    painted_ = {};
}

}  // namespace Vyk
