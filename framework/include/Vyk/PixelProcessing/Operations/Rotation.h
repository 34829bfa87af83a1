#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>

namespace Vyk
{

class PixelData;
enum class OrientationType : std::int32_t;

/// Writes a turned or mirrored copy into an output of the same planar layout and type, 8u or 16s. Its size is
/// that of the input, with width and height exchanged for quarter turns.
///
/// To show an image upright, pass its EXIF orientation less 1. ExifOrientationValueToOrientationType gives
/// that too, but for 5 and 7, which EXIF mirrors before it turns them: there, exchange the two.
VYK_API bool Rotate(const PixelData& input, PixelData& output, OrientationType orientation);

}  // namespace Vyk
