#pragma once

#include <Vyk/Foundation/Export.h>

class VYKImage;

namespace Vyk
{

class PixelData;
class Region;
class TileImage;

// Tell whether all samples are 0, alpha included. Only when the result is true, the image could be tested and
// the flag holds the answer: the samples must be 8u, 16s or 16u.

VYK_API bool IsImageBlack(const PixelData& pixels, bool& black);
VYK_API bool IsImageBlack(const VYKImage& image, bool& black);
VYK_API bool IsImageBlack(const TileImage& image, const Region& region, bool& black);
VYK_API bool IsImageBlack(const TileImage& image, bool& black);

}  // namespace Vyk
