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
// A given layout must fit that of the pixels, as below.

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
// every channel. Samples are converted into any other type except 32s. These layouts fit, planar or not:
//
//     image       pixel data
//     Y           Y; colour, which becomes gray
//     YA          YA; Y
//     RGB, BGR    RGB, BGR, RGBA, BGRA, ARGB; so do RGBA, BGRA and ARGB
//     CMYK        CMYK
//     RGBG        the same layout
//
// All others are refused. Colours change only through an ICCTransform.

VYK_API bool CopySubImageToPixelData(const Image* image, const Rect& regionRect, PixelData& pixelData);

/// Makes all other pixels opaque. For 8u and 16s only.
VYK_API bool CopySubImageToPixelDataAndForceValidAlphaToMax(const Image* image, const Rect& regionRect,
                                                            PixelData& pixelData);

}  // namespace Vyk
