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
constexpr float kWeightScale = 1 << 17;  ///< of rows in pairs, whose weight is never above a half
constexpr int kPairShift = 6;            ///< makes the most of 16 bits
constexpr int kSumShift = 7;             ///< what is left of both scales in the upper half of a product

/// Half a level, and half of what each product loses.
std::uint16_t FirstSum(std::size_t pairs) { return static_cast<std::uint16_t>((1 << kSumShift) + pairs) / 2; }

VYK_VECTORIZED void AddPair(const std::uint8_t* a, const std::uint8_t* b, std::uint32_t weight,
                            std::uint16_t* __restrict sums, std::ptrdiff_t count)
{
    for (std::ptrdiff_t x = 0; x < count; ++x)
    {
        const auto pair = static_cast<std::uint16_t>((a[x] + b[x]) << kPairShift);
        sums[x] = static_cast<std::uint16_t>(sums[x] + (pair * weight >> 16));
    }
}

#if defined(__x86_64__)

constexpr std::ptrdiff_t kBlock = 32;

/// The same for at least a block of bytes. The compiler does not find the instruction that adds neighbours.
[[gnu::target("avx2")]] void SumBlocks(const std::uint8_t* const* rows,
                                       const std::vector<std::uint16_t>& weights, std::size_t size,
                                       std::ptrdiff_t count, std::uint8_t* to)
{
    const __m256i scale = _mm256_set1_epi8(1 << kPairShift);
    const __m256i first = _mm256_set1_epi16(static_cast<short>(FirstSum(weights.size())));
    for (std::ptrdiff_t done = 0; done < count; done += kBlock)
    {
        const std::ptrdiff_t x = std::min(done, count - kBlock);
        __m256i low = first, high = first;
        for (std::size_t i = 0; i < weights.size(); ++i)
        {
            const __m256i a = _mm256_loadu_si256(reinterpret_cast<const __m256i*>(rows[i] + x));
            const __m256i b = _mm256_loadu_si256(reinterpret_cast<const __m256i*>(rows[size - 1 - i] + x));
            const __m256i weight = _mm256_set1_epi16(static_cast<short>(weights[i]));
            const __m256i lowPairs = _mm256_maddubs_epi16(_mm256_unpacklo_epi8(a, b), scale);
            const __m256i highPairs = _mm256_maddubs_epi16(_mm256_unpackhi_epi8(a, b), scale);
            low = _mm256_add_epi16(low, _mm256_mulhi_epu16(lowPairs, weight));
            high = _mm256_add_epi16(high, _mm256_mulhi_epu16(highPairs, weight));
        }
        _mm256_storeu_si256(
            reinterpret_cast<__m256i*>(to + x),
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
        if (!(values[i] >= 0) || values[i] != values[size - 1 - i]) return std::nullopt;
        sum += values[i];
    }
    if (size % 2 == 0 || size > kLargestKernel || !(std::abs(sum - 1) < 1e-5f)) return std::nullopt;
    ByteKernel kernel;
    kernel.size_ = size;
    for (std::size_t i = 0; i <= center; ++i)
    {
        const float weight = i == center ? values[i] / 2 : values[i];
        kernel.weights_.push_back(
            static_cast<std::uint16_t>(std::min(std::lround(weight * kWeightScale), 65535L)));
    }
    return kernel;
}

void ByteKernel::Sum(const std::uint8_t* const* rows, std::ptrdiff_t count, std::uint8_t* to) const
{
#if defined(__x86_64__)
    if (count >= kBlock && __builtin_cpu_supports("avx2")) return SumBlocks(rows, weights_, size_, count, to);
#endif
    std::array<std::uint16_t, 1024> sums;
    for (std::ptrdiff_t x = 0; x < count; x += std::ssize(sums))
    {
        const std::ptrdiff_t length = std::min(count - x, std::ssize(sums));
        sums.fill(FirstSum(weights_.size()));
        for (std::size_t i = 0; i < weights_.size(); ++i)
            AddPair(rows[i] + x, rows[size_ - 1 - i] + x, weights_[i], sums.data(), length);
        std::transform(sums.begin(), sums.begin() + length, to + x,
                       [](int sum) { return static_cast<std::uint8_t>(sum >> kSumShift); });
    }
}

}  // namespace Vyk
