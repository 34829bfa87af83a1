#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>

namespace Vyk
{

// Between samples and floats, where 1 stands for 255 or 32767. Steps count bytes; below 1 they mean rows
// without gaps. The inverse cuts the fraction off and keeps to the range of the type.

VYK_API bool ImageTools_Normalize(const std::int16_t* src, float* dst, int width, int height, int srcStep,
                                  int dstStep);
VYK_API bool ImageTools_Normalize(const std::uint8_t* src, float* dst, int width, int height, int srcStep,
                                  int dstStep);
VYK_API bool ImageTools_NormalizeInverse(const float* src, std::int16_t* dst, int width, int height,
                                         int srcStep, int dstStep);
VYK_API bool ImageTools_NormalizeInverse(const float* src, std::uint8_t* dst, int width, int height,
                                         int srcStep, int dstStep);

}  // namespace Vyk
