/*
 * Evaluates cubic Bezier curves: single values, lists of points, and y for a given x. Values come
 * from the polynomial form of the curve, while the search for x halves the control points instead.
 * The list functions append to the caller's vectors and do not clear them.
 */
#include <Vyk/Foundation/Geometry/BezierCurve.h>

#include "Foundation/Log/FrameworkLog.h"

#include <cmath>
#include <limits>

namespace Vyk
{

namespace
{

using Point = Point2D_T<float>;

bool CheckPointCount(int count)
{
    if (count < 0) LogErrorFmt("{} - invalid argument: negative point count", "Vyk::ComputeBezierCurve");
    return count >= 0;
}

float ValueAt(const BezierPoints& curve, float Point::*coordinate, float t)
{
    const auto& [a, b, c, d] = curve.points;
    return ComputeBezierValue(a.*coordinate, b.*coordinate, c.*coordinate, d.*coordinate, t);
}

}  // namespace

// Scales the object itself and returns it, so the operand changes.
BezierPoints& BezierPoints::operator*(float factor)
{
    for (Point& point : points)
        point = {point.x * factor, point.y * factor};
    return *this;
}

// Returns the factors of 1, t, t² and t³: for 0, 0, 1, 1 they are 0, 0, 3, -2, which gives 0.5 at
// t = 0.5.
std::array<float, 4> ComputeBezierFunction(float a, float b, float c, float d)
{
    const float first = 3 * (b - a);
    const float second = 3 * (c - b);
    return {a, first, second - first, d - second - a};
}

float ComputeBezierValue(float a, float b, float c, float d, float t)
{
    const auto [c0, c1, c2, c3] = ComputeBezierFunction(a, b, c, d);
    return ((c3 * t + c2) * t + c1) * t + c0;
}

// Needs x to rise along the curve. Nine halvings bring the section to 1/512, below 0.0025, and a
// straight line gives y within it; outside the curve that line is extended.
float ComputeYBezierFromX(float x, const BezierPoints& points)
{
    const auto& [p0, p1, p2, p3] = points.points;
    // Shifted by x, so that the search is for a zero and the sign of the middle picks the half.
    float x0 = p0.x - x, x1 = p1.x - x, x2 = p2.x - x, x3 = p3.x - x;
    float t0 = 0, t1 = 1;  // the part of the curve that passes x
    while (t1 - t0 > 0.0025f)
    {
        const float q0 = (x0 + x1) / 2, q1 = (x1 + x2) / 2, q2 = (x2 + x3) / 2;
        const float r0 = (q0 + q1) / 2, r1 = (q1 + q2) / 2;
        const float t = (t0 + t1) / 2, middle = (r0 + r1) / 2;
        if (middle < 0)
        {
            t0 = t;
            x0 = middle;
            x1 = r1;
            x2 = q2;
        }
        else
        {
            t1 = t;
            x1 = q0;
            x2 = r0;
            x3 = middle;
        }
    }

    const float y0 = ValueAt(points, &Point::y, t0);
    // A section with hardly any width in x would make the division below blow up.
    if (std::abs(x0 - x3) < std::numeric_limits<float>::epsilon()) return y0;
    return y0 - (ValueAt(points, &Point::y, t1) - y0) * x0 / (x3 - x0);
}

bool ComputeBezierCurve(Point p0, Point p1, Point p2, Point p3, int count, std::vector<float>& xs,
                        std::vector<float>& ys)
{
    if (!CheckPointCount(count)) return false;
    const BezierPoints curve(p0, p1, p2, p3);
    // Even steps in t, not in x: 5 points lie at 0, 0.25, 0.5, 0.75 and 1. A single point is the
    // start.
    const float step = count >= 2 ? 1 / static_cast<float>(count - 1) : 0;
    float t = 0;
    for (int i = 0; i < count; ++i, t += step)
    {
        xs.push_back(ValueAt(curve, &Point::x, t));
        ys.push_back(ValueAt(curve, &Point::y, t));
    }
    return true;
}

// The count holds for each segment, so a joint that two segments share appears twice.
bool ComputeBezierCurve(const std::vector<BezierPoints>& segments, int count, std::vector<float>& xs,
                        std::vector<float>& ys)
{
    if (!CheckPointCount(count)) return false;
    for (const auto& [points] : segments)
        ComputeBezierCurve(points[0], points[1], points[2], points[3], count, xs, ys);
    return true;
}

}  // namespace Vyk
