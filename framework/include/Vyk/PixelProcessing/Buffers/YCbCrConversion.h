#pragma once

#include <Vyk/Foundation/Export.h>

class VYKImage;

// Between RGB and YCbCr over the full range, with the chroma around its middle. Both images are RGB_Planar
// and both 8u or 16s. The output may be larger, or the input itself.

VYK_API bool RGB2YCbCr(const VYKImage& input, VYKImage& output);
VYK_API bool YCbCr2RGB(const VYKImage& input, VYKImage& output);
