/*
 * Maps points between a box and the unit square with an x axis bent by k, and draws a smooth curve
 * through control points on that bent axis. ComputeLAC sorts the knots, solves for the spline's
 * second derivatives, then overwrites the y of the given points. It walks the knots forward only,
 * so the points must come in an order in which their bent x does not fall.
 */
#include <Vyk/Foundation/LacCurve.h>

#include <algorithm>
#include <cmath>

namespace Vyk
{

namespace
{

using Point = std::pair<float, float>;

// Multiplying by the absolute value keeps the sign: k = 1 gives 10, k = 0 gives 1 and k = -1 gives
// 0.1. Negating k gives the reciprocal, which lets one conversion undo the other.
float AxisExponent(float k) { return std::pow(10.0f, k * std::abs(k)); }

// An interval without width would divide by zero, so everything in it counts as its middle.
float Position(float value, float lo, float hi) { return hi == lo ? 0.5f : (value - lo) / (hi - lo); }

float ToLacX(float x, float exponent, Point lo, Point hi)
{
    // Clamped before the power, because a negative base with a fractional exponent gives NaN.
    return std::pow(std::clamp(Position(x, lo.first, hi.first), 0.0f, 1.0f), exponent);
}

/// Sorted by x, one for each x.
std::vector<Point> GetKnots(const std::vector<Point>& controlPoints)
{
    // With these two there are at least two knots, so count - 2 cannot wrap later on.
    std::vector<Point> knots{{0.0f, 0.0f}, {1.0f, 1.0f}};
    std::ranges::copy_if(controlPoints, std::back_inserter(knots), [](Point point) {
        return std::isfinite(point.first) && std::isfinite(point.second);
    });
    std::ranges::sort(knots);
    // Pairs sort by x and then by y, so of several points with one x the lowest stays. Equal x
    // would make a segment of width zero, by which the slopes divide.
    const auto repeated = std::ranges::unique(knots, {}, &Point::first);
    knots.erase(repeated.begin(), repeated.end());
    return knots;
}

/// Second derivatives of the natural cubic spline, from its tridiagonal system.
std::vector<float> GetSecondDerivatives(const std::vector<Point>& knots)
{
    const std::size_t count = knots.size();
    const auto width = [&](std::size_t i) { return knots[i + 1].first - knots[i].first; };
    const auto slope = [&](std::size_t i) { return (knots[i + 1].second - knots[i].second) / width(i); };

    std::vector<float> diagonal(count);
    // The first and last entries stay zero, which makes the spline natural: it has no curvature at
    // its ends.
    std::vector<float> result(count);
    for (std::size_t i = 1; i + 1 < count; ++i)
    {
        diagonal[i] = 2 * (width(i - 1) + width(i));
        result[i] = 6 * (slope(i) - slope(i - 1));
        if (i == 1) continue;
        const float factor = width(i - 1) / diagonal[i - 1];
        diagonal[i] -= factor * width(i - 1);
        result[i] -= factor * result[i - 1];
    }
    // The loop above has removed the entries below the diagonal, so each value follows from the
    // one after it.
    for (std::size_t i = count - 2; i > 0; --i)
        result[i] = (result[i] - width(i) * result[i + 1]) / diagonal[i];
    return result;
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
    const std::vector<Point> knots = GetKnots(controlPoints);
    const std::vector<float> curvature = GetSecondDerivatives(knots);
    const float exponent = AxisExponent(k);

    std::size_t segment = 0;
    for (auto& [x, y] : points)
    {
        const float lacX = ToLacX(x, exponent, lo, hi);
        // Ends in time because the last knot's x is at least 1 and lacX is at most 1.
        while (knots[segment + 1].first < lacX)
            ++segment;

        const auto [startX, startY] = knots[segment];
        const auto [endX, endY] = knots[segment + 1];
        const float width = endX - startX;
        const float linear =
            (endY - startY) / width - (2 * curvature[segment] + curvature[segment + 1]) * width / 6;
        const float cubic = (curvature[segment + 1] - curvature[segment]) / (6 * width);
        const float s = lacX - startX;
        const float value = ((cubic * s + curvature[segment] / 2) * s + linear) * s + startY;
        y = std::clamp(lo.second + (hi.second - lo.second) * value, 0.0f, 1.0f);
    }
}

}  // namespace Vyk
