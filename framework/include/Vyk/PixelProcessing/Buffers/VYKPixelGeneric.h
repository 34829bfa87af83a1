#pragma once

#include <cstdint>

/// A level that fills 32 bits whatever its depth: an 8-bit level stands in each byte, and a 15-bit level
/// doubled in each half.
using VYKPixelGeneric = std::uint32_t;
