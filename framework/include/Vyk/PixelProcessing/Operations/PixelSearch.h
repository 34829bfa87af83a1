#pragma once

#include <Vyk/Foundation/Geometry/Point.h>

#include <array>
#include <optional>
#include <vector>

class VYKImage;

namespace Vyk
{

class PixelData;
class Rect;

// Images of type 8u with one channel. Gray levels lie in [0, 1], hues are degrees stored as 0 to 255.

VYK_API std::optional<float> AverageGrayLevel(const PixelData& image);

/// The position nearest to the point whose gray level lies within the tolerance.
VYK_API std::optional<Point2D_T<float>> GetClosestGrayLevel(const PixelData& image, float grayLevel,
                                                            Point2D_T<float> point, float tolerance);

/// The mean of the hues around that of the centre.
VYK_API float AverageHueMap_throws(const PixelData& inputPixelData);

VYK_API std::optional<Point2D_T<float>> GetClosestHueValue(const PixelData& hueMap, float hue,
                                                           Point2D_T<float> point, float tolerance);

/// Averages each colour of a raw 16s mosaic inside the rectangle, after subtracting an offset for each
/// colour. The pattern has 4 or 36 entries: 0 red, 1 green, 2 blue. Returns how many samples there were.
VYK_API unsigned int RGBAverageFromCFAImage_throws(const VYKImage& inputImage, const Rect& rect,
                                                   const std::vector<unsigned char>& cfaPattern,
                                                   const std::array<short, 3>& offsets,
                                                   std::array<float, 3>& average);

}  // namespace Vyk
