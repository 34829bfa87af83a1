#pragma once

#include <Vyk/Foundation/Geometry/Rect.h>

#include "Foundation/Math/FloatToInt.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Vyk
{

/// How far the pixels of one row lie from a line between two points.
class SegmentRow
{
public:
    SegmentRow(const Point2D_T<float>& start, const Point2D_T<float>& end, int y)
        : startX_(start.x), fromStartY_(static_cast<float>(y) - start.y)
    {
        const float dx = end.x - start.x, dy = end.y - start.y;
        const float squaredLength = dx * dx + dy * dy;
        if (!(squaredLength > std::numeric_limits<float>::epsilon())) return;
        dx_ = dx;
        dy_ = dy;
        squaredLength_ = squaredLength;
    }

    [[gnu::always_inline]] float GetSquaredDistance(int x) const
    {
        const float fromStartX = static_cast<float>(x) - startX_;
        const float position = (fromStartX * dx_ + fromStartY_ * dy_) / squaredLength_;
        const float nearest = std::min(std::max(position, 0.0f), 1.0f);
        const float distanceX = fromStartX - nearest * dx_, distanceY = fromStartY_ - nearest * dy_;
        return distanceX * distanceX + distanceY * distanceY;
    }

private:
    float startX_;
    float fromStartY_;
    // A line without length has only its start.
    float dx_ = 0;
    float dy_ = 0;
    float squaredLength_ = 1;
};

/// The pixels within a radius follow each other, and around a short line few others are in the way.
inline void NarrowToNearPixels(const SegmentRow& segment, float squaredRadius, int& from, int& to)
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
