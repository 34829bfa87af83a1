#pragma once

#include <cstdint>
#include <limits>
#include <type_traits>

#if defined(__x86_64__)
#include <immintrin.h>

namespace Vyk
{

// SampleRules::Round for many numbers at once. The compiler does not find the saturating packs.

/// Eight numbers as integers. The rule's lower bound is left to the saturating packs that follow, which make
/// it of what is not a number, too. So is the upper one for numbers that exceed it by rounding errors only.
template <class To, bool isNearRange = false>
[[gnu::target("avx2"), gnu::always_inline]] inline __m256i RoundEight(__m256 numbers)
{
    constexpr float highest = std::numeric_limits<To>::max();
    __m256 half = _mm256_set1_ps(0.5f);
    if constexpr (std::is_signed_v<To>) half = _mm256_blendv_ps(half, _mm256_set1_ps(-0.5f), numbers);
    if constexpr (!isNearRange)
        numbers = _mm256_min_ps(_mm256_set1_ps(highest), numbers);  // keeps what is not a number
    return _mm256_cvttps_epi32(_mm256_add_ps(numbers, half));
}

/// 32 numbers.
struct NumberBlock
{
    __m256 a, b, c, d;
};

template <class To, bool isNearRange = false>
[[gnu::target("avx2"), gnu::always_inline]] inline __m256i RoundSixteen(__m256 low, __m256 high)
{
    return std::is_signed_v<To>
               ? _mm256_packs_epi32(RoundEight<To, isNearRange>(low), RoundEight<To, isNearRange>(high))
               : _mm256_packus_epi32(RoundEight<To, isNearRange>(low), RoundEight<To, isNearRange>(high));
}

/// Writes samples of type To.
template <class To>
[[gnu::target("avx2"), gnu::always_inline]] inline void StoreRounded(const NumberBlock& numbers, To* to)
{
    const __m256i first = RoundSixteen<To>(numbers.a, numbers.b);
    const __m256i second = RoundSixteen<To>(numbers.c, numbers.d);
    auto* const target = reinterpret_cast<__m256i*>(to);
    if constexpr (sizeof(To) == 1)
        _mm256_storeu_si256(target, _mm256_permutevar8x32_epi32(_mm256_packus_epi16(first, second),
                                                                _mm256_setr_epi32(0, 4, 1, 5, 2, 6, 3, 7)));
    else
    {
        _mm256_storeu_si256(target, _mm256_permute4x64_epi64(first, 0xD8));
        _mm256_storeu_si256(target + 1, _mm256_permute4x64_epi64(second, 0xD8));
    }
}

}  // namespace Vyk

#endif
