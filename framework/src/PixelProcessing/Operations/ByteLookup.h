#pragma once

#include <cstddef>
#include <cstdint>

namespace Vyk
{

/// Replaces each byte by its entry in a table of 256. The target may be the source.
void LookUpBytes(const std::uint8_t* from, std::uint8_t* to, std::size_t count, const std::uint8_t* table);

}  // namespace Vyk
