#pragma once

#include <Vyk/Foundation/Geometry/Rect.h>

#include "Foundation/Math/FloatToInt.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Vyk
{

/// How far the pixels of one row lie from a line between two points. The error grows with the distance of the
/// points: in floats it reaches a pixel at some millions.
template <class Real>
class SegmentRow_T
{
public:
    SegmentRow_T(const Point2D_T<Real>& start, const Point2D_T<Real>& end, int y)
        : startX_(start.x), fromStartY_(static_cast<Real>(y) - start.y)
    {
        const Real dx = end.x - start.x, dy = end.y - start.y;
        const Real squaredLength = dx * dx + dy * dy;
        if (!(squaredLength > std::numeric_limits<Real>::epsilon())) return;
        dx_ = dx;
        dy_ = dy;
        squaredLength_ = squaredLength;
    }

    /// Always a float, so that the noise of doubles does not push a pixel at the very radius beyond it.
    [[gnu::always_inline]] float GetSquaredDistance(int x) const
    {
        const Real fromStartX = static_cast<Real>(x) - startX_;
        const Real position = (fromStartX * dx_ + fromStartY_ * dy_) / squaredLength_;
        const Real nearest = std::min(std::max(position, Real{0}), Real{1});
        const Real distanceX = fromStartX - nearest * dx_, distanceY = fromStartY_ - nearest * dy_;
        return static_cast<float>(distanceX * distanceX + distanceY * distanceY);
    }

private:
    Real startX_;
    Real fromStartY_;
    // A line without length has only its start.
    Real dx_ = 0;
    Real dy_ = 0;
    Real squaredLength_ = 1;
};

using SegmentRow = SegmentRow_T<float>;

/// The pixels within a radius follow each other, and around a short line few others are in the way.
template <class Real>
void NarrowToNearPixels(const SegmentRow_T<Real>& segment, float squaredRadius, int& from, int& to)
{
    const auto isNear = [&](int x) { return segment.GetSquaredDistance(x) <= squaredRadius; };
    while (from < to && !isNear(from))
        ++from;
    while (from < to && !isNear(to - 1))
        --to;
}

/// The first pixel and the one after the last that lie within the reach of two positions.
struct PixelRange
{
    PixelRange(float a, float b, float reach, int start, int length)
        : from(Limit(std::floor(std::min(a, b) - reach), start, length)),
          to(Limit(std::ceil(std::max(a, b) + reach) + 1, start, length))
    {
    }

    /// Positions can lie farther away than an integer can tell.
    static int Limit(float position, int start, int length)
    {
        const float last = static_cast<float>(start + length);
        return TruncateToInt(std::max(static_cast<float>(start), std::min(last, position)));
    }

    int from;
    int to;
};

}  // namespace Vyk
