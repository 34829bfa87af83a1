#pragma once

#include <cstdint>

namespace Vyk::Metadata
{

/// Files keep GPS numbers as fractions of this.
inline constexpr std::uint32_t kGpsDenominator = 10000;

/// The nearest numerator; 0 for negative numbers, whose sign is kept apart.
inline std::uint32_t ToGpsNumerator(double value)
{
    const double scaled = value * kGpsDenominator;
    if (scaled >= 4294967295.0) return 4294967295;
    return scaled > 0 ? static_cast<std::uint32_t>(scaled + 0.5) : 0;
}

}  // namespace Vyk::Metadata
