#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>

class ImageTools;
class VYKImage;

namespace Vyk
{

/// How a radius becomes the standard deviation of the blur.
enum class BoxcarRadiusMapping : std::int32_t
{
    Direct = 0,
    Tabulated = 1,  ///< in steps, and somewhat wider for small radii
};

// A blur close to a Gaussian one, made of box filters, for planar images of 8-bit or 16-bit integers. Pixels
// beyond the edges count as the nearest one inside. The output may be the input.

/// For a radius from 0 to 5, into an output of the same size and depth.
VYK_API bool GaussianFilterBoxcarApprox(const VYKImage& input, float radius, VYKImage& output);

/// For any radius: reduces the image until the radius is about one step, blurs that with a radius of at most
/// 5, and enlarges it to the size of the output. The input needs pixels everywhere.
VYK_API bool GaussianFilterBoxcarApprox(const ImageTools* tools, const VYKImage& input, float radius,
                                        float radiusStep, BoxcarRadiusMapping mapping, VYKImage& output);

/// The same from a reduced copy of the input that the caller has. Without one that is small enough for the
/// radius, it makes its own with a step of 5.
VYK_API bool GaussianFilterBoxcarApprox(const ImageTools* tools, const VYKImage& input, float radius,
                                        const VYKImage* reduced, VYKImage& output);

/// How far the blur with a step reaches, in pixels of the input; -1 for wrong arguments.
VYK_API int GaussianFilterBoxcarApproxExtent(float radius, float radiusStep, BoxcarRadiusMapping mapping);

}  // namespace Vyk
