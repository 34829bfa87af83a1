#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>

class ImageTools;
class VYKImage;

/// What one plane holds of several.
enum class SinglePlaneConversionMode : std::int32_t
{
    Maximum = 0,
    Minimum = 1,
    Luminance = 2,
    Average = 3,  ///< of red, green and blue
};

/// Reduces the planes of an image to the only plane of the output, which has the same sample type and at
/// least the same size. Only the minimum takes 32 bit samples.
VYK_API bool ConvertToSinglePlane(const VYKImage& input, VYKImage& output, const ImageTools* tools,
                                  SinglePlaneConversionMode mode);
