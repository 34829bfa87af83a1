#pragma once

#include <Vyk/Foundation/Export.h>

#include <string>

class VYKImage;

namespace Vyk
{

class PixelData;
class TileImage;

// Show where two images differ: a pixel becomes 0 in all channels where they are equal, else the largest
// sample. The output has the size and channel count of both. Its type is theirs, 8u, 16s or 16u; for 8u and
// 16s together it is 16s.

VYK_API bool MakeDifferenceImage(const PixelData& first, const PixelData& second, PixelData& output);
VYK_API bool MakeDifferenceImage(const VYKImage& first, const VYKImage& second, VYKImage& output);
VYK_API bool MakeDifferenceImage(const TileImage& first, const TileImage& second, VYKImage& output);

// Write such an image. The extension of the path tells the format.

VYK_API bool SaveDifferenceImage(const PixelData& first, const PixelData& second, const std::string& path);
VYK_API bool SaveDifferenceImage(const VYKImage& first, const VYKImage& second, const std::string& path);

}  // namespace Vyk
