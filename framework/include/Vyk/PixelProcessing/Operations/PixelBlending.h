#pragma once

#include <Vyk/Foundation/Export.h>

#include <vector>

namespace Vyk
{

class PixelData;

/// Mixes two images of one type, layout and size. The 8u alpha holds one weight per pixel or one per channel:
/// 0 gives the second image, 255 the first, of which integer samples lack 1/256 of the difference. The output
/// may be one of the inputs.
VYK_API bool BlendPixelData(const PixelData& input1, const PixelData& input2, const PixelData& alpha,
                            PixelData& output);

/// Writes (input1 * factors1 + input2 * factors2) / 2^shift with one factor for each channel in storage
/// order.
VYK_API bool BlendConstantFactorPixelData(const PixelData& input1, const PixelData& input2,
                                          const std::vector<int>& factors1, const std::vector<int>& factors2,
                                          int shift, PixelData& output);

}  // namespace Vyk
