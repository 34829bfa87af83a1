#pragma once

#include <Vyk/Foundation/Geometry/Rect.h>

#include <array>
#include <vector>

namespace Vyk::Geometry
{

/// One side of a line, the line included.
struct ClosedHalfPlane
{
    Vector2D_T<float> normal;  ///< points inwards, of any length
    Point2D_T<float> boundaryPoint;
};

VYK_API bool Belongs(const ClosedHalfPlane& halfPlane, Point2D_T<float> point);

/// {a, b, c} of the boundary a * x + b * y + c = 0; the sum is positive inside.
VYK_API std::array<float, 3> GetBoundaryLineCoefficient(const ClosedHalfPlane& halfPlane);

/// Points whose convex hull covers the part of an image inside the half-plane.
VYK_API std::vector<Point2D_T<float>> GetConvexIntersection(Size size, const ClosedHalfPlane& halfPlane);

/// The smallest rectangle of whole pixels around all points.
VYK_API Rect GetPointSetBoundingBox(const std::vector<Point2D_T<float>>& points);

}  // namespace Vyk::Geometry
