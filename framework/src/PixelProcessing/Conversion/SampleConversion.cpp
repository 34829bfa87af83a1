#include "PixelProcessing/Conversion/SampleConversion.h"

#include "Foundation/System/Vectorized.h"

#include <array>
#include <cstring>

#if defined(__x86_64__)
#include <immintrin.h>
#endif

namespace Vyk
{

namespace
{

template <class From, class To>
VYK_VECTORIZED void ConvertRun(const std::byte* from, std::byte* to, int count)
{
    const auto* source = reinterpret_cast<const From*>(from);
    auto* target = reinterpret_cast<To*>(to);
    if constexpr (std::is_same_v<From, To>)
        std::memmove(target, source, static_cast<std::size_t>(count) * sizeof(To));
    else
        for (int i = 0; i < count; ++i)
            target[i] = ConvertSample<To>(source[i]);
}

#if defined(__x86_64__)

/// Eight floats as integers. The rule's lower bound is left to the saturating packs that follow.
template <class To>
[[gnu::target("avx2"), gnu::always_inline]] inline __m256i RoundEight(const float* samples, float scale)
{
    constexpr float highest = std::numeric_limits<To>::max();
    __m256 scaled = _mm256_mul_ps(_mm256_loadu_ps(samples), _mm256_set1_ps(scale));
    __m256 half = _mm256_set1_ps(0.5f);
    if constexpr (std::is_signed_v<To>)
    {
        scaled = _mm256_and_ps(scaled, _mm256_cmp_ps(scaled, scaled, _CMP_ORD_Q));  // not a number: 0
        half = _mm256_or_ps(half, _mm256_and_ps(scaled, _mm256_set1_ps(-0.0f)));
    }
    const __m256 limited = _mm256_min_ps(_mm256_set1_ps(highest), scaled);  // keeps what is not a number
    return _mm256_cvttps_epi32(_mm256_add_ps(limited, half));
}

template <class To>
[[gnu::target("avx2"), gnu::always_inline]] inline __m256i RoundSixteen(const float* samples, float scale)
{
    const __m256i low = RoundEight<To>(samples, scale), high = RoundEight<To>(samples + 8, scale);
    return std::is_signed_v<To> ? _mm256_packs_epi32(low, high) : _mm256_packus_epi32(low, high);
}

/// Returns how many samples it has made. The compiler does not find the saturating packs.
template <class To>
[[gnu::target("avx2")]] int RoundManyFloats(const float* from, std::byte* to, int count, float scale)
{
    constexpr int step = 32 / sizeof(To);
    int i = 0;
    for (; i + step <= count; i += step)
    {
        __m256i result = RoundSixteen<To>(from + i, scale);
        if constexpr (sizeof(To) == 1)
            result = _mm256_permutevar8x32_epi32(
                _mm256_packus_epi16(result, RoundSixteen<To>(from + i + 16, scale)),
                _mm256_setr_epi32(0, 4, 1, 5, 2, 6, 3, 7));
        else
            result = _mm256_permute4x64_epi64(result, 0xD8);
        _mm256_storeu_si256(reinterpret_cast<__m256i*>(to + i * sizeof(To)), result);
    }
    return i;
}

#endif

template <class To>
void RoundFloats(const float* from, std::byte* to, int count, float scale)
{
    int i = 0;
#if defined(__x86_64__)
    if (__builtin_cpu_supports("avx2")) i = RoundManyFloats<To>(from, to, count, scale);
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
    rows[kSampleType32f - 1][kSampleType8u - 1] = &ConvertFloats<std::uint8_t>;
    rows[kSampleType32f - 1][kSampleType16s - 1] = &ConvertFloats<std::int16_t>;
    rows[kSampleType32f - 1][kSampleType16u - 1] = &ConvertFloats<std::uint16_t>;
    return rows;
}

struct OpaqueSamples
{
    std::array<std::array<std::byte, 4>, 8> bytes{};

    OpaqueSamples()
    {
        Set(kSampleType8u, std::uint8_t{255});
        Set(kSampleType16s, std::int16_t{32767});
        Set(kSampleType16u, std::uint16_t{65535});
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

SampleConverter GetSampleConverter(SampleType from, SampleType to)
{
    static const std::array<ConverterRow, 7> converters = MakeConverters();
    return converters[from - 1][to - 1];
}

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

const std::byte* OpaqueSample(SampleType type)
{
    static const OpaqueSamples samples;
    return samples.bytes[static_cast<std::size_t>(type)].data();
}

}  // namespace Vyk
