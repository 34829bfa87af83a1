#pragma once

#include <Vyk/Foundation/Export.h>

#include <vector>

class VYKImage;

namespace Vyk
{

class PixelData;

// Channels count in the order in which the layout stores them. Samples are plain numbers, except that 1.0
// stands for the full scale of 16x. A position outside the image is refused with a logged error.

/// Reads all channels of a pixel.
VYK_API bool GetImagePixel(const PixelData& pixels, int x, int y, std::vector<int>& values);
VYK_API bool GetImagePixel(const PixelData& pixels, int x, int y, std::vector<float>& values);
VYK_API bool GetImagePixel(const VYKImage& image, int x, int y, std::vector<int>& values);

/// Writes one channel of a pixel. Integer samples keep the low bits of a number that is too large.
VYK_API bool SetImagePixel(PixelData& pixels, int x, int y, int value, int channel);
VYK_API bool SetImagePixel(PixelData& pixels, int x, int y, float value, int channel);
VYK_API bool SetImagePixel(VYKImage& image, int x, int y, int value, int channel);

}  // namespace Vyk
