#pragma once

#include <cstdint>
#include <span>
#include <vector>

class VYKBuffer;

/// Replaces every sample of an image by what the table holds for it. Samples beyond the table stand for its
/// last entry. False, with a logged error, unless the image has planes of 16 bits.
bool ApplyLinearizationInfo(std::span<const std::uint16_t> table, VYKBuffer& image);

inline constexpr int kLargestDngSample = 65535;

/// For each sample up to the one white level, the nearest on the scale of the other. Both are positive.
std::vector<std::uint16_t> MakeScalingTable(int fromWhite, int toWhite);
