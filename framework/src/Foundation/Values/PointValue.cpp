/*
 * Converts points to and from an array of exactly two numbers, x first, with the float versions
 * going through the double ones.
 */
#include <Vyk/Foundation/Values/PointValue.h>
#include <Vyk/Foundation/Values/ValueArray.h>

#include "Foundation/Log/FrameworkLog.h"

namespace Vyk
{

namespace
{

constexpr const char* kReader = "Vyk::ReadPointFromValue";

}  // namespace

// Use point only after a true result: x is already overwritten when reading y fails. The float
// version below writes its point only on success.
bool ReadPointFromValue(const Value& value, Point2D_T<double>& point)
{
    bool ok = false;
    const ValueArray coordinates = value.AsValueArray(&ok);
    if (!ok || coordinates.Count() != 2)
        return FailFmt("{}: {} coordinates given for the point instead of 2", kReader, coordinates.Count());
    point.x = coordinates[0].AsDouble(&ok);
    if (!ok) return FailFmt("{}: could not fetch x-coordinate", kReader);
    point.y = coordinates[1].AsDouble(&ok);
    return ok || FailFmt("{}: could not fetch y-coordinate", kReader);
}

bool ReadPointFromValue(const Value& value, Point2D_T<float>& point)
{
    Point2D_T<double> read;
    if (!ReadPointFromValue(value, read)) return false;
    // Narrowing rounds to the nearest float, so a double may not survive a round trip exactly.
    point = {static_cast<float>(read.x), static_cast<float>(read.y)};
    return true;
}

Value WritePointToValue(const Point2D_T<double>& point)
{
    return ValueArray().Append(point.x).Append(point.y);
}

Value WritePointToValue(const Point2D_T<float>& point)
{
    return WritePointToValue(Point2D_T<double>(point.x, point.y));
}

}  // namespace Vyk
