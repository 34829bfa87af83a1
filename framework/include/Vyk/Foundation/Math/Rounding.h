#pragma once

#include <cstdint>
#include <limits>

namespace Vyk
{

/// Rounds half up; values outside the range, and what is no number, give the nearest bound or 0.
inline std::uint32_t RoundToUInt32(double value)
{
    constexpr double kMaximum = std::numeric_limits<std::uint32_t>::max();
    if (value >= kMaximum) return std::numeric_limits<std::uint32_t>::max();
    return value > 0.0 ? static_cast<std::uint32_t>(value + 0.5) : 0;
}

}  // namespace Vyk
