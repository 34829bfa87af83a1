#include "PixelProcessing/Filters/RowSums.h"

#include "Foundation/System/Vectorized.h"
#include "PixelProcessing/Conversion/SampleConversion.h"
#include "PixelProcessing/Conversion/SampleRounding.h"

#include <algorithm>
#include <array>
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

    [[gnu::always_inline]] void AddPair(float weight, const float* fromA, const float* fromB)
    {
        const Floats* first = reinterpret_cast<const Floats*>(fromA);
        const Floats* second = reinterpret_cast<const Floats*>(fromB);
        a += weight * (first[0] + second[0]);
        b += weight * (first[1] + second[1]);
        c += weight * (first[2] + second[2]);
        d += weight * (first[3] + second[3]);
    }
};

struct TwoBlocks
{
    BlockSums upper, lower;
};

/// The rows for two sums, as SumTwoRows takes them.
struct ShiftedRows
{
    const std::vector<WeighedRow>& rows;
    std::size_t shift;
};

[[gnu::always_inline]] inline BlockSums SumBlock(const std::vector<WeighedRow>& rows, std::ptrdiff_t x)
{
    BlockSums sums;
    for (const WeighedRow& row : rows)
        sums.Add(row.weight, row.samples + x);
    return sums;
}

[[gnu::always_inline]] inline TwoBlocks SumTwoBlocks(const ShiftedRows& shifted, std::ptrdiff_t x)
{
    const auto& [rows, shift] = shifted;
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

/// So few that the compiler can unroll the loop over them.
template <int count>
struct FewSymmetricRows
{
    explicit FewSymmetricRows(const SymmetricRows& rows)
    {
        std::copy_n(rows.weights.begin(), count, weights.begin());
        std::copy_n(rows.middle - count + 1, 2 * count, all.begin());
    }

    const float* GetRow(std::ptrdiff_t i) const { return all[count - 1 + i]; }

    std::array<float, count> weights;
    std::array<const float*, 2 * count> all;
};

template <class Rows>
[[gnu::always_inline]] inline BlockSums SumBlock(const Rows& rows, std::ptrdiff_t x)
{
    const Floats* const middle = reinterpret_cast<const Floats*>(rows.GetRow(0) + x);
    const float weight = rows.weights[0];
    BlockSums sums{weight * middle[0], weight * middle[1], weight * middle[2], weight * middle[3]};
    for (std::ptrdiff_t i = 1; i < std::ssize(rows.weights); ++i)
        sums.AddPair(rows.weights[i], rows.GetRow(-i) + x, rows.GetRow(i) + x);
    return sums;
}

/// Half a block. Each row above serves the upper sums, then the lower ones, and those below the other way
/// round.
template <class Rows>
[[gnu::always_inline]] inline void SumTwoHalves(const Rows& rows, std::ptrdiff_t x, Floats* upper,
                                                Floats* lower)
{
    const auto load = [&](std::ptrdiff_t row, int i, Floats& samples) {
        samples = reinterpret_cast<const Floats*>(rows.GetRow(row) + x)[i];
    };
    Floats above[2], below[2];
    for (int i = 0; i < 2; ++i)
    {
        load(0, i, above[i]);
        load(1, i, below[i]);
        upper[i] = rows.weights[0] * above[i];
        lower[i] = rows.weights[0] * below[i];
    }
    for (std::ptrdiff_t row = 1; row < std::ssize(rows.weights); ++row)
        for (int i = 0; i < 2; ++i)
        {
            Floats nextAbove, nextBelow;
            load(-row, i, nextAbove);
            load(row + 1, i, nextBelow);
            upper[i] += rows.weights[row] * (nextAbove + below[i]);
            lower[i] += rows.weights[row] * (above[i] + nextBelow);
            above[i] = nextAbove;
            below[i] = nextBelow;
        }
}

template <class Rows>
[[gnu::always_inline]] inline TwoBlocks SumTwoBlocks(const Rows& rows, std::ptrdiff_t x)
{
    Floats upper[4], lower[4];
    SumTwoHalves(rows, x, upper, lower);
    SumTwoHalves(rows, x + kBlock / 2, upper + 2, lower + 2);
    return {{upper[0], upper[1], upper[2], upper[3]}, {lower[0], lower[1], lower[2], lower[3]}};
}

template <class Sum>
void WithFewRows(const SymmetricRows& rows, const Sum& sum)
{
    switch (rows.weights.size())
    {
        case 2: return sum(FewSymmetricRows<2>(rows));
        case 3: return sum(FewSymmetricRows<3>(rows));
        case 4: return sum(FewSymmetricRows<4>(rows));
        default: return sum(rows);
    }
}

/// Where the block after so many pixels begins. The last one overlaps the one before it, to be whole.
[[gnu::always_inline]] inline std::ptrdiff_t PlaceBlock(std::ptrdiff_t x, std::ptrdiff_t begin,
                                                        std::ptrdiff_t end)
{
    return std::max(std::min(x, end - kBlock), begin);
}

[[gnu::always_inline]] inline void Store(const BlockSums& block, float* sums, std::ptrdiff_t x,
                                         std::ptrdiff_t end)
{
    float few[kBlock];
    const bool isWhole = x + kBlock <= end;
    Floats* to = reinterpret_cast<Floats*>(isWhole ? sums + x : few);
    to[0] = block.a;
    to[1] = block.b;
    to[2] = block.c;
    to[3] = block.d;
    if (!isWhole) std::copy_n(few, end - x, sums + x);
}

template <bool rounds, class Rows>
VYK_VECTORIZED void SumFloats(const Rows& rows, std::ptrdiff_t begin, std::ptrdiff_t end, float* sums)
{
    for (std::ptrdiff_t next = begin; next < end; next += kBlock)
    {
        const std::ptrdiff_t x = PlaceBlock(next, begin, end);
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

template <class Rows>
VYK_VECTORIZED void SumFloats(const Rows& rows, std::ptrdiff_t begin, std::ptrdiff_t end, float* upper,
                              float* lower)
{
    for (std::ptrdiff_t next = begin; next < end; next += kBlock)
    {
        const std::ptrdiff_t x = PlaceBlock(next, begin, end);
        const TwoBlocks blocks = SumTwoBlocks(rows, x);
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
    T few[kBlock];
    const bool isWhole = x + kBlock <= end;
    StoreRounded({block.a, block.b, block.c, block.d}, isWhole ? sums + x : few);
    if (!isWhole) std::copy_n(few, end - x, sums + x);
}

template <class T>
[[gnu::target("avx2")]] void SumSamples(const std::vector<WeighedRow>& rows, std::ptrdiff_t begin,
                                        std::ptrdiff_t end, T* sums)
{
    for (std::ptrdiff_t next = begin; next < end; next += kBlock)
    {
        const std::ptrdiff_t x = PlaceBlock(next, begin, end);
        StoreSamples(SumBlock(rows, x), sums, x, end);
    }
}

template <class Rows, class T>
[[gnu::target("avx2")]] void SumSamples(const Rows& rows, std::ptrdiff_t begin, std::ptrdiff_t end, T* upper,
                                        T* lower)
{
    for (std::ptrdiff_t next = begin; next < end; next += kBlock)
    {
        const std::ptrdiff_t x = PlaceBlock(next, begin, end);
        const TwoBlocks blocks = SumTwoBlocks(rows, x);
        StoreSamples(blocks.upper, upper, x, end);
        StoreSamples(blocks.lower, lower, x, end);
    }
}

#endif

template <class Rows, class T>
void SumTwo(const Rows& rows, std::ptrdiff_t begin, std::ptrdiff_t end, T* upper, T* lower)
{
    if constexpr (std::is_same_v<T, float>)
        SumFloats(rows, begin, end, upper, lower);
    else
    {
#if defined(__x86_64__)
        if (__builtin_cpu_supports("avx2")) return SumSamples(rows, begin, end, upper, lower);
#endif
        std::vector<float> upperFloats(end), lowerFloats(end);
        SumFloats(rows, begin, end, upperFloats.data(), lowerFloats.data());
        RoundToSamples(upperFloats.data() + begin, upper + begin, static_cast<int>(end - begin));
        RoundToSamples(lowerFloats.data() + begin, lower + begin, static_cast<int>(end - begin));
    }
}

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
    SumTwo(ShiftedRows{rows, shift}, begin, end, upper, lower);
}

void SumRows(const SymmetricRows& rows, std::ptrdiff_t length, float* sums)
{
    WithFewRows(rows, [&](const auto& few) {
        SumFloats<false>(few, 0, (length + kBlock - 1) / kBlock * kBlock, sums);
    });
}

void SumTwoRows(const SymmetricRows& rows, std::ptrdiff_t length, std::int16_t* upper, std::int16_t* lower)
{
    WithFewRows(rows, [&](const auto& few) { SumTwo(few, 0, length, upper, lower); });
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
