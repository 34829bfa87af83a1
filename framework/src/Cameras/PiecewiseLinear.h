#pragma once

#include <Vyk/Foundation/Geometry/Point.h>

#include <algorithm>
#include <span>

namespace Vyk
{

/// The y of a curve through points whose x grows. Outside, it keeps the y of the nearest end.
inline float PiecewiseLinearInterpolation(float x, std::span<const Point2D_T<float>> points)
{
    const auto next = std::ranges::upper_bound(points, x, {}, &Point2D_T<float>::x);
    if (next == points.begin()) return points.front().y;
    if (next == points.end()) return points.back().y;
    const auto previous = next - 1;
    return (x - previous->x) * (next->y - previous->y) / (next->x - previous->x) + previous->y;
}

}  // namespace Vyk
