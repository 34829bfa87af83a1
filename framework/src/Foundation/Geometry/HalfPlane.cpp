#include <Vyk/Foundation/Geometry/HalfPlane.h>

#include "Foundation/Math/FloatToInt.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>

namespace Vyk::Geometry
{

namespace
{

using Point = Point2D_T<float>;

std::optional<Point> IntersectSegmentWithLine(const std::array<float, 3>& line, Point start, Point end)
{
    const auto [a, b, c] = line;
    const float slope = (end.y - start.y) * b + (end.x - start.x) * a;
    if (std::abs(slope) < std::numeric_limits<float>::epsilon()) return {};
    const float position = -(start.y * b + start.x * a + c) / slope;
    if (position < 0 || position > 1) return {};
    return Point{start.x + (end.x - start.x) * position, start.y + (end.y - start.y) * position};
}

}  // namespace

bool Belongs(const ClosedHalfPlane& halfPlane, Point point)
{
    const auto& [normal, boundaryPoint] = halfPlane;
    return (point.x - boundaryPoint.x) * normal.x + (point.y - boundaryPoint.y) * normal.y >= 0;
}

std::array<float, 3> GetBoundaryLineCoefficient(const ClosedHalfPlane& halfPlane)
{
    const auto& [normal, boundaryPoint] = halfPlane;
    return {normal.x, normal.y, -(normal.y * boundaryPoint.y + normal.x * boundaryPoint.x)};
}

std::vector<Point> GetConvexIntersection(Size size, const ClosedHalfPlane& halfPlane)
{
    const auto right = static_cast<float>(size.GetWidth() - 1);
    const auto bottom = static_cast<float>(size.GetHeight() - 1);
    const Point corners[] = {{0, 0}, {right, 0}, {right, bottom}, {0, bottom}};

    std::vector<Point> points;
    std::ranges::copy_if(corners, std::back_inserter(points),
                         [&](Point corner) { return Belongs(halfPlane, corner); });
    if (points.empty() || points.size() > 2) return points;

    const std::array<float, 3> line = GetBoundaryLineCoefficient(halfPlane);
    for (int edge = 0; edge < 4; ++edge)
        if (const auto crossing = IntersectSegmentWithLine(line, corners[edge], corners[(edge + 1) % 4]))
            points.push_back(*crossing);
    return points;
}

Rect GetPointSetBoundingBox(const std::vector<Point>& points)
{
    if (points.empty()) return {};
    Point lowest{std::numeric_limits<float>::max(), std::numeric_limits<float>::max()};
    Point highest{-lowest.x, -lowest.y};
    for (const Point& point : points)
    {
        lowest = {std::min(lowest.x, point.x), std::min(lowest.y, point.y)};
        highest = {std::max(highest.x, point.x), std::max(highest.y, point.y)};
    }
    return Rect::FromPoints({TruncateToInt(std::floor(lowest.x)), TruncateToInt(std::floor(lowest.y))},
                            {TruncateToInt(std::ceil(highest.x)), TruncateToInt(std::ceil(highest.y))});
}

}  // namespace Vyk::Geometry
