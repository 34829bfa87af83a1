#pragma once

#include <cstdint>
#include <span>

class Testable;
class VYKImage;

namespace Vyk
{

// The compressed samples of Sony's files. False when cancelled, or with a logged error.

/// Blocks of 16 samples in 16 bytes. The curve between the samples of 11 and 14 bits has four knots.
bool DecodeSonyBlocks(std::span<const std::uint8_t> data, std::span<const std::uint16_t, 4> knots,
                      VYKImage& image, const Testable* cancel);

/// Differences between the samples of a column. Throws std::runtime_error for damaged data.
bool DecodeSonyColumns(std::span<const std::uint8_t> data, VYKImage& image, const Testable* cancel);

}  // namespace Vyk
