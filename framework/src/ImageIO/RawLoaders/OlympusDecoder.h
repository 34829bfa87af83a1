#pragma once

#include <cstdint>
#include <span>

class Testable;
class VYKImage;

namespace Vyk
{

/// Decodes the compressed samples of Olympus' files. False when cancelled, or with a logged error for data
/// without samples.
bool DecodeOlympusSamples(std::span<const std::uint8_t> data, VYKImage& image, const Testable* cancel);

}  // namespace Vyk
