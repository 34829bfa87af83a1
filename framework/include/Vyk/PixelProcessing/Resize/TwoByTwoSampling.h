#pragma once

#include <Vyk/Foundation/Export.h>

namespace Vyk
{

class PixelData;

// For planar 8u, 16s and 32f images. The smaller image has half the size, rounded up.

/// Writes the mean of each 2x2 block into a 32f image.
VYK_API bool DownSample2x2ByMean(const PixelData& input, PixelData& output);

/// Copies each pixel into a 2x2 block.
VYK_API bool UpSample2x2(const PixelData& input, PixelData& output);

}  // namespace Vyk
