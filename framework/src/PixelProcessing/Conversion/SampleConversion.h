/*
 * Holds the rules that turn one sample into another type, and declares the functions that apply
 * them to whole runs. ConvertSample picks the rule at compile time: floating-point sources are
 * scaled by kScale and rounded, floating-point targets come from ToFloat, and pairs of integer
 * types use the FromInteger overloads. Those work in 32-bit integers and cut low bits off instead
 * of rounding, so they can differ by one from a detour through float.
 */
#pragma once

#include <Vyk/Foundation/Samples/SampleElement.h>
#include <Vyk/Foundation/Samples/SampleFormat.h>

#include <cstddef>
#include <cstdint>
#include <limits>
#include <type_traits>

// The rules are inlined into loops that are compiled for several instruction sets.
#define VYK_SAMPLE_RULE [[gnu::always_inline]] constexpr

namespace Vyk
{

namespace SampleRules
{

/// The sample that stands for 1.0.
template <class To>
constexpr float kScale = 0;
template <>
inline constexpr float kScale<std::uint8_t> = 255.0f;
// With 32767 the number 1.0 lands on the highest sample, and -1.0 on -32767, one above the lowest.
template <>
inline constexpr float kScale<std::int16_t> = 32767.0f;
template <>
inline constexpr float kScale<std::uint16_t> = 65535.0f;
template <>
inline constexpr float kScale<VYKPixel16x> = 32768.0f;
// This is 2^31, one more than the highest sample, so Round has to cap 1.0 itself.
template <>
inline constexpr float kScale<std::int32_t> = 2147483648.0f;

/// Makes a sample from the low bits of an integer.
template <class To>
VYK_SAMPLE_RULE To Narrow(std::int32_t value)
{
    // The cast only drops high bits, so callers bring the value into range first; 65536 would turn
    // into 0 in a 16-bit type.
    if constexpr (std::is_same_v<To, VYKPixel16x>)
        return {static_cast<std::uint16_t>(value)};
    else
        return static_cast<To>(value);
}

/// Rounds a number on the scale of the samples, halves away from zero.
template <class To>
VYK_SAMPLE_RULE To Round(float y)
{
    if constexpr (std::is_same_v<To, std::int32_t>)
    {
        // A value that is no number fails both tests and gives the lowest value.
        const float rounded = y + (y < 0.0f ? -0.5f : 0.5f);
        // Tested before the cast, because converting 2^31 or more to a 32-bit integer is
        // undefined. The next lower float, 2147483520, still fits.
        if (y >= kScale<To>) return std::numeric_limits<To>::max();
        return rounded >= -kScale<To> ? static_cast<To>(rounded) : std::numeric_limits<To>::min();
    }
    else if constexpr (std::is_same_v<To, std::int16_t>)
    {
        // Has to come before the bounds: NaN fails every comparison, and the next line would make
        // it -32768.
        y = y == y ? y : 0.0f;
        y = y > -32768.0f ? y : -32768.0f;
        y = y < 32767.0f ? y : 32767.0f;
        // The cast cuts towards zero, so -2.5 becomes -3.0 and stays -3. At the bound, -32768.5 is
        // cut back to -32768.
        return Narrow<To>(static_cast<std::int32_t>(y + (y < 0.0f ? -0.5f : 0.5f)));
    }
    else
    {
        constexpr float highest = std::is_same_v<To, std::uint8_t> ? 255.0f : 65535.0f;
        // NaN fails this comparison as well and becomes 0, so it needs no test of its own.
        y = y > 0.0f ? y : 0.0f;
        y = y < highest ? y : highest;
        return Narrow<To>(static_cast<std::int32_t>(y + 0.5f));
    }
}

template <class To>
VYK_SAMPLE_RULE To FromFloat(float sample)
{
    return Round<To>(sample * kScale<To>);
}

VYK_SAMPLE_RULE float ToFloat(std::uint8_t s) { return static_cast<float>(s) * (1.0f / 255.0f); }
// The lowest sample, -32768, comes out slightly below -1.
VYK_SAMPLE_RULE float ToFloat(std::int16_t s) { return static_cast<float>(s) / 32767.0f; }
VYK_SAMPLE_RULE float ToFloat(std::uint16_t s) { return static_cast<float>(s) * (1.0f / 65535.0f); }
// Bits above 32768 are not capped here, so 0x8080 gives 1.00390625.
VYK_SAMPLE_RULE float ToFloat(VYKPixel16x s) { return static_cast<float>(s.bits) * (1.0f / 32768.0f); }
VYK_SAMPLE_RULE float ToFloat(std::int32_t s) { return static_cast<float>(s) * (1.0f / 2147483648.0f); }
VYK_SAMPLE_RULE float ToFloat(VYKFloat16 s) { return DecodeFloat16(s); }
VYK_SAMPLE_RULE float ToFloat(float s) { return s; }

template <class To>
VYK_SAMPLE_RULE To FromInteger(std::uint8_t sample)
{
    const std::int32_t s = sample;
    // Each of these fills the new low bits with the sample's own high bits, so that 255 reaches
    // full scale: 128 * 255 + 127 = 32767, and 257 * 255 = 65535.
    if constexpr (std::is_same_v<To, std::int16_t>) return Narrow<To>(128 * s + (s >> 1));
    if constexpr (std::is_same_v<To, std::uint16_t>) return Narrow<To>(257 * s);
    if constexpr (std::is_same_v<To, std::int32_t>) return 0x808080 * s + (s >> 1);
    if constexpr (std::is_same_v<To, VYKPixel16x>) return Narrow<To>(128 * (s + 1) + ((s + 1) >> 1));
}

template <class To>
VYK_SAMPLE_RULE To FromInteger(std::int16_t sample)
{
    const std::int32_t s = sample;
    // Stretches 15 bits to 16 by repeating the top one: 32767 gives 65534 + 1 = 65535. Negative
    // samples give 0, which is also what the 32-bit case needs to add, as -32768 * 65536 is the
    // lowest value already.
    const std::int32_t doubled = s > 0 ? 2 * s + (s >> 14) : 0;
    if constexpr (std::is_same_v<To, std::uint8_t>) return Narrow<To>(s > 0 ? s >> 7 : 0);
    if constexpr (std::is_same_v<To, std::uint16_t>) return Narrow<To>(doubled);
    if constexpr (std::is_same_v<To, std::int32_t>) return 65536 * s + doubled;
    // The added 1 takes 32767 to 32768. FromInteger for VYKPixel16x subtracts it again, so samples
    // from 0 up survive the way there and back.
    if constexpr (std::is_same_v<To, VYKPixel16x>) return Narrow<To>(s < 0 ? 0 : s + 1);
}

template <class To>
VYK_SAMPLE_RULE To FromInteger(std::uint16_t sample)
{
    const std::int32_t s = sample;
    // Cut, not rounded: 511 gives 1, although it is nearly 2 on the 8-bit scale.
    if constexpr (std::is_same_v<To, std::uint8_t>) return Narrow<To>(s >> 8);
    if constexpr (std::is_same_v<To, std::int16_t>) return Narrow<To>(s >> 1);
    if constexpr (std::is_same_v<To, std::int32_t>) return 32768 * s + (s >> 1);
    // The sum is made in 32 bits, so 65535 + 1 does not wrap and gives 32768.
    if constexpr (std::is_same_v<To, VYKPixel16x>) return Narrow<To>((s + 1) >> 1);
}

template <class To>
VYK_SAMPLE_RULE To FromInteger(std::int32_t s)
{
    if constexpr (std::is_same_v<To, std::uint8_t>) return Narrow<To>(s > 0 ? s >> 23 : 0);
    if constexpr (std::is_same_v<To, std::int16_t>) return Narrow<To>(s >> 16);
    if constexpr (std::is_same_v<To, std::uint16_t>) return Narrow<To>(s > 0 ? s >> 15 : 0);
    // Goes by way of 16 bits so that the highest value becomes 32767 and then exactly 32768.
    if constexpr (std::is_same_v<To, VYKPixel16x>) return FromInteger<To>(static_cast<std::int16_t>(s >> 16));
}

template <class To>
VYK_SAMPLE_RULE To FromInteger(VYKPixel16x sample)
{
    // Anything above 32768 counts as full scale, which keeps the results below within their types.
    const std::int32_t v = sample.bits < 32768 ? sample.bits : 32768;
    const std::int32_t lower = v > 0 ? v - 1 : 0;
    // Without the test, v = 0 would give -1 >> 7, which is still -1 and narrows to 255. Full scale
    // gives 32767 >> 7 = 255.
    if constexpr (std::is_same_v<To, std::uint8_t>) return Narrow<To>(v < 2 ? 0 : ((v & ~1) - 1) >> 7);
    if constexpr (std::is_same_v<To, std::int16_t>) return Narrow<To>(lower);
    if constexpr (std::is_same_v<To, std::uint16_t>) return Narrow<To>(v > 0 ? 2 * v - 1 : 0);
    if constexpr (std::is_same_v<To, std::int32_t>) return FromInteger<To>(static_cast<std::int16_t>(lower));
}

}  // namespace SampleRules

/// The sample in another type: full scale stays full scale.
template <class To, class From>
VYK_SAMPLE_RULE To ConvertSample(From sample)
{
    using namespace SampleRules;
    // The order of the tests matters. The pair of VYKFloat16 and 32-bit integers must come before
    // the general floating-point branches, which would scale: an integer 5 is to become 5.0, not 5
    // / 2^31.
    if constexpr (std::is_same_v<To, From>)
        return sample;
    else if constexpr (std::is_same_v<To, float>)
        return ToFloat(sample);
    else if constexpr (std::is_same_v<To, VYKFloat16> && std::is_same_v<From, std::int32_t>)
        return EncodeFloat16(static_cast<float>(sample));  // these two exchange plain numbers
    else if constexpr (std::is_same_v<To, std::int32_t> && std::is_same_v<From, VYKFloat16>)
        return static_cast<std::int32_t>(DecodeFloat16(sample));
    else if constexpr (std::is_same_v<To, VYKFloat16>)
        return EncodeFloat16(ToFloat(sample));
    else if constexpr (std::is_same_v<From, float> || std::is_same_v<From, VYKFloat16>)
        return FromFloat<To>(ToFloat(sample));
    else
        return FromInteger<To>(sample);
}

/// Converts contiguous samples of one type into another; neither side needs to be aligned.
using SampleConverter = void (*)(const std::byte* from, std::byte* to, int count);
SampleConverter GetSampleConverter(SampleType from, SampleType to);

/// Rounds numbers on the scale of the samples, halves away from zero.
void RoundToSamples(const float* numbers, std::uint8_t* samples, int count);
void RoundToSamples(const float* numbers, std::int16_t* samples, int count);
void RoundToSamples(const float* numbers, std::uint16_t* samples, int count);

/// The alpha sample of an opaque pixel, in the type's own bytes.
const std::byte* OpaqueSample(SampleType type);

}  // namespace Vyk
