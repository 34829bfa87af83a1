#pragma once

#include <Vyk/Foundation/Export.h>

#include <string>

class VYKImage;
class VYKTileImage;

namespace Vyk
{

class PixelData;
class Region;
class TileImage;

// Tell whether no sample of one image differs from the other's by more than the tolerance, and log the first
// that does. Channels meet in the order in which the layouts store them; their numbers are compared without
// scaling, and NaN differs from every number. Only when the result is true, the images could be compared and
// the flag holds the answer.

VYK_API bool AreImagesIdentical(const PixelData& first, const PixelData& second, bool& identical,
                                int tolerance);
VYK_API bool AreImagesIdentical(const VYKImage& first, const VYKImage& second, bool& identical,
                                int tolerance);

/// Compares where the regions lie; their bounding boxes must be the same.
VYK_API bool AreImagesIdentical(const VYKTileImage& first, const Region& firstRegion,
                                const VYKTileImage& second, const Region& secondRegion, bool& identical,
                                int tolerance);

// Also compare the additional images.

VYK_API bool AreImagesIdentical(const TileImage& first, const Region& firstRegion, const TileImage& second,
                                const Region& secondRegion, bool& identical, int tolerance);
VYK_API bool AreImagesIdentical(const TileImage& first, const TileImage& second, bool& identical,
                                int tolerance);

/// Compares with an image file.
VYK_API bool AreImagesIdentical(const TileImage& image, const std::string& path, bool& identical,
                                int tolerance);
VYK_API bool AreImagesIdentical(const TileImage* image, const std::string& path, bool& identical,
                                int tolerance);

// The same for 32f images, which the functions above refuse.

VYK_API bool AreFloatImagesIdentical(const PixelData& first, const PixelData& second, bool& identical,
                                     float tolerance);
VYK_API bool AreFloatImagesIdentical(const VYKImage& first, const VYKImage& second, bool& identical,
                                     float tolerance);
VYK_API bool AreFloatImagesIdentical(const TileImage& first, const TileImage& second, bool& identical,
                                     float tolerance);

}  // namespace Vyk
