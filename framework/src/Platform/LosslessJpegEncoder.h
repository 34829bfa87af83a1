#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace Vyk
{

/// Makes a lossless JPEG image of 16-bit samples, those of a pixel side by side. It has 1 to 4 components and
/// sides of 1 to 65535 pixels.
std::vector<std::uint8_t> CompressLosslessJpeg(std::span<const std::uint16_t> samples, int width,
                                               int componentCount);

}  // namespace Vyk
