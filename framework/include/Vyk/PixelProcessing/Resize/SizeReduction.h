#pragma once

#include <Vyk/Foundation/Export.h>

class VYKImage;

/// Whether an image of this size keeps both sides when its longer one is reduced to the maximum.
VYK_API bool IsSizeReducibleToMaxDimensionSize(int width, int height, int maxDimension);

/// Makes a copy of an RGB image, planar and of type 8u or 16s, whose longer side is not above the maximum.
VYK_API bool ReduceImageSizeIteratively(const VYKImage& input, VYKImage& output, int maxDimension);
