#include "PixelProcessing/Operations/ByteLookup.h"

#if defined(__x86_64__)
#include <immintrin.h>
#endif

namespace Vyk
{

namespace
{

#if defined(__x86_64__)

/// Returns how many bytes it has done. A shuffle looks up 16 entries at once and gives 0 for bytes from 128
/// on. With 16 subtracted after each part of the table, a byte below 128 finds an entry in every part up to
/// its own. The parts hold the difference from the one before, so that these entries add up to the right one.
[[gnu::target("avx2")]] std::size_t LookUpByShuffles(const std::uint8_t* from, std::uint8_t* to,
                                                     std::size_t count, const std::uint8_t* table)
{
    constexpr int half = 8;  // parts for bytes below 128, as many for the others
    __m256i parts[2 * half];
    for (int i = 0; i < 2 * half; ++i)
        parts[i] = _mm256_broadcastsi128_si256(
            _mm_loadu_si128(reinterpret_cast<const __m128i*>(table + std::ptrdiff_t{16} * i)));
    for (int i = half - 1; i > 0; --i)
    {
        parts[i] = _mm256_xor_si256(parts[i], parts[i - 1]);
        parts[half + i] = _mm256_xor_si256(parts[half + i], parts[half + i - 1]);
    }
    const __m256i step = _mm256_set1_epi8(16), top = _mm256_set1_epi8(-128);
    std::size_t done = 0;
    for (; done + sizeof(__m256i) <= count; done += sizeof(__m256i))
    {
        __m256i low = _mm256_loadu_si256(reinterpret_cast<const __m256i*>(from + done));
        __m256i high = _mm256_xor_si256(low, top);
        __m256i result = _mm256_setzero_si256();
        for (int i = 0; i < half; ++i)
        {
            result = _mm256_xor_si256(result, _mm256_shuffle_epi8(parts[i], low));
            result = _mm256_xor_si256(result, _mm256_shuffle_epi8(parts[half + i], high));
            low = _mm256_subs_epi8(low, step);
            high = _mm256_subs_epi8(high, step);
        }
        _mm256_storeu_si256(reinterpret_cast<__m256i*>(to + done), result);
    }
    return done;
}

#endif

}  // namespace

void LookUpBytes(const std::uint8_t* from, std::uint8_t* to, std::size_t count, const std::uint8_t* table)
{
    std::size_t done = 0;
#if defined(__x86_64__)
    if (__builtin_cpu_supports("avx2")) done = LookUpByShuffles(from, to, count, table);
#endif
    for (; done < count; ++done)
        to[done] = table[from[done]];
}

}  // namespace Vyk
