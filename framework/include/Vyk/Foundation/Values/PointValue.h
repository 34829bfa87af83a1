#pragma once

#include <Vyk/Foundation/Geometry/Point.h>

namespace Vyk
{

class Value;

// Points as parameter dictionaries hold them: an array of x and y.

/// Logs why a value is no point.
VYK_API bool ReadPointFromValue(const Value& value, Point2D_T<float>& point);
VYK_API bool ReadPointFromValue(const Value& value, Point2D_T<double>& point);

VYK_API Value WritePointToValue(const Point2D_T<float>& point);
VYK_API Value WritePointToValue(const Point2D_T<double>& point);

}  // namespace Vyk
