#pragma once

#include <cstdint>
#include <vector>

class VYKImage;

namespace VykTest
{

/// The samples of all planes, interlaced.
std::vector<std::uint8_t> GetSamples(const VYKImage& image);

/// Gives the planes of the image, which must have memory, interlaced samples.
void SetSamples(VYKImage& image, const std::vector<std::uint8_t>& samples);

}  // namespace VykTest
