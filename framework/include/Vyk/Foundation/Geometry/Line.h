#pragma once

#include <Vyk/Foundation/Geometry/Point.h>

#include <utility>

namespace Vyk
{

/// An infinite line. T is float or double.
template <class T>
class VYK_API Line2D_T
{
public:
    using Point = Point2D_T<T>;
    using Vector = Vector2D_T<T>;

    /// Without a direction, as between two equal points.
    Line2D_T() = default;
    Line2D_T(const Point& from, const Point& to);
    Line2D_T(const Point& point, const Vector& direction);

    /// Whether both are the same set of points, without any tolerance for how far they are apart.
    bool operator==(const Line2D_T& other) const;

    const Point& GetPoint() const { return point_; }

    /// Of length 1; never with both components negative.
    const Vector& GetDirection() const { return direction_; }

    /// Two points of the line, 10 apart.
    std::pair<Point, Point> GetPointPair() const;

    /// The line through the point that meets this one at a right angle.
    Line2D_T GetOrthogonal(const Point& point) const;

    /// Degrees from 0 to 90.
    T ComputeAngleWithAbscissa() const;
    T ComputeAngleWithOrdinate() const;

    /// False for a vertical line.
    bool ComputeSlopeOrdinate(T& slope, T& ordinate) const;
    bool EvaluateYFromX(T x, T& y) const;

    /// False for a horizontal line.
    bool EvaluateXFromY(T y, T& x) const;

    /// Whether the lines are parallel.
    bool IsCollinearTo(const Line2D_T& other) const;

    /// False for parallel lines.
    bool ComputeIntersection(const Line2D_T& other, Point& intersection) const;

    T ComputeProjectionDistance(Point point) const;
    Point ComputeProjectionPoint(Point point) const;

private:
    bool IsVertical() const;

    Point point_;
    Vector direction_;
};

/// Two angles.
template <class T>
struct DirectionSpherical2D_T
{
    T first{};
    T second{};
};

template <class T>
VYK_API std::ostream& operator<<(std::ostream& stream, const Line2D_T<T>& line);
template <class T>
VYK_API std::ostream& operator<<(std::ostream& stream, const DirectionSpherical2D_T<T>& direction);

}  // namespace Vyk
