#pragma once

#include <cstdint>
#include <span>

class Testable;
class VYKImage;

namespace Vyk
{

/// Decodes the mosaic of a CRW file, all of which is given. One of three pairs of code tables holds. The two
/// lowest bits of the samples may be stored apart. False when cancelled, or with a logged error.
bool DecodeCrwSamples(std::span<const std::uint8_t> file, std::uint32_t codeTable, bool hasLowBits,
                      VYKImage& image, const Testable* cancel);

}  // namespace Vyk
