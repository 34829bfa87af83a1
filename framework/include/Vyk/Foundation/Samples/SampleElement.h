#pragma once

#include <bit>
#include <compare>
#include <cstdint>

/// A sample of type 16x: unsigned, 0x8000 is full scale.
struct VYKPixel16x
{
    std::uint16_t bits = 0;

    constexpr auto operator<=>(const VYKPixel16x&) const = default;
};

/// A sample of type 16f: sign, 5 exponent bits, 10 fraction bits.
struct VYKFloat16
{
    std::uint16_t bits = 0;

    constexpr bool operator==(const VYKFloat16&) const = default;
};

static_assert(sizeof(VYKPixel16x) == 2 && sizeof(VYKFloat16) == 2);

namespace Vyk
{

/// Cuts the fraction to ten bits without rounding; 65536 and more become infinity.
constexpr VYKFloat16 EncodeFloat16(float value)
{
    // Selections instead of branches, so that loops over samples vectorise.
    const auto bits = std::bit_cast<std::uint32_t>(value);
    const std::uint32_t magnitude = bits & 0x7FFFFFFFu;
    const std::int32_t exponent = static_cast<std::int32_t>(magnitude >> 23) - 112;
    const std::int32_t field = exponent < 0 ? 0 : exponent > 31 ? 31 : exponent;
    const bool infinite = magnitude >= 0x47800000u && magnitude <= 0x7F800000u;
    const std::uint32_t fraction = infinite ? 0u : (bits >> 13) & 0x3FFu;
    return {static_cast<std::uint16_t>(((bits >> 16) & 0x8000u) | static_cast<std::uint32_t>(field) << 10 |
                                       fraction)};
}

/// Reads every exponent field as a normal number, except for the two zeros.
constexpr float DecodeFloat16(VYKFloat16 value)
{
    const std::uint32_t sign = (value.bits & 0x8000u) << 16;
    const std::uint32_t magnitude = value.bits & 0x7FFFu;
    return std::bit_cast<float>(magnitude == 0 ? sign : sign | ((magnitude << 13) + (112u << 23)));
}

}  // namespace Vyk
