/*
 * Shrinks an image to 8 bit planes by averaging square blocks. The sizes give the side of a block,
 * the source is viewed as one of four sample types, and each target row is then made in two steps:
 * source rows are added up into column sums, and neighbouring column sums are joined into block
 * averages.
 */
#include "PixelProcessing/BoxDownsampling.h"

#include <Vyk/Core/PixelData.h>
#include <Vyk/PixelProcessing/PixelConversion.h>

#include "Foundation/SampleDispatch.h"
#include "Foundation/Vectorized.h"
#include "PixelProcessing/PixelRows.h"
#include "PixelProcessing/SampleConversion.h"

#include <algorithm>
#include <bit>
#include <type_traits>
#include <vector>

namespace Vyk
{

namespace
{

/// Holds the sum of a part of a column.
template <class T>
using ColumnSum = std::conditional_t<std::is_integral_v<T>, std::int32_t, double>;
// A block needs more room than a column: 256 x 256 samples of 65535 add up to about 4.29 billion,
// which 32 bits with a sign cannot hold.
template <class T>
using BlockSum = std::conditional_t<std::is_integral_v<T>, std::int64_t, double>;

// The count comes from the sums and not from the row, so samples beyond the last whole block are
// left out.
template <class T>
VYK_VECTORIZED void AddRow(const T* samples, ColumnSum<T>* sums, std::size_t count)
{
    for (std::size_t i = 0; i < count; ++i)
        sums[i] += samples[i];
}

/// The sums of one channel stand the step apart.
template <class T>
void AverageColumns(const ColumnSum<T>* sums, int step, int side, std::span<std::uint8_t> row)
{
    for (std::uint8_t& pixel : row)
    {
        // The pointer to the sums is not reset between pixels: each pixel goes on where the one
        // before it stopped.
        BlockSum<T> total = 0;
        for (int i = 0; i < side; ++i, sums += step)
            total += *sums;
        // For integers the division drops the fraction before the conversion to 8 bits: 10, 11, 11
        // and 11 give 43 / 4 = 10.
        pixel = ConvertSample<std::uint8_t>(static_cast<T>(total / (std::int64_t{side} * side)));
    }
}

template <class T>
void AverageBlocks(const PixelData& source, int side, PixelData& target)
{
    // Planar sources have one channel in each buffer, so sums lie side by side. Otherwise the
    // channels alternate within a row, and so do their sums.
    const int step = source.IsPlanar() ? 1 : source.NumChannels();
    std::vector<ColumnSum<T>> sums(std::size_t(target.Width()) * side * step);
    for (int plane = 0; plane < source.NumBuffers(); ++plane)
        for (int y = 0; y < target.Height(); ++y)
        {
            // The sums are reused for every target row and must start from zero.
            std::ranges::fill(sums, 0);
            for (int i = 0; i < side; ++i)
                AddRow<T>(RowOf<T>(source, plane, y * side + i).data(), sums.data(), sums.size());
            for (int channel = 0; channel < step; ++channel)
                AverageColumns<T>(&sums[channel], step, side,
                                  RowOf<std::uint8_t>(target, plane + channel, y));
        }
}

/// The side of the blocks; 0 when the sizes do not fit.
int GetBlockSide(const PixelData& source, const PixelData& target)
{
    // Must come first, as the sizes are divisors below.
    if (target.Width() == 0 || target.Height() == 0) return 0;
    const int side = source.Width() / target.Width();
    // A source of 9 x 8 and a target of 4 x 4 give a side of 2 and leave one column over; 12 x 12
    // gives 3 and is refused. The test for more than 1 also keeps zero and negative sides from the
    // cast.
    const bool fits = side > 1 && std::has_single_bit(static_cast<unsigned>(side)) &&
                      side == source.Height() / target.Height();
    return fits ? side : 0;
}

/// The type that is summed up.
SampleType GetSummedType(SampleType type)
{
    // Types without a summing loop of their own are mapped to one that has it.
    switch (type)
    {
        case kSampleType16x: return kSampleType16s;
        case kSampleType16f:
        case kSampleType32s: return kSampleType32f;
        default: return type;
    }
}

}  // namespace

bool BoxDownsampleTo8u(const PixelData& source, PixelData& target)
{
    const int side = GetBlockSide(source, target);
    // Each source channel is written to the target buffer of the same index, so the counts must
    // agree.
    if (side == 0 || target.SampleType() != kSampleType8u || target.NumBuffers() != source.NumChannels())
        return false;
    const auto summed = PixelDataViewAs(source, GetSummedType(source.SampleType()));
    return summed && SwitchOnExplicitType<kSampleType8u, kSampleType16s, kSampleType16u, kSampleType32f>(
                         summed->SampleType(), [&]<class T>() {
                             AverageBlocks<T>(*summed, side, target);
                             return true;
                         });
}

}  // namespace Vyk
