/*
 * Adds up weighted rows of floats in blocks of 64 pixels and stores the sums as floats or as
 * integer samples. SumRows picks the way: SumFloats for float results, SumSamples for integers on
 * processors with AVX2, and otherwise SumFloats followed by a separate rounding pass. Each way
 * places its blocks with PlaceBlock and fills them with SumBlock. The last block may compute
 * pixels a second time, so the sums must not overwrite the samples they come from.
 */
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
// As wide as Floats, so that the bits of one can be taken as the other.
typedef std::int32_t Integers __attribute__((vector_size(32), may_alias));
constexpr int kBlock = kRowSumsPadding;

/// Halves go away from zero.
[[gnu::always_inline]] inline void Round(Floats& numbers)
{
    constexpr auto half = std::bit_cast<std::int32_t>(0.5f);
    // Gives 0.5 the sign of each number. The conversion then cuts towards zero: 2.5 becomes 3,
    // -2.5 becomes -3 and 2.4 becomes 2. The numbers must fit into 32-bit integers.
    const Integers signedHalf = ((Integers)numbers & std::numeric_limits<std::int32_t>::min()) | half;
    numbers =
        __builtin_convertvector(__builtin_convertvector(numbers + (Floats)signedHalf, Integers), Floats);
}

/// The sums for a block of pixels, which fit into registers.
struct BlockSums
{
    // Eight vectors of eight floats, which start at 0. Without any rows the sums therefore stay 0.
    Floats parts[kBlock / 8]{};

    [[gnu::always_inline]] void Add(float weight, const float* from)
    {
        const Floats* samples = reinterpret_cast<const Floats*>(from);
        for (Floats& part : parts)
            part += weight * *samples++;
    }

    /// Also adds what lies eight samples further. Samples are volatile to be loaded only once: twice would
    /// take as long as to add the two one by one.
    [[gnu::always_inline]] void AddBoth(float weight, float nextWeight, const float* from)
    {
        const volatile Floats* next = reinterpret_cast<const volatile Floats*>(from);
        Floats samples = *next;
        // Each vector loaded serves twice, as the further one of this part and the nearer one of
        // the next. Nine loads thus do the work of sixteen.
        for (Floats& part : parts)
        {
            part += weight * samples;
            samples = *++next;
            part += nextWeight * samples;
        }
    }
};

[[gnu::always_inline]] inline BlockSums SumBlock(const std::vector<WeighedRow>& rows, std::ptrdiff_t x)
{
    BlockSums sums;
    auto row = rows.begin();
    // In a run of 16 rows that each start one sample before the last, row i + 8 starts eight
    // samples before row i, which is the distance AddBoth needs. The inner loop takes eight such
    // pairs and the outer step skips their partners. Of 20 rows in a run, 16 go in pairs and 4 one
    // by one.
    for (; rows.end() - row >= 16 && row[0].samples - row[15].samples == 15; row += 8)
        for (const auto end = row + 8; row != end; ++row)
            sums.AddBoth(row[8].weight, row->weight, row[8].samples + x);
    // Takes what is left of a run, and rows in any other order.
    for (; row != rows.end(); ++row)
        sums.Add(row->weight, row->samples + x);
    return sums;
}

/// Where the block after so many pixels begins. The last one overlaps the one before it, to be whole.
[[gnu::always_inline]] inline std::ptrdiff_t PlaceBlock(std::ptrdiff_t x, std::ptrdiff_t begin,
                                                        std::ptrdiff_t end)
{
    // From 0 to 100 the blocks begin at 0 and 36, so pixels 36 to 63 are written twice with the
    // same sums. From 0 to 40 the block begins at 0 and reads 24 samples past the end, which the
    // padding covers.
    return std::max(std::min(x, end - kBlock), begin);
}

[[gnu::always_inline]] inline void Store(const BlockSums& block, float* sums, std::ptrdiff_t x,
                                         std::ptrdiff_t end)
{
    // Takes the block when the whole range is shorter than one, so that nothing is written past
    // the end.
    float few[kBlock];
    const bool isWhole = x + kBlock <= end;
    Floats* to = reinterpret_cast<Floats*>(isWhole ? sums + x : few);
    for (const Floats& part : block.parts)
        *to++ = part;
    if (!isWhole) std::copy_n(few, end - x, sums + x);
}

template <bool rounds>
VYK_VECTORIZED void SumFloats(const std::vector<WeighedRow>& rows, std::ptrdiff_t begin, std::ptrdiff_t end,
                              float* sums)
{
    for (std::ptrdiff_t next = begin; next < end; next += kBlock)
    {
        const std::ptrdiff_t x = PlaceBlock(next, begin, end);
        BlockSums block = SumBlock(rows, x);
        // Rounds in place but does not limit to a sample type, hence the demand that such sums lie
        // in its range.
        if constexpr (rounds)
            for (Floats& part : block.parts)
                Round(part);
        Store(block, sums, x, end);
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
    T* to = isWhole ? sums + x : few;
    // Each call turns four vectors into 32 samples, so two calls store the block.
    for (int i = 0; i < kBlock / 8; i += 4, to += 32)
        StoreRounded({block.parts[i], block.parts[i + 1], block.parts[i + 2], block.parts[i + 3]}, to);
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

#endif

}  // namespace

template <class Sample, class To>
void SumRows(const std::vector<WeighedRow>& rows, std::ptrdiff_t begin, std::ptrdiff_t end, To* sums)
{
    // Float results are rounded if the samples are integers, which lets a later pass go on with
    // whole numbers.
    if constexpr (std::is_same_v<To, float>)
        SumFloats<!std::is_same_v<Sample, float>>(rows, begin, end, sums);
    else
    {
#if defined(__x86_64__)
        // Asked at run time, since only the functions marked for AVX2 may use its instructions.
        if (__builtin_cpu_supports("avx2")) return SumSamples(rows, begin, end, sums);
#endif
        // Starts at pixel 0 although only begin to end is filled, so that columns need no shift.
        std::vector<float> floats(end);
        SumFloats<false>(rows, begin, end, floats.data());
        RoundToSamples(floats.data() + begin, sums + begin, static_cast<int>(end - begin));
    }
}

using Rows = const std::vector<WeighedRow>&;
using Column = std::ptrdiff_t;
// The template is defined in this source file, so other sources can link only to the combinations
// listed here.
template void SumRows<float>(Rows, Column, Column, float*);
template void SumRows<std::uint8_t>(Rows, Column, Column, float*);
template void SumRows<std::uint8_t>(Rows, Column, Column, std::uint8_t*);
template void SumRows<std::int16_t>(Rows, Column, Column, float*);
template void SumRows<std::int16_t>(Rows, Column, Column, std::int16_t*);
template void SumRows<std::uint16_t>(Rows, Column, Column, float*);
template void SumRows<std::uint16_t>(Rows, Column, Column, std::uint16_t*);

}  // namespace Vyk
