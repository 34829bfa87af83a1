#pragma once

#include <Vyk/Foundation/Export.h>

namespace Vyk
{

class PixelData;

// Each output pixel is the sum of all input pixels above it and to its left. Both images are of type 32f and
// layout Y; the output is one column and one row larger.

namespace ip_ipp
{
VYK_API bool ComputeIntegralImage(const PixelData& input, PixelData& output);
}

namespace ip_cpp
{
VYK_API bool ComputeIntegralImage(const PixelData& input, PixelData& output);
}

}  // namespace Vyk
