#pragma once

#include <Vyk/Foundation/Geometry/Point.h>
#include <Vyk/Foundation/Geometry/Size.h>

#include <vector>

namespace Vyk
{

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
