#pragma once

#include <Vyk/Foundation/Values/Dictionary.h>

namespace Vyk
{

class Exif;
class Image;
class PixelData;
class TileImage;

// Describe an image for the parameters of a recorded call: its size, sample type and layout, the kind of
// file that it came from and its colour space. The result holds numbers and texts only.

/// Also tells whether the image is loaded, and the id under which its load was recorded.
VYK_API Dictionary ImageScenario(const Image& image, bool isLoaded);

/// Also tells whether the pixels are loaded. The colour space is that of the metadata.
VYK_API Dictionary PixelDataScenario(const PixelData& pixels, const Exif& exif, bool isLoaded);

VYK_API Dictionary TileImageScenario(const TileImage& image);

}  // namespace Vyk
