#pragma once

#include <Vyk/Foundation/Export.h>

class ImageTools;
class VYKImage;

namespace Vyk
{

class PixelData;
class Rect;

// Between a rectangle of an image's first plane and floats, where 1 stands for 255 or 32767. 16u and 16x
// count as signed, 32-bit samples pass unchanged; 16f and interlaced images are refused. Steps count bytes;
// below 1 they mean rows without gaps. Without tools the shared ones do the work.

VYK_API bool NormalizeGrayscaleImage(const VYKImage& image, float* dst, const Rect& roi, int dstStep,
                                     const ImageTools* tools);
VYK_API bool NormalizeInverseGrayscaleImage(const float* src, VYKImage& image, const Rect& roi, int srcStep,
                                            const ImageTools* tools);

/// Scales the first channel of a float image to the sum 1. One whose sum is 0 stays as it is.
VYK_API bool Normalize(PixelData& pixels);

}  // namespace Vyk
