#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Foundation/Geometry/Point.h>

#include <vector>

namespace Vyk
{

class PixelData;

// Strokes are painted with many stamps of the brush tip. Feather and flow go from 0 to 1; a radius is half
// the thickness of a stroke. All functions log why they fail.

/// The smallest feather that still gives a smooth border.
VYK_API float ComputeFeatherMin(float radius);

/// The distance between two stamps of a stroke.
VYK_API bool ComputeSpacingForBrushStamping(float radius, float feather, float& spacing);

/// Draws the tip of a brush, of type 8u or 32f, into the middle of the stamp.
VYK_API bool GenerateOneBrushStampPattern(float radius, float feather, PixelData& stamp);
VYK_API bool GenerateOneBrushStampPattern(float radius, float feather, float flow, PixelData& stamp);

/// The same for an eraser, which leaves 1 where it does nothing.
VYK_API bool GenerateOneEraserStampPattern(float radius, float feather, float flow, PixelData& stamp);

/// Where the stamps of a stroke lie. The residual is the way to go before the first one; what is left of it
/// at the end of the path serves for the next path.
VYK_API bool GetBrushSamplingPoints(const std::vector<Point2D_T<float>>& path, float radius, float feather,
                                    float& residual, std::vector<Point2D_T<float>>& samples);

}  // namespace Vyk
