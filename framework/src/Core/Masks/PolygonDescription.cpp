/*
 * Translates polygon masks between dictionaries and PolygonData, and tests whether a point lies
 * inside a polygon. A dictionary holds the feather radius in a named unit that refers to scale 0,
 * while PolygonData holds it in pixels at the current scale. Reading and writing therefore apply
 * opposite conversions, and both need the same scale and size for a radius to survive the round
 * trip.
 */
#include <Vyk/Core/Masks/BrushData.h>
#include <Vyk/Core/Masks/PolygonDescription.h>
#include <Vyk/Core/Masks/PolygonMask.h>
#include <Vyk/Foundation/Values/ValueArray.h>

#include "Core/Masks/MaskType.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <cmath>

namespace Vyk
{

namespace
{

constexpr const char* kTypeName = "Polygon";

/// Counts the edges to the right of the point.
template <class T>
bool IsInside(const std::vector<Point2D_T<T>>& vertices, const Point2D_T<T>& point)
{
    if (vertices.empty()) return false;
    // Each edge that crosses the point's row to its right flips the answer, so an odd number means
    // inside. For the square from (0, 0) to (4, 4) and the point (1, 2), the left edge crosses at
    // 0 and does not count, the right one crosses at 4 and does: inside.
    bool inside = false;
    // Starting with the last vertex adds the edge that closes the polygon.
    const Point2D_T<T>* previous = &vertices.back();
    for (const Point2D_T<T>& vertex : vertices)
    {
        // One end must lie below the row and the other not, which counts a vertex on the row once
        // for a line that passes through it. It also rules out horizontal edges, so the division
        // never meets a zero height.
        if ((vertex.y > point.y) != (previous->y > point.y) &&
            (previous->x - vertex.x) * (point.y - vertex.y) / (previous->y - vertex.y) + vertex.x > point.x)
            inside = !inside;
        previous = &vertex;
    }
    return inside;
}

}  // namespace

bool ExtractPolygonMaskFromDictionary(const Dictionary& dictionary, PolygonData& polygon, unsigned int scale,
                                      Size size)
{
    const std::string function = VYK_FUNCTION;
    if (!IsMaskOfType(dictionary, kTypeName))
        return FailFmt("{}: invalid data for polygon mask: Type is not {}", function, kTypeName);

    bool ok = false;
    const std::string unitName = dictionary.GetValueForKey("FeatherRadiusUnit", "").AsString(&ok);
    if (!ok) return FailFmt("{}: unable to extract radius unit for polygon", function);
    const auto unit = Radius::StringToRadiusUnit(unitName);
    if (!unit) return FailFmt("{}: invalid radius unit for polygon mask: {}", function, unitName);

    const auto radius = static_cast<float>(dictionary.GetValueForKey("FeatherRadius", 0.0).AsDouble(&ok));
    if (!ok) return FailFmt("{}: invalid 'FeatherRadius' key", function);
    // The negated comparison also rejects NaN. Zero is accepted and means a hard edge.
    if (!(radius >= 0)) return FailFmt("{}: featherRadius value should be positive : {}", function, radius);
    // Each scale step halves the radius: 40 pixels at scale 0 become 10 at scale 2.
    polygon.featherRadius =
        std::ldexp(Radius::ConvertRadius(radius, size, *unit, Radius::RadiusUnit::pixelsAtScale0),
                   -static_cast<int>(scale));

    const ValueArray values = dictionary["Path"].AsValueArray(&ok);
    std::vector<Point2D_T<float>> path;
    if (!ok || !ExtractPathFromValueArray(values, path)) return FailFmt("{}: invalid 'Path' key", function);
    // The path is replaced only once everything has been read, but featherRadius has already
    // changed if the path turns out to be invalid.
    polygon.path = std::move(path);
    return true;
}

void FormatPolygonMaskToDictionary(const PolygonData& polygon, Dictionary& dictionary,
                                   Radius::RadiusUnit unit, unsigned int scale, Size size)
{
    // Without a path the dictionary stays untouched and does not even get a type.
    if (polygon.path.empty()) return;
    ValueArray path;
    FormatPathToValueArray(polygon.path, path);
    // Undoes the scaling of the extraction: 10 pixels at scale 2 are 40 at scale 0.
    const float radius = std::ldexp(polygon.featherRadius, static_cast<int>(scale));
    const float converted = Radius::ConvertRadius(radius, size, Radius::RadiusUnit::pixelsAtScale0, unit);
    dictionary.SetValueForKey("Type", kTypeName);
    dictionary.SetValueForKey("Path", path);
    dictionary.SetValueForKey("FeatherRadiusUnit", Radius::ToString(unit));
    dictionary.SetValueForKey("FeatherRadius", static_cast<double>(converted));
}

const std::vector<std::string>& PolygonPointSerializationKeys()
{
    // The vector is never deleted, so the reference stays valid even for code that runs while
    // static objects are destroyed.
    static const auto& keys =
        *new std::vector<std::string>{"Type", "Path", "FeatherRadius", "FeatherRadiusUnit"};
    return keys;
}

std::string PolygonPointsSerializationHelpString()
{
    return R"(  Path = {<x1>, <y1>, <x2>, <y2>,...,<xn>, <yn>}
  FeatherRadius = featherRadius,
  FeatherRadiusUnit = featherRadiusUnit,
  where:
  - Points in Path are the normalized points.
  - FeatherRadius is the smooth transition area around the border of the mask.
  - FeatherRadiusUnit is either pixelsAtScale0 or normalizedByDiagonal.
)";
}

bool IsPointInsidePolygon(const std::vector<Point2D_T<float>>& vertices, const Point2D_T<float>& point)
{
    return IsInside(vertices, point);
}

bool IsPointInsidePolygon(const std::vector<Point2D_T<double>>& vertices, const Point2D_T<double>& point)
{
    return IsInside(vertices, point);
}

}  // namespace Vyk
