#pragma once

#include <Vyk/Foundation/Math/Rounding.h>

#include <array>
#include <cmath>
#include <cstdint>

namespace Vyk::Metadata
{

/// Files keep GPS numbers as fractions of this.
inline constexpr std::uint32_t kGpsDenominator = 10000;

/// The nearest numerator; 0 for negative numbers, whose sign is kept apart.
inline std::uint32_t ToGpsNumerator(double value) { return Vyk::RoundToUInt32(value * kGpsDenominator); }

/// Degrees or minutes with more decimals than files keep go on into the next part: rounding decimal degrees
/// would move the place by up to 50 metres.
inline std::array<double, 3> SplitLongFractions(std::array<double, 3> coordinate)
{
    for (std::size_t i = 0; i < 2; ++i)
    {
        // Texts have six digits.
        const double scaled = coordinate[i] * (coordinate[i] < 100 ? kGpsDenominator : kGpsDenominator / 10);
        const bool isShort = std::abs(scaled - std::round(scaled)) < 1e-4;
        if (isShort || !(coordinate[i] > 0)) continue;
        const double whole = std::floor(coordinate[i]);
        coordinate[i + 1] += 60 * (coordinate[i] - whole);
        coordinate[i] = whole;
    }
    return coordinate;
}

}  // namespace Vyk::Metadata
