#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

class VYKImage;

// Each pixel of another image of the same size gets the source at the position that the maps hold for it, and
// stays as it is for a position outside. A map has a number for each pixel, row after row. The images are
// planar and have all their pixels; 16f and 32s samples cannot be interpolated. The portable tools cannot do
// this.

VYK_API bool MapTransformImage(const ImageTools* tools, const VYKImage* src, const float* xMap,
                               const float* yMap, VYKImage* dst, ImageTools::InterpolationType interpolation);

/// With maps for each plane.
VYK_API bool MapTransformImage(const ImageTools* tools, const VYKImage* src, const float* const* xMaps,
                               const float* const* yMaps, VYKImage* dst,
                               ImageTools::InterpolationType interpolation);
