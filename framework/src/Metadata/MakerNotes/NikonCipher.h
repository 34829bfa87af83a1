#pragma once

#include <cstdint>
#include <span>

/// Turns encrypted parts of a maker note into plain ones, and back.
void DecryptNikonData(std::span<std::uint8_t> data, std::uint32_t serialNumber, std::uint32_t shutterCount);
