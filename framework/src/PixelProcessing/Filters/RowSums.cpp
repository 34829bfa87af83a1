#include "PixelProcessing/Filters/RowSums.h"

#include "Foundation/System/Vectorized.h"
#include "PixelProcessing/Conversion/SampleConversion.h"
#include "PixelProcessing/Conversion/SampleRounding.h"

#include <algorithm>
#include <bit>

namespace Vyk
{

namespace
{

/// Eight floats, wherever they lie. Write the type out: auto forgets that they need not be aligned.
typedef float Floats __attribute__((vector_size(32), aligned(4), may_alias));
typedef std::int32_t Integers __attribute__((vector_size(32), may_alias));
constexpr int kBlock = 4 * 8;
static_assert(kBlock <= kRowSumsPadding);

/// Halves go away from zero.
[[gnu::always_inline]] inline void Round(Floats& numbers)
{
    constexpr auto half = std::bit_cast<std::int32_t>(0.5f);
    const Integers signedHalf = ((Integers)numbers & std::numeric_limits<std::int32_t>::min()) | half;
    numbers =
        __builtin_convertvector(__builtin_convertvector(numbers + (Floats)signedHalf, Integers), Floats);
}

/// The sums for a block of pixels.
struct BlockSums
{
    Floats a{}, b{}, c{}, d{};

    [[gnu::always_inline]] void Add(float weight, const float* from)
    {
        const Floats* samples = reinterpret_cast<const Floats*>(from);
        a += weight * samples[0];
        b += weight * samples[1];
        c += weight * samples[2];
        d += weight * samples[3];
    }
};

struct TwoBlocks
{
    BlockSums upper, lower;
};

[[gnu::always_inline]] inline BlockSums SumBlock(const std::vector<WeighedRow>& rows, std::ptrdiff_t x)
{
    BlockSums sums;
    for (const WeighedRow& row : rows)
        sums.Add(row.weight, row.samples + x);
    return sums;
}

[[gnu::always_inline]] inline TwoBlocks SumTwoBlocks(const std::vector<WeighedRow>& rows, std::size_t shift,
                                                     std::ptrdiff_t x)
{
    TwoBlocks sums;
    for (std::size_t i = 0; i < shift; ++i)
        sums.lower.Add(rows[i].weight, rows[i].samples + x);
    for (std::size_t i = shift; i < rows.size() - shift; ++i)
    {
        sums.lower.Add(rows[i].weight, rows[i].samples + x);
        sums.upper.Add(rows[i - shift].weight, rows[i].samples + x);
    }
    for (std::size_t i = rows.size() - shift; i < rows.size(); ++i)
        sums.upper.Add(rows[i - shift].weight, rows[i].samples + x);
    return sums;
}

[[gnu::always_inline]] inline void Store(const BlockSums& block, float* sums, std::ptrdiff_t x,
                                         std::ptrdiff_t end)
{
    float last[kBlock];
    const bool isWhole = x + kBlock <= end;
    Floats* to = reinterpret_cast<Floats*>(isWhole ? sums + x : last);
    to[0] = block.a;
    to[1] = block.b;
    to[2] = block.c;
    to[3] = block.d;
    if (!isWhole) std::copy_n(last, end - x, sums + x);
}

template <bool rounds>
VYK_VECTORIZED void SumFloats(const std::vector<WeighedRow>& rows, std::ptrdiff_t begin, std::ptrdiff_t end,
                              float* sums)
{
    for (std::ptrdiff_t x = begin; x < end; x += kBlock)
    {
        BlockSums block = SumBlock(rows, x);
        if constexpr (rounds)
        {
            Round(block.a);
            Round(block.b);
            Round(block.c);
            Round(block.d);
        }
        Store(block, sums, x, end);
    }
}

VYK_VECTORIZED void SumFloats(const std::vector<WeighedRow>& rows, std::size_t shift, std::ptrdiff_t begin,
                              std::ptrdiff_t end, float* upper, float* lower)
{
    for (std::ptrdiff_t x = begin; x < end; x += kBlock)
    {
        const TwoBlocks blocks = SumTwoBlocks(rows, shift, x);
        Store(blocks.upper, upper, x, end);
        Store(blocks.lower, lower, x, end);
    }
}

#if defined(__x86_64__)

// To round sums while they are in registers spares a pass over the row.

template <class T>
[[gnu::target("avx2"), gnu::always_inline]] inline void StoreSamples(const BlockSums& block, T* sums,
                                                                     std::ptrdiff_t x, std::ptrdiff_t end)
{
    T last[kBlock];
    const bool isWhole = x + kBlock <= end;
    StoreRounded({block.a, block.b, block.c, block.d}, isWhole ? sums + x : last);
    if (!isWhole) std::copy_n(last, end - x, sums + x);
}

template <class T>
[[gnu::target("avx2")]] void SumSamples(const std::vector<WeighedRow>& rows, std::ptrdiff_t begin,
                                        std::ptrdiff_t end, T* sums)
{
    for (std::ptrdiff_t x = begin; x < end; x += kBlock)
        StoreSamples(SumBlock(rows, x), sums, x, end);
}

template <class T>
[[gnu::target("avx2")]] void SumSamples(const std::vector<WeighedRow>& rows, std::size_t shift,
                                        std::ptrdiff_t begin, std::ptrdiff_t end, T* upper, T* lower)
{
    for (std::ptrdiff_t x = begin; x < end; x += kBlock)
    {
        const TwoBlocks blocks = SumTwoBlocks(rows, shift, x);
        StoreSamples(blocks.upper, upper, x, end);
        StoreSamples(blocks.lower, lower, x, end);
    }
}

#endif

}  // namespace

template <class Sample, class To>
void SumRows(const std::vector<WeighedRow>& rows, std::ptrdiff_t begin, std::ptrdiff_t end, To* sums)
{
    if constexpr (std::is_same_v<To, float>)
        SumFloats<!std::is_same_v<Sample, float>>(rows, begin, end, sums);
    else
    {
#if defined(__x86_64__)
        if (__builtin_cpu_supports("avx2")) return SumSamples(rows, begin, end, sums);
#endif
        std::vector<float> floats(end);
        SumFloats<false>(rows, begin, end, floats.data());
        RoundToSamples(floats.data() + begin, sums + begin, static_cast<int>(end - begin));
    }
}

template <class T>
void SumTwoRows(const std::vector<WeighedRow>& rows, std::size_t shift, std::ptrdiff_t begin,
                std::ptrdiff_t end, T* upper, T* lower)
{
    if constexpr (std::is_same_v<T, float>)
        SumFloats(rows, shift, begin, end, upper, lower);
    else
    {
#if defined(__x86_64__)
        if (__builtin_cpu_supports("avx2")) return SumSamples(rows, shift, begin, end, upper, lower);
#endif
        std::vector<float> upperFloats(end), lowerFloats(end);
        SumFloats(rows, shift, begin, end, upperFloats.data(), lowerFloats.data());
        RoundToSamples(upperFloats.data() + begin, upper + begin, static_cast<int>(end - begin));
        RoundToSamples(lowerFloats.data() + begin, lower + begin, static_cast<int>(end - begin));
    }
}

using Rows = const std::vector<WeighedRow>&;
using Column = std::ptrdiff_t;
template void SumRows<float>(Rows, Column, Column, float*);
template void SumRows<std::uint8_t>(Rows, Column, Column, float*);
template void SumRows<std::uint8_t>(Rows, Column, Column, std::uint8_t*);
template void SumRows<std::int16_t>(Rows, Column, Column, float*);
template void SumRows<std::int16_t>(Rows, Column, Column, std::int16_t*);
template void SumRows<std::uint16_t>(Rows, Column, Column, float*);
template void SumRows<std::uint16_t>(Rows, Column, Column, std::uint16_t*);
template void SumTwoRows(Rows, std::size_t, Column, Column, float*, float*);
template void SumTwoRows(Rows, std::size_t, Column, Column, std::uint8_t*, std::uint8_t*);
template void SumTwoRows(Rows, std::size_t, Column, Column, std::int16_t*, std::int16_t*);
template void SumTwoRows(Rows, std::size_t, Column, Column, std::uint16_t*, std::uint16_t*);

}  // namespace Vyk
