#pragma once

#include <Vyk/Foundation/Export.h>

namespace Vyk
{

class PixelData;

// Images are square, with a power of two as width, and of layout Y or RGB_Planar.

/// Splits a 16s image into the differences between neighbours at each scale, and the sum of all pixels at
/// (0, 0), as 32s. The work image has the type and layout of the output and twice its size; its first plane
/// receives the sums at each scale.
VYK_API bool ForwardHaarWaveletTransform(const PixelData& input, PixelData& output, PixelData& meanPatchs);

/// Restores the 16s image. Beyond 256 x 256 pixels the sums can leave 32 bits, and then the result is wrong.
VYK_API bool BackwardHaarWaveletTransform(const PixelData& input, PixelData& output);

}  // namespace Vyk
