#pragma once

#include <cstdint>
#include <span>

class Testable;
class VYKImage;

namespace Vyk
{

/// Decodes the losslessly compressed mosaic of Samsung's newer cameras, whose data is changed. Some files
/// tell where in the data each row begins. False when cancelled. Throws std::runtime_error for damaged data.
bool DecodeLrcSamples(std::span<std::uint8_t> data, std::span<const std::uint32_t> rowOffsets,
                      VYKImage& image, const Testable* cancel);

}  // namespace Vyk
