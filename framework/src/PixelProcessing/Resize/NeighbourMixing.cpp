/*
 * Makes each output value as a weighted sum of neighbouring samples that begin at a place given
 * for that pixel. Weights lie tap by tap, step floats apart, with the pixels side by side. On
 * x86-64 processors with AVX2, MixByShuffles makes eight pixels at a time for as long as their
 * neighbours lie close together, and the plain loop in MixNeighbours continues from where it
 * stopped.
 */
#include "PixelProcessing/Resize/NeighbourMixing.h"

#if defined(__x86_64__)
#include <immintrin.h>
#endif

namespace Vyk
{

namespace
{

#if defined(__x86_64__)

constexpr int kLanes = 8;

/// Eight of the next samples: of eight, or of sixteen when they are spread. The places count from the first.
template <bool spread>
[[gnu::target("avx2"), gnu::always_inline]] inline __m256 Pick(const float* samples, __m256i places)
{
    const __m256 near = _mm256_permutevar8x32_ps(_mm256_loadu_ps(samples), places);
    if (!spread) return near;
    const __m256 far = _mm256_permutevar8x32_ps(_mm256_loadu_ps(samples + kLanes), places);
    // The permutation uses only the low three bits of a place. Bit 3, moved to the sign, chooses
    // the register: place 11 takes lane 3 of far, which is samples[11].
    return _mm256_blendv_ps(near, far, _mm256_castsi256_ps(_mm256_slli_epi32(places, 28)));
}

// The places stay the same for all taps, and only the start moves on by one sample. Whole
// registers are loaded, so the row must be readable 7 floats past samples + taps - 1, or 15 when
// spread.
template <bool spread>
[[gnu::target("avx2"), gnu::always_inline]] inline __m256 MixEight(const float* samples, __m256i places,
                                                                   const float* weights, std::ptrdiff_t step,
                                                                   int taps)
{
    __m256 sum = _mm256_mul_ps(Pick<spread>(samples, places), _mm256_loadu_ps(weights));
    for (int tap = 1; tap < taps; ++tap)
        sum = _mm256_add_ps(
            sum, _mm256_mul_ps(Pick<spread>(samples + tap, places), _mm256_loadu_ps(weights + tap * step)));
    return sum;
}

/// Returns how many pixels it has made. Eight whose neighbours lie close together find them in one or two
/// registers, which is faster than to load each by itself.
[[gnu::target("avx2"), gnu::always_inline]] inline std::ptrdiff_t MixByShuffles(NeighbourWeights weights,
                                                                                int taps, const float* from,
                                                                                float* to)
{
    std::ptrdiff_t done = 0;
    for (; done + kLanes <= weights.count; done += kLanes)
    {
        // Takes the first and last of eight as their range, so the places must not descend.
        const int begin = weights.first[done], span = weights.first[done + kLanes - 1] - begin;
        // Starts 0, 2 ... 14 span 14 and need two registers. Starts 0, 3 ... 21 span 21, and all
        // remaining pixels go to the plain loop.
        if (span >= 2 * kLanes) break;
        const __m256i places =
            _mm256_sub_epi32(_mm256_loadu_si256(reinterpret_cast<const __m256i*>(weights.first + done)),
                             _mm256_set1_epi32(begin));
        const float* factors = weights.weights + done;
        _mm256_storeu_ps(to + done, span < kLanes
                                        ? MixEight<false>(from + begin, places, factors, weights.step, taps)
                                        : MixEight<true>(from + begin, places, factors, weights.step, taps));
    }
    return done;
}

/// The usual numbers of neighbours get loops of their own.
[[gnu::target("avx2")]] std::ptrdiff_t MixByShuffles(const NeighbourWeights& weights, const float* from,
                                                     float* to)
{
    // The constant reaches the inlined loops, so the compiler knows how often they run.
    if (weights.taps == 2) return MixByShuffles(weights, 2, from, to);
    if (weights.taps == 4) return MixByShuffles(weights, 4, from, to);
    return MixByShuffles(weights, weights.taps, from, to);
}

#endif

}  // namespace

void MixNeighbours(const NeighbourWeights& weights, const float* from, float* to)
{
    std::ptrdiff_t x = 0;
#if defined(__x86_64__)
    // Asked at run time, since the program may also run on processors without AVX2.
    if (weights.count >= kLanes && __builtin_cpu_supports("avx2")) x = MixByShuffles(weights, from, to);
#endif
    for (; x < weights.count; ++x)
    {
        const float* samples = from + weights.first[x];
        const float* factors = weights.weights + x;
        // The first neighbour is read without a test, so there must be at least one tap.
        float sum = samples[0] * factors[0];
        for (int tap = 1; tap < weights.taps; ++tap)
            sum += samples[tap] * factors[tap * weights.step];
        to[x] = sum;
    }
}

}  // namespace Vyk
