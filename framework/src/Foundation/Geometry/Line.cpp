#include <Vyk/Foundation/Geometry/Line.h>

#include <cmath>
#include <limits>
#include <ostream>
#include <type_traits>

namespace Vyk
{

namespace
{

template <class T>
constexpr T kEpsilon = std::numeric_limits<T>::epsilon();
template <class T>
constexpr T kTiny = std::numeric_limits<T>::min();

/// In single precision a little below the nearest number, so that no angle exceeds 90.
template <class T>
constexpr T kDegreesPerRadian = std::is_same_v<T, float> ? T(57.2957763671875) : T(57.29577951308232);

template <class T>
T CrossProduct(const Vector2D_T<T>& a, const Vector2D_T<T>& b)
{
    return a.x * b.y - b.x * a.y;
}

template <class T>
Vector2D_T<T> Normalized(const Vector2D_T<T>& vector)
{
    const T length = std::sqrt(vector.x * vector.x + vector.y * vector.y);
    if (length < kEpsilon<T>) return vector;
    const T scale = 1 / length;
    return {vector.x * scale, vector.y * scale};
}

template <class T>
Vector2D_T<T> Oriented(const Vector2D_T<T>& vector)
{
    return vector.x < 0 && vector.y < 0 ? Vector2D_T<T>{-vector.x, -vector.y} : vector;
}

}  // namespace

template <class T>
Line2D_T<T>::Line2D_T(const Point& from, const Point& to)
    : Line2D_T(from, Vector{to.x - from.x, to.y - from.y})
{
}

template <class T>
Line2D_T<T>::Line2D_T(const Point& point, const Vector& direction)
    : point_(point), direction_(Oriented(Normalized(direction)))
{
}

template <class T>
bool Line2D_T<T>::operator==(const Line2D_T& other) const
{
    if (!IsCollinearTo(other)) return false;
    T slope, ordinate, otherSlope, otherOrdinate;
    if (!ComputeSlopeOrdinate(slope, ordinate) || !other.ComputeSlopeOrdinate(otherSlope, otherOrdinate))
        return point_.x == other.point_.x;
    return std::abs(slope - otherSlope) < kTiny<T> && std::abs(ordinate - otherOrdinate) < kTiny<T>;
}

template <class T>
auto Line2D_T<T>::GetPointPair() const -> std::pair<Point, Point>
{
    return {point_, {point_.x + 10 * direction_.x, point_.y + 10 * direction_.y}};
}

template <class T>
Line2D_T<T> Line2D_T<T>::GetOrthogonal(const Point& point) const
{
    Line2D_T line;
    line.point_ = point;
    line.direction_ = {-direction_.y, direction_.x};
    return line;
}

template <class T>
T Line2D_T<T>::ComputeAngleWithAbscissa() const
{
    return IsVertical() ? T(90) : std::abs(std::atan(direction_.y / direction_.x) * kDegreesPerRadian<T>);
}

template <class T>
T Line2D_T<T>::ComputeAngleWithOrdinate() const
{
    return 90 - ComputeAngleWithAbscissa();
}

template <class T>
bool Line2D_T<T>::ComputeSlopeOrdinate(T& slope, T& ordinate) const
{
    if (IsVertical()) return false;
    const auto [from, to] = GetPointPair();
    slope = (to.y - from.y) / (to.x - from.x);
    ordinate = from.y - slope * from.x;
    return true;
}

template <class T>
bool Line2D_T<T>::EvaluateYFromX(T x, T& y) const
{
    T slope, ordinate;
    if (!ComputeSlopeOrdinate(slope, ordinate)) return false;
    y = slope * x + ordinate;
    return true;
}

template <class T>
bool Line2D_T<T>::EvaluateXFromY(T y, T& x) const
{
    T slope, ordinate;
    if (!ComputeSlopeOrdinate(slope, ordinate))
    {
        x = point_.x;
        return true;
    }
    if (std::abs(slope) < kTiny<T>) return false;
    x = (y - ordinate) / slope;
    return true;
}

template <class T>
bool Line2D_T<T>::IsCollinearTo(const Line2D_T& other) const
{
    return std::abs(CrossProduct(direction_, other.direction_)) < kEpsilon<T>;
}

template <class T>
bool Line2D_T<T>::ComputeIntersection(const Line2D_T& other, Point& intersection) const
{
    if (IsCollinearTo(other)) return false;
    T slope, ordinate, otherSlope, otherOrdinate;
    const bool isSloped = ComputeSlopeOrdinate(slope, ordinate);
    const bool isOtherSloped = other.ComputeSlopeOrdinate(otherSlope, otherOrdinate);
    if (isSloped)
    {
        const T x = isOtherSloped ? (ordinate - otherOrdinate) / (otherSlope - slope) : other.point_.x;
        intersection = {x, slope * x + ordinate};
    }
    else if (isOtherSloped)
        intersection = {point_.x, otherSlope * point_.x + otherOrdinate};
    return isSloped || isOtherSloped;
}

template <class T>
T Line2D_T<T>::ComputeProjectionDistance(Point point) const
{
    return std::abs((point.y - point_.y) * direction_.x - (point.x - point_.x) * direction_.y);
}

template <class T>
auto Line2D_T<T>::ComputeProjectionPoint(Point point) const -> Point
{
    const T t = (point.y - point_.y) * direction_.y + (point.x - point_.x) * direction_.x;
    return {point_.x + t * direction_.x, point_.y + t * direction_.y};
}

template <class T>
bool Line2D_T<T>::IsVertical() const
{
    return std::abs(direction_.x) < kTiny<T>;
}

template <class T>
std::ostream& operator<<(std::ostream& stream, const Line2D_T<T>& line)
{
    return stream << "(point = " << line.GetPoint() << ", vec = " << line.GetDirection() << ')';
}

template <class T>
std::ostream& operator<<(std::ostream& stream, const DirectionSpherical2D_T<T>& direction)
{
    return stream << '(' << direction.first << ',' << direction.second << ')';
}

template class Line2D_T<float>;
template class Line2D_T<double>;
template VYK_API std::ostream& operator<<(std::ostream&, const Line2D_T<float>&);
template VYK_API std::ostream& operator<<(std::ostream&, const Line2D_T<double>&);
template VYK_API std::ostream& operator<<(std::ostream&, const DirectionSpherical2D_T<float>&);
template VYK_API std::ostream& operator<<(std::ostream&, const DirectionSpherical2D_T<double>&);

}  // namespace Vyk
