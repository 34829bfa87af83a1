#pragma once

#include <cstdint>
#include <span>

class VYKBuffer;

/// Replaces every sample of an image by what the table holds for it. Samples beyond the table stand for its
/// last entry. False, with a logged error, unless the image has planes of 16 bits.
bool ApplyLinearizationInfo(std::span<const std::uint16_t> table, VYKBuffer& image);
