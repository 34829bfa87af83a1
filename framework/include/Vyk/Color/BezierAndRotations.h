#pragma once

#include <Vyk/Foundation/Orientation.h>
#include <Vyk/Foundation/RectFloat.h>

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

// Where things lie after their image, of the given size before, was turned. Unknown rotations count as none.

VYK_API Point2D_T<int> ComputePointAfterImageRotation(const Point2D_T<int>& point,
                                                      RotationCounterClockWise rotation, const Size& size);
VYK_API RotationCounterClockWise GetInverseRotation(RotationCounterClockWise rotation);
VYK_API Rect RotateRect(const Rect& rect, RotationCounterClockWise rotation, const Size& size);

/// The rectangle holds fractions of width and height. It is rounded to whole pixels.
VYK_API RectFloat RotateRectFloat(const RectFloat& rect, RotationCounterClockWise rotation, const Size& size);
VYK_API Size RotateSize(const Size& size, RotationCounterClockWise rotation);

/// Turns fractions of width and height into pixels. T is float.
template <class T>
VYK_API std::vector<Point2D_T<T>> GetPathUnnormalized(const std::vector<Point2D_T<T>>& path,
                                                      const Size& size);

VYK_API std::ostream& operator<<(std::ostream& stream, const std::vector<Point2D_T<float>>& path);

/// Leaves out points that lie nearer than the tolerance to the line between those that remain. The output may
/// be the input. Whether there were such points.
VYK_API bool PathReduction(const std::vector<Point2D_T<float>>& input, float tolerance,
                           std::vector<Point2D_T<float>>& output);

}  // namespace Vyk
