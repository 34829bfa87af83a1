#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace VykTest
{

/// Interlaced samples of 8 or 16 bits, these in the machine's byte order.
struct PngPixels
{
    int width = 0;
    int height = 0;
    int channels = 0;
    int bits = 8;
    std::vector<std::uint8_t> samples;

    bool operator==(const PngPixels&) const = default;
};

/// What libpng itself makes of a file, with transparent colours as alpha. Throws std::runtime_error.
PngPixels DecodePng(const std::string& file);

}  // namespace VykTest
