/*
 * Applies a symmetric filter to bytes in 16-bit fixed point. Make turns the values into pairs of
 * rows with a common weight, rounded down for the rows of an image and up for its columns. Sum
 * looks up the rows of the pairs and adds their weighted samples to a first value that does the
 * rounding, in blocks of 32 bytes where AVX2 is there and through AddPair elsewhere. Both ways
 * calculate the same numbers, so a change to one has to be made in the other.
 */
#include "PixelProcessing/Filters/ByteKernel.h"

#include "Foundation/System/Vectorized.h"

#include <algorithm>
#include <array>
#include <cmath>

#if defined(__x86_64__)
#include <immintrin.h>
#endif

namespace Vyk
{

namespace
{

constexpr std::size_t kLargestKernel = 63;

// Sums of two bytes, weights and their products make the most of 16 bits each.
constexpr int kPairShift = 6;
// Two bytes add up to at most 510, and 510 << 6 is 32640. A product with a weight loses 16 bits,
// so 6 + 18 - 16 = 8 bits of fraction stay, which kSumShift takes off.
constexpr float kWeightScale = 1 << 18;
constexpr float kHighestWeight = 65535;
constexpr int kSumShift = 8;

/// Two rows of samples that have the same weight.
struct WeighedPair
{
    const std::uint8_t* a;
    const std::uint8_t* b;
    std::uint32_t weight;
};

VYK_VECTORIZED void AddPair(const WeighedPair& pair, std::ptrdiff_t begin, std::ptrdiff_t count,
                            std::uint16_t* __restrict sums)
{
    const auto [a, b, weight] = pair;
    for (std::ptrdiff_t x = 0; x < count; ++x)
    {
        const auto sum = static_cast<std::uint16_t>((a[begin + x] + b[begin + x]) << kPairShift);
        sums[x] = static_cast<std::uint16_t>(sums[x] + (sum * weight >> 16));
    }
}

#if defined(__x86_64__)

constexpr std::ptrdiff_t kBlock = 32;

/// For at least a block of bytes. The compiler does not find the instruction that adds neighbours.
[[gnu::target("avx2")]] void SumBlocks(const std::vector<WeighedPair>& pairs, std::uint16_t first,
                                       std::ptrdiff_t count, std::uint8_t* sums)
{
    const __m256i scale = _mm256_set1_epi8(1 << kPairShift);
    for (std::ptrdiff_t done = 0; done < count; done += kBlock)
    {
        // The last block ends at count and may repeat places: for a count of 40, blocks begin at 0
        // and 8. A count below 32 would make x negative. SumRow hands over multiples of 32, so
        // there no place is read again after sums have replaced the first row.
        const std::ptrdiff_t x = std::min(done, count - kBlock);
        __m256i low = _mm256_set1_epi16(static_cast<short>(first)), high = low;
        for (const WeighedPair& pair : pairs)
        {
            const __m256i a = _mm256_loadu_si256(reinterpret_cast<const __m256i*>(pair.a + x));
            const __m256i b = _mm256_loadu_si256(reinterpret_cast<const __m256i*>(pair.b + x));
            const __m256i weight = _mm256_set1_epi16(static_cast<short>(pair.weight));
            // With a and b interleaved, maddubs gives (a + b) * 64 in one step, at most 32640,
            // which its signed 16 bits can hold. Unpacking and packing both work within 128-bit
            // lanes, so the bytes end up in order.
            const __m256i lowSums = _mm256_maddubs_epi16(_mm256_unpacklo_epi8(a, b), scale);
            const __m256i highSums = _mm256_maddubs_epi16(_mm256_unpackhi_epi8(a, b), scale);
            low = _mm256_add_epi16(low, _mm256_mulhi_epu16(lowSums, weight));
            high = _mm256_add_epi16(high, _mm256_mulhi_epu16(highSums, weight));
        }
        _mm256_storeu_si256(
            reinterpret_cast<__m256i*>(sums + x),
            _mm256_packus_epi16(_mm256_srli_epi16(low, kSumShift), _mm256_srli_epi16(high, kSumShift)));
    }
}

#endif

}  // namespace

std::optional<ByteKernel> ByteKernel::Make(const std::vector<float>& values)
{
    const std::size_t size = values.size(), center = size / 2;
    float sum = 0;
    for (std::size_t i = 0; i < size; ++i)
    {
        // Written this way, the test turns away NaN too.
        if (!(values[i] >= 0) || values[i] != values[size - 1 - i]) return std::nullopt;
        sum += values[i];
    }
    if (size % 2 == 0 || size > kLargestKernel || !(std::abs(sum - 1) < 1e-5f)) return std::nullopt;
    ByteKernel kernel;
    for (std::size_t i = 0; i <= center; ++i)
    {
        // Two of the same pair, each with half of its weight, stand for one whose weight has no room.
        const float whole = values[i] * (i == center ? kWeightScale / 2 : kWeightScale);
        const int count = whole > kHighestWeight ? 2 : 1;
        const float weight = std::min(whole / static_cast<float>(count), kHighestWeight);
        const auto row = static_cast<std::uint16_t>(i);
        // The values 0.25, 0.5, 0.25 give 65536 for the outer pair and, as the middle row is added
        // to itself, also for the centre. Both become two entries of 32768. Samples 10, 20, 30
        // then make 4 * 1280 = 5120, and (5120 + 127) >> 8 is 20.
        kernel.low_.pairs.resize(kernel.low_.pairs.size() + count,
                                 {row, static_cast<std::uint16_t>(std::floor(weight))});
        kernel.high_.pairs.resize(kernel.high_.pairs.size() + count,
                                  {row, static_cast<std::uint16_t>(std::ceil(weight))});
    }
    // Each product loses up to 1. One more makes up for what floats are off.
    constexpr std::size_t half = 1 << (kSumShift - 1);
    kernel.low_.first = half - 1;
    kernel.high_.first = static_cast<std::uint16_t>(half + kernel.high_.pairs.size() + 1);
    kernel.low_.lastRow = kernel.high_.lastRow = size - 1;
    return kernel;
}

void ByteKernel::Weights::Sum(const std::uint8_t* const* rows, std::ptrdiff_t count, std::uint8_t* sums) const
{
    std::vector<WeighedPair> weighed;
    weighed.reserve(pairs.size());
    for (const Pair& pair : pairs)
        weighed.push_back({rows[pair.row], rows[lastRow - pair.row], pair.weight});
#if defined(__x86_64__)
    if (count >= kBlock && __builtin_cpu_supports("avx2")) return SumBlocks(weighed, first, count, sums);
#endif
    // The sums of a block are complete before its bytes are written, since the output may lie on
    // the first row.
    std::array<std::uint16_t, 1024> block;
    for (std::ptrdiff_t x = 0; x < count; x += std::ssize(block))
    {
        const std::ptrdiff_t length = std::min(count - x, std::ssize(block));
        block.fill(first);
        for (const WeighedPair& pair : weighed)
            AddPair(pair, x, length, block.data());
        std::transform(block.begin(), block.begin() + length, sums + x,
                       [](int sum) { return static_cast<std::uint8_t>(sum >> kSumShift); });
    }
}

}  // namespace Vyk
