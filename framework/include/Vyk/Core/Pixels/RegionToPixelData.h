#pragma once

#include <Vyk/Foundation/Export.h>

namespace Vyk
{

class Image;
class PixelData;
class Rect;

/// Copies a rectangle of a tile image into pixel data of its size. Parts that were not computed yet can be
/// hidden: they become 0 in every channel, and the others opaque.
VYK_API bool CopySubImageToPixelDataOptionallyHideInvalidRegions(const Image* image, const Rect& regionRect,
                                                                 PixelData& pixelData,
                                                                 bool hideInvalidRegions);

}  // namespace Vyk
