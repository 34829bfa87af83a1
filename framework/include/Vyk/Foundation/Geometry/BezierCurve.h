#pragma once

#include <Vyk/Foundation/Geometry/Point.h>

#include <array>
#include <vector>

namespace Vyk
{

/// The control points of a cubic Bezier segment.
struct BezierPoints
{
    using Point = Point2D_T<float>;

    constexpr BezierPoints() = default;
    constexpr BezierPoints(const Point& p0, const Point& p1, const Point& p2, const Point& p3)
        : points{p0, p1, p2, p3}
    {
    }

    /// Scales the segment itself.
    VYK_API BezierPoints& operator*(float factor);

    friend constexpr bool operator==(const BezierPoints&, const BezierPoints&) = default;

    std::array<Point, 4> points;
};

/// The coefficients of 1, t, t^2 and t^3 for one coordinate of the control points.
VYK_API std::array<float, 4> ComputeBezierFunction(float a, float b, float c, float d);
VYK_API float ComputeBezierValue(float a, float b, float c, float d, float t);

/// For a curve whose x grows along it. Outside its range of x, the y of the nearer end.
VYK_API float ComputeYBezierFromX(float x, const BezierPoints& points);

/// Appends that many points, from the first control point to the last. False for a negative count.
VYK_API bool ComputeBezierCurve(Point2D_T<float> p0, Point2D_T<float> p1, Point2D_T<float> p2,
                                Point2D_T<float> p3, int count, std::vector<float>& xs,
                                std::vector<float>& ys);

/// The same for each segment.
VYK_API bool ComputeBezierCurve(const std::vector<BezierPoints>& segments, int count, std::vector<float>& xs,
                                std::vector<float>& ys);

}  // namespace Vyk
