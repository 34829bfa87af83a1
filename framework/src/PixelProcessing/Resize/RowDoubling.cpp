/*
 * Enlarges rows of floats by two with AVX2, sixteen pixels at a time, where each pair of pixels
 * comes from the same two neighbours. AreDoubling must have confirmed the pattern of the weights
 * first, because the loops read just two pairs of them and apply these all along the row.
 * DoublePairs decides at run time how many pixels can be made, and the public functions return
 * that number so that the caller can make the others.
 */
#include "PixelProcessing/Resize/RowDoubling.h"

#include "PixelProcessing/Conversion/SampleConversion.h"
#include "PixelProcessing/Conversion/SampleRounding.h"

#include <algorithm>
#include <iterator>

namespace Vyk
{

namespace
{

#if defined(__x86_64__)

constexpr int kPixels = 16;  ///< made from eight neighbours and those on their right

/// They take turns.
struct Pixels
{
    __m256 first;
    __m256 second;
};

struct NeighbourPair
{
    __m256 left;
    __m256 right;
};

/// For the two pixels between neighbours.
struct PairWeights
{
    NeighbourPair first;
    NeighbourPair second;
};

// The array holds the left weights of all pixels and then the right ones. Places 1 and 2 stand for
// the whole row; place 0 is the first pixel, which may have weights of its own.
[[gnu::target("avx2"), gnu::always_inline]] inline PairWeights GetPairWeights(
    const ResamplingWeights& weights)
{
    const float* const left = weights.weights.data();
    const float* const right = left + weights.first.size();
    return {{_mm256_set1_ps(left[1]), _mm256_set1_ps(right[1])},
            {_mm256_set1_ps(left[2]), _mm256_set1_ps(right[2])}};
}

[[gnu::target("avx2"), gnu::always_inline]] inline __m256 Mix(const NeighbourPair& samples,
                                                              const NeighbourPair& weights)
{
    return _mm256_add_ps(_mm256_mul_ps(samples.left, weights.left),
                         _mm256_mul_ps(samples.right, weights.right));
}

[[gnu::target("avx2"), gnu::always_inline]] inline Pixels MakePixels(const float* from,
                                                                     const PairWeights& weights)
{
    // The second load is shifted by one, so nine floats must be readable from here.
    const NeighbourPair samples{_mm256_loadu_ps(from), _mm256_loadu_ps(from + 1)};
    return {Mix(samples, weights.first), Mix(samples, weights.second)};
}

template <class T>
[[gnu::target("avx2"), gnu::always_inline]] inline __m256i Round(const Pixels& pixels)
{
    const __m256 scale = _mm256_set1_ps(SampleRules::kScale<T>);
    const __m256i fours =
        RoundSixteen<T, true>(_mm256_mul_ps(pixels.first, scale), _mm256_mul_ps(pixels.second, scale));
    // The rounded samples come as four of first and four of second in each half of the register.
    // The shuffle makes them alternate, and as it works within the halves, no exchange between
    // them is needed.
    const __m256i turns =
        _mm256_broadcastsi128_si256(_mm_setr_epi8(0, 1, 8, 9, 2, 3, 10, 11, 4, 5, 12, 13, 6, 7, 14, 15));
    return _mm256_shuffle_epi8(fours, turns);
}

// Floats are stored without scaling or rounding. Unpacking interleaves within each half of a
// register, so the permutations are needed to bring pixels 0 to 7 and then 8 to 15 together.
[[gnu::target("avx2"), gnu::always_inline]] inline void Store(const Pixels& pixels, float* to)
{
    const __m256 outer = _mm256_unpacklo_ps(pixels.first, pixels.second);
    const __m256 inner = _mm256_unpackhi_ps(pixels.first, pixels.second);
    _mm256_storeu_ps(to, _mm256_permute2f128_ps(outer, inner, 0x20));
    _mm256_storeu_ps(to + kPixels / 2, _mm256_permute2f128_ps(outer, inner, 0x31));
}

template <class T>
[[gnu::target("avx2"), gnu::always_inline]] inline void Store(const Pixels& pixels, T* to)
{
    const __m256i samples = Round<T>(pixels);
    // Bytes are packed from the two halves in order, with values limited to 0 to 255.
    if constexpr (sizeof(T) == 1)
        _mm_storeu_si128(
            reinterpret_cast<__m128i*>(to),
            _mm_packus_epi16(_mm256_castsi256_si128(samples), _mm256_extracti128_si256(samples, 1)));
    else
        _mm256_storeu_si256(reinterpret_cast<__m256i*>(to), samples);
}

template <class T>
[[gnu::target("avx2")]] void DoubleMany(const ResamplingWeights& weights, const float* from, T* to, int count)
{
    const PairWeights pairWeights = GetPairWeights(weights);
    for (int done = 0; done < count; done += kPixels)
    {
        // With 38 pixels the steps start at 0, 16 and 22, so pixels 22 to 31 are made twice with
        // the same result. The count must be even and at least 16: an odd start would shift the
        // pairs against their neighbours.
        const int place = std::min(done, count - kPixels);  // the last ones again where fewer are left
        Store(MakePixels(from + place / 2, pairWeights), to + place);
    }
}

// Each result is the new sample plus the difference between the original and the doubled coarser
// row: 100 with an original of 120 and a coarser value of 90 gives 130. The last step can read
// places of original again after they were written in to, so the two must not share memory unless
// the count is a multiple of 16.
[[gnu::target("avx2")]] void DoubleManyWithDetail(const ResamplingWeights& weights, const float* from,
                                                  const float* coarser, const std::int16_t* original,
                                                  std::int16_t* to, int count)
{
    const PairWeights pairWeights = GetPairWeights(weights);
    for (int done = 0; done < count; done += kPixels)
    {
        const int place = std::min(done, count - kPixels);
        const __m256i samples = Round<std::int16_t>(MakePixels(from + place / 2, pairWeights));
        const __m256i plain = Round<std::int16_t>(MakePixels(coarser + place / 2, pairWeights));
        // Both the difference and the sum saturate, so a strong detail stops at the limits of 16
        // bits and does not wrap around.
        const __m256i detail =
            _mm256_subs_epi16(_mm256_loadu_si256(reinterpret_cast<const __m256i*>(original + place)), plain);
        _mm256_storeu_si256(reinterpret_cast<__m256i*>(to + place), _mm256_adds_epi16(samples, detail));
    }
}

#endif

/// Calls make(count) for as many as can be made.
template <class Make>
int DoublePairs(int count, const Make& make)
{
#if defined(__x86_64__)
    // The functions above are compiled for AVX2 whatever the build targets, so the processor has
    // to be asked before one of them is called.
    if (count >= kPixels && __builtin_cpu_supports("avx2"))
    {
        // An odd count loses its last pixel, as pixels are made in pairs: 37 gives 36.
        make(count / 2 * 2);
        return count / 2 * 2;
    }
#endif
    return 0;
}

}  // namespace

bool AreDoubling(const ResamplingWeights& weights)
{
    // The first and last pixel are left out below, so an even length of at least 4 leaves whole
    // pairs between them.
    const std::ptrdiff_t length = std::ssize(weights.first);
    if (weights.taps != 2 || length < 4 || length % 2 != 0) return false;
    const float* const left = weights.weights.data();
    const float* const right = left + length;
    for (std::ptrdiff_t i = 1; i + 1 < length; ++i)
    {
        // Odd places are compared with place 1 and even ones with place 2. For a length of 8,
        // places 1 to 6 must start from inputs 0, 0, 1, 1, 2, 2. The weights must be exactly
        // equal, since the fast loops put one in place of another.
        const std::ptrdiff_t model = 2 - i % 2;
        if (weights.first[i] != (i - 1) / 2 || left[i] != left[model] || right[i] != right[model])
            return false;
    }
    return true;
}

template <class T>
int DoubleRow(const ResamplingWeights& weights, const float* from, T* to, int count)
{
    return DoublePairs(count, [&](int pixels) { DoubleMany(weights, from, to, pixels); });
}

// The template is defined in this source file, so the types that others can link to have to be
// instantiated here.
template int DoubleRow(const ResamplingWeights&, const float*, std::uint8_t*, int);
template int DoubleRow(const ResamplingWeights&, const float*, std::int16_t*, int);
template int DoubleRow(const ResamplingWeights&, const float*, std::uint16_t*, int);
template int DoubleRow(const ResamplingWeights&, const float*, float*, int);

// Both float rows are read alike and need count / 2 + 1 values for an even count.
int DoubleRowWithDetail(const ResamplingWeights& weights, const float* from, const float* coarser,
                        const std::int16_t* original, std::int16_t* to, int count)
{
    return DoublePairs(
        count, [&](int pixels) { DoubleManyWithDetail(weights, from, coarser, original, to, pixels); });
}

}  // namespace Vyk
