#pragma once

#include <Vyk/Foundation/Geometry/Point.h>
#include <Vyk/Foundation/Geometry/Radius.h>

#include <string>
#include <vector>

namespace Vyk
{

class Dictionary;
struct PolygonData;

// The size is that of the image at full resolution; the polygon's radius counts pixels of that image divided
// by 2 to the power of the scale.

VYK_API bool ExtractPolygonMaskFromDictionary(const Dictionary& dictionary, PolygonData& polygon,
                                              unsigned int scale, Size size);

/// Writes nothing for a polygon without vertices.
VYK_API void FormatPolygonMaskToDictionary(const PolygonData& polygon, Dictionary& dictionary,
                                           Radius::RadiusUnit unit, unsigned int scale, Size size);

VYK_API const std::vector<std::string>& PolygonPointSerializationKeys();
VYK_API std::string PolygonPointsSerializationHelpString();

/// Of a square's edges, the left and the upper one belong to it.
VYK_API bool IsPointInsidePolygon(const std::vector<Point2D_T<float>>& vertices,
                                  const Point2D_T<float>& point);
VYK_API bool IsPointInsidePolygon(const std::vector<Point2D_T<double>>& vertices,
                                  const Point2D_T<double>& point);

}  // namespace Vyk
