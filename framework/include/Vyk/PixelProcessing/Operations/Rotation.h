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
/// EXIF mirrors an image before it turns it. To show one with its orientation 5 or 7 upright, exchange
/// Turns1FlipH and Turns3FlipH.
VYK_API bool Rotate(const PixelData& input, PixelData& output, OrientationType orientation);

}  // namespace Vyk
