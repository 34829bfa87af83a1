#include <Vyk/Foundation/Geometry/LacCurve.h>

#include "Foundation/Math/NaturalSpline.h"

#include <algorithm>
#include <cmath>

namespace Vyk
{

namespace
{

using Point = std::pair<float, float>;

float AxisExponent(float k) { return std::pow(10.0f, k * std::abs(k)); }

float Position(float value, float lo, float hi) { return hi == lo ? 0.5f : (value - lo) / (hi - lo); }

float ToLacX(float x, float exponent, Point lo, Point hi)
{
    return std::pow(std::clamp(Position(x, lo.first, hi.first), 0.0f, 1.0f), exponent);
}

/// Sorted by x, one for each x.
std::vector<Point> GetKnots(const std::vector<Point>& controlPoints)
{
    std::vector<Point> knots{{0.0f, 0.0f}, {1.0f, 1.0f}};
    std::ranges::copy_if(controlPoints, std::back_inserter(knots), [](Point point) {
        return std::isfinite(point.first) && std::isfinite(point.second);
    });
    std::ranges::sort(knots);
    const auto repeated = std::ranges::unique(knots, {}, &Point::first);
    knots.erase(repeated.begin(), repeated.end());
    return knots;
}

}  // namespace

Point LACCoordinatesToNormCoordinates(float k, Point point, Point lo, Point hi)
{
    return {lo.first + (hi.first - lo.first) * std::pow(point.first, AxisExponent(-k)),
            lo.second + (hi.second - lo.second) * point.second};
}

Point NormCoordinatesToLACCoordinates(float k, Point point, Point lo, Point hi)
{
    return {ToLacX(point.first, AxisExponent(k), lo, hi), Position(point.second, lo.second, hi.second)};
}

void ComputeLAC(float k, Point lo, Point hi, const std::vector<Point>& controlPoints,
                std::vector<Point>& points)
{
    const NaturalSpline spline(GetKnots(controlPoints));
    const float exponent = AxisExponent(k);
    for (auto& [x, y] : points)
        y = std::clamp(lo.second + (hi.second - lo.second) * spline(ToLacX(x, exponent, lo, hi)), 0.0f, 1.0f);
}

}  // namespace Vyk
