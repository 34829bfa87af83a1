#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Foundation/Samples/SampleFormat.h>

namespace Vyk
{

class ColorSpace;
class Exif;
class Image;
class PixelData;
class Rect;

// Make a tile image with a copy of the pixels. The caller owns one reference. Without a layout the channels
// get planes of their own; without EXIF and colour space the image is in sRGB. Null when anything fails.

VYK_API Image* CreateImageFromPixelData(const PixelData& pixelData);
VYK_API Image* CreateImageFromPixelData(const PixelData& pixelData, SampleLayout layout);
VYK_API Image* CreateImageFromPixelData(const PixelData& pixelData, int tileSize, SampleLayout layout);
VYK_API Image* CreateImageFromPixelData(const PixelData& pixelData, const Exif& exif);
VYK_API Image* CreateImageFromPixelData(const PixelData& pixelData, const ColorSpace& colorSpace);
VYK_API Image* CreateImageFromPixelData(const PixelData& pixelData, const Exif& exif,
                                        const ColorSpace& colorSpace);
VYK_API Image* CreateImageFromPixelData(const PixelData& pixelData, const Exif& exif,
                                        const ColorSpace& colorSpace, SampleLayout layout);

// Copy a rectangle of a tile image into pixel data of its size. Parts that were not computed yet become 0 in
// every channel.

VYK_API bool CopySubImageToPixelData(const Image* image, const Rect& regionRect, PixelData& pixelData);

/// Makes all other pixels opaque. For 8u and 16s only.
VYK_API bool CopySubImageToPixelDataAndForceValidAlphaToMax(const Image* image, const Rect& regionRect,
                                                            PixelData& pixelData);

}  // namespace Vyk
