/*
 * Converts runs of contiguous samples between seven sample types through a table of function
 * pointers that is built on first use. GetSampleConverter picks the entry by source and target
 * type. The entries loop over ConvertSample, except that float to 8u, 16s and 16u goes through
 * RoundFloats, which takes blocks of 32 with AVX2 where the processor has it and does the
 * remainder one by one. RoundToSamples shares that path with a scale of 1. OpaqueSample serves the
 * alpha values from a second table, also built on first use.
 */
#include "PixelProcessing/Conversion/SampleConversion.h"

#include "Foundation/System/Vectorized.h"
#include "PixelProcessing/Conversion/SampleRounding.h"

#include <array>
#include <cstring>

namespace Vyk
{

namespace
{

template <class From, class To>
VYK_VECTORIZED void ConvertRun(const std::byte* from, std::byte* to, int count)
{
    const auto* source = reinterpret_cast<const From*>(from);
    auto* target = reinterpret_cast<To*>(to);
    // Equal types need no arithmetic, so the bytes move as one block, and memmove lets the two
    // runs overlap.
    if constexpr (std::is_same_v<From, To>)
        std::memmove(target, source, static_cast<std::size_t>(count) * sizeof(To));
    else
        for (int i = 0; i < count; ++i)
            target[i] = ConvertSample<To>(source[i]);
}

#if defined(__x86_64__)

/// Eight numbers on the scale of the samples. What is not a number becomes 0.
template <class To>
[[gnu::target("avx2"), gnu::always_inline]] inline __m256 LoadScaled(const float* from, __m256 scale)
{
    const __m256 numbers = _mm256_mul_ps(_mm256_loadu_ps(from), scale);
    if constexpr (std::is_unsigned_v<To>) return numbers;  // there 0 is the lowest sample
    // NaN is unordered with itself and gets a mask of zeros, so it becomes 0. Without the mask the
    // signed pack would make it -32768, and the result would depend on whether a sample falls into
    // a block or into the scalar remainder.
    return _mm256_and_ps(numbers, _mm256_cmp_ps(numbers, numbers, _CMP_ORD_Q));
}

/// Returns how many samples it has made.
template <class To>
[[gnu::target("avx2")]] int RoundManyFloats(const float* from, To* to, int count, float scale)
{
    const __m256 factor = _mm256_set1_ps(scale);
    int i = 0;
    // Whole blocks only, so nothing is read or written beyond count: for 70 samples this stops at
    // 64 and RoundFloats does the last 6.
    for (; i + 32 <= count; i += 32)
        StoreRounded({LoadScaled<To>(from + i, factor), LoadScaled<To>(from + i + 8, factor),
                      LoadScaled<To>(from + i + 16, factor), LoadScaled<To>(from + i + 24, factor)},
                     to + i);
    return i;
}

#endif

template <class To>
void RoundFloats(const float* from, std::byte* to, int count, float scale)
{
    int i = 0;
#if defined(__x86_64__)
    // Tested at run time, because a processor without AVX2 cannot execute RoundManyFloats.
    if (__builtin_cpu_supports("avx2")) i = RoundManyFloats(from, reinterpret_cast<To*>(to), count, scale);
#endif
    for (; i < count; ++i)
        reinterpret_cast<To*>(to)[i] = SampleRules::Round<To>(from[i] * scale);
}

template <class To>
void ConvertFloats(const std::byte* from, std::byte* to, int count)
{
    RoundFloats<To>(reinterpret_cast<const float*>(from), to, count, SampleRules::kScale<To>);
}

using ConverterRow = std::array<SampleConverter, 7>;  ///< by target type, minus one

template <class From>
void SetConverters(ConverterRow& row)
{
    row[kSampleType8u - 1] = &ConvertRun<From, std::uint8_t>;
    row[kSampleType16s - 1] = &ConvertRun<From, std::int16_t>;
    row[kSampleType16u - 1] = &ConvertRun<From, std::uint16_t>;
    row[kSampleType16x - 1] = &ConvertRun<From, VYKPixel16x>;
    row[kSampleType16f - 1] = &ConvertRun<From, VYKFloat16>;
    row[kSampleType32s - 1] = &ConvertRun<From, std::int32_t>;
    row[kSampleType32f - 1] = &ConvertRun<From, float>;
}

std::array<ConverterRow, 7> MakeConverters()
{
    std::array<ConverterRow, 7> rows{};
    SetConverters<std::uint8_t>(rows[kSampleType8u - 1]);
    SetConverters<std::int16_t>(rows[kSampleType16s - 1]);
    SetConverters<std::uint16_t>(rows[kSampleType16u - 1]);
    SetConverters<VYKPixel16x>(rows[kSampleType16x - 1]);
    SetConverters<VYKFloat16>(rows[kSampleType16f - 1]);
    SetConverters<std::int32_t>(rows[kSampleType32s - 1]);
    SetConverters<float>(rows[kSampleType32f - 1]);
    // These three have to follow SetConverters<float>, which would otherwise put the plain loop
    // back in their place.
    rows[kSampleType32f - 1][kSampleType8u - 1] = &ConvertFloats<std::uint8_t>;
    rows[kSampleType32f - 1][kSampleType16s - 1] = &ConvertFloats<std::int16_t>;
    rows[kSampleType32f - 1][kSampleType16u - 1] = &ConvertFloats<std::uint16_t>;
    return rows;
}

// Indexed by the type itself, not by type minus one as the converters are, hence eight entries.
// Samples shorter than four bytes fill the front of their entry and leave the rest zero.
struct OpaqueSamples
{
    std::array<std::array<std::byte, 4>, 8> bytes{};

    OpaqueSamples()
    {
        Set(kSampleType8u, std::uint8_t{255});
        Set(kSampleType16s, std::int16_t{32767});
        Set(kSampleType16u, std::uint16_t{65535});
        // What FromInteger makes of an 8-bit 255: 128 * 256 + (256 >> 1) = 32896, which is 0x8080.
        Set(kSampleType16x, std::uint16_t{0x8080});
        Set(kSampleType16f, std::uint16_t{0x3C00});
        Set(kSampleType32s, std::numeric_limits<std::int32_t>::max());
        Set(kSampleType32f, 1.0f);
    }

    template <class T>
    void Set(SampleType type, T value)
    {
        std::memcpy(bytes[static_cast<std::size_t>(type)].data(), &value, sizeof(value));
    }
};

}  // namespace

// Both types must be among the seven of the table, as the indices are not checked.
SampleConverter GetSampleConverter(SampleType from, SampleType to)
{
    static const std::array<ConverterRow, 7> converters = MakeConverters();
    return converters[from - 1][to - 1];
}

// The numbers are on the scale of the samples already: 127.5 gives 128, 300 gives 255 and -3 gives
// 0.
void RoundToSamples(const float* numbers, std::uint8_t* samples, int count)
{
    RoundFloats<std::uint8_t>(numbers, reinterpret_cast<std::byte*>(samples), count, 1);
}

void RoundToSamples(const float* numbers, std::int16_t* samples, int count)
{
    RoundFloats<std::int16_t>(numbers, reinterpret_cast<std::byte*>(samples), count, 1);
}

void RoundToSamples(const float* numbers, std::uint16_t* samples, int count)
{
    RoundFloats<std::uint16_t>(numbers, reinterpret_cast<std::byte*>(samples), count, 1);
}

// The pointer leads into a static table, so it stays valid and is not the caller's to free.
const std::byte* OpaqueSample(SampleType type)
{
    static const OpaqueSamples samples;
    return samples.bytes[static_cast<std::size_t>(type)].data();
}

}  // namespace Vyk
