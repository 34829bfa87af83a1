/*
 * Splits square images into sums and differences of 2 x 2 blocks, scale by scale, and puts them
 * together again. The output of the forward transform has the total at (0, 0). Around it, each
 * scale adds its horizontal differences at the upper right, the vertical ones at the lower left
 * and the diagonal ones at the lower right. Sums go to meanPatchs, from which the next scale reads
 * them. The backward transform starts with the total and doubles the scale with Merge, which
 * undoes Split.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Filters/HaarWavelets.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/System/Vectorized.h"
#include "PixelProcessing/Overlap.h"
#include "PixelProcessing/PixelRows.h"

#include <bit>
#include <vector>

namespace Vyk
{

namespace
{

bool CheckSquares(const PixelData& input, const PixelData& output)
{
    constexpr const char* name = "`anonymous-namespace'::BasicHaarChecks";
    if (input.SampleLayout() != output.SampleLayout())
        return FailFmt("{} input and output must have the same layout", name);
    if (input.Size() != output.Size()) return FailFmt("{} input and output must have the same size", name);
    // A power of two can be halved down to 1. A width of 1 passes as well, and both transforms
    // treat it separately.
    if (input.Width() < 1 || !std::has_single_bit(static_cast<unsigned>(input.Width())))
        return FailFmt("{} invalid input's width", name);
    if (input.Width() != input.Height()) return FailFmt("{} input data should be a square", name);
    if (input.SampleLayout() != kSampleLayoutY && input.SampleLayout() != kSampleLayoutRGB_Planar)
        return FailFmt("{} data must be in single plan or RGB planar", name);
    return true;
}

bool CheckWorkImage(const PixelData& output, const PixelData& work)
{
    constexpr const char* name = "`anonymous-namespace'::MeanPatchsHaarChecks";
    if (output.SampleLayout() != work.SampleLayout())
        return FailFmt("{} output and mean must have the same layout", name);
    // SplitScale needs this room: its sums reach up to row and column 4 * half, and the first half
    // is that of the width.
    if (work.Width() != 2 * output.Width() || work.Height() != 2 * output.Height())
        return FailFmt("{} mean's size must twice of output's one", name);
    if (output.SampleType() != work.SampleType())
        return FailFmt("{} output and mean must be the same type", name);
    return true;
}

/// Where the results for a row of blocks, each of 2 x 2 sums, go.
struct SplitRow
{
    std::int32_t* columnSums;  ///< of both rows
    std::int32_t* upperSums;   ///< of both columns
    std::int32_t* lowerSums;
    std::int32_t* blockSums;
    std::int32_t* horizontal;
    std::int32_t* vertical;
    std::int32_t* diagonal;
};

template <class T>
VYK_VECTORIZED void Split(const T* upper, const T* lower, const SplitRow& to, std::ptrdiff_t count)
{
    // __restrict promises that the seven targets overlap neither each other nor the source rows.
    // SplitScale has to choose regions that keep this promise.
    std::int32_t* __restrict columnSums = to.columnSums;
    std::int32_t* __restrict upperSums = to.upperSums;
    std::int32_t* __restrict lowerSums = to.lowerSums;
    std::int32_t* __restrict blockSums = to.blockSums;
    std::int32_t* __restrict horizontal = to.horizontal;
    std::int32_t* __restrict vertical = to.vertical;
    std::int32_t* __restrict diagonal = to.diagonal;
    for (std::ptrdiff_t i = 0; i < count; ++i)
    {
        // For 1 and 2 above 3 and 4, the block sum is 10, the horizontal difference 6 - 4 = 2, the
        // vertical one 7 - 3 = 4 and the diagonal one 5 - 5 = 0.
        const std::int32_t a = upper[2 * i], b = upper[2 * i + 1], c = lower[2 * i], d = lower[2 * i + 1];
        columnSums[2 * i] = a + c;
        columnSums[2 * i + 1] = b + d;
        upperSums[i] = a + b;
        lowerSums[i] = c + d;
        blockSums[i] = a + b + c + d;
        horizontal[i] = (b + d) - (a + c);
        vertical[i] = (c + d) - (a + b);
        diagonal[i] = (b + c) - (a + d);
    }
}

/// Halves the scale: reads sums from column first of the source and writes half as many rows and columns.
template <class T>
void SplitScale(const PixelData& source, int sourcePlane, int first, PixelData& output, int plane,
                PixelData& work, int half)
{
    // Plane 0 of the work image serves for every plane of the input, so at the end it has the sums
    // of the last one.
    const auto workRow = [&](int y) { return RowOf<std::int32_t>(work, 0, y).data(); };
    const auto outputRow = [&](int y) { return RowOf<std::int32_t>(output, plane, y).data(); };
    // With h for half, a scale that reads from the work image finds its source in the square from
    // (2h, 2h) to (4h, 4h). Block sums go to the square from (h, h) to (2h, 2h), sums of columns
    // to the right of that and sums of rows below it, so none of them lands on the source.
    for (int y = 0; y < half; ++y)
    {
        // The sum of all pixels is a result.
        std::int32_t* const blockSums = half > 1 ? workRow(half + y) + half : outputRow(0);
        const SplitRow to{workRow(half + y) + 2 * half,
                          workRow(2 * (half + y)) + half,
                          workRow(2 * (half + y) + 1) + half,
                          blockSums,
                          outputRow(y) + half,
                          outputRow(half + y),
                          outputRow(half + y) + half};
        Split(RowOf<T>(source, sourcePlane, first + 2 * y).data() + first,
              RowOf<T>(source, sourcePlane, first + 2 * y + 1).data() + first, to, half);
    }
}

/// One row of sums and the differences that split them.
struct MergeRow
{
    const std::int32_t* sums;
    const std::int32_t* horizontal;
    const std::int32_t* vertical;
    const std::int32_t* diagonal;
};

template <class T>
VYK_VECTORIZED void Merge(const MergeRow& from, T* __restrict upper, T* __restrict lower,
                          std::ptrdiff_t count)
{
    for (std::ptrdiff_t i = 0; i < count; ++i)
    {
        const std::int32_t sum = from.sums[i], h = from.horizontal[i], v = from.vertical[i],
                           d = from.diagonal[i];
        // The brackets hold four times a value of the block. A sum of 10 with h = 2, v = 4 and d =
        // 0 gives (10 - 0 - 2 - 4) / 4 = 1 here and 2, 3 and 4 below. If differences were changed
        // in between, a remainder is possible, and the division cuts it off towards 0.
        upper[2 * i] = static_cast<T>((sum - d - h - v) / 4);
        upper[2 * i + 1] = static_cast<T>((sum + h + d - v) / 4);
        lower[2 * i] = static_cast<T>((sum + v + d - h) / 4);
        lower[2 * i + 1] = static_cast<T>((sum + v + h - d) / 4);
    }
}

/// Doubles the scale: from size x size sums to getRow(0) and following rows.
template <class GetRow>
void MergeScale(const PixelData& input, int plane, const std::vector<std::int32_t>& sums, int size,
                const GetRow& getRow)
{
    const auto inputRow = [&](int y) { return RowOf<std::int32_t>(input, plane, y).data(); };
    for (int y = 0; y < size; ++y)
        Merge({&sums[static_cast<std::size_t>(y) * size], inputRow(y) + size, inputRow(size + y),
               inputRow(size + y) + size},
              getRow(2 * y), getRow(2 * y + 1), size);
}

}  // namespace

bool ForwardHaarWaveletTransform(const PixelData& input, PixelData& output, PixelData& meanPatchs)
{
    constexpr const char* name = "Vyk::ForwardHaarWaveletTransform";
    if (!CheckSquares(input, output)) return FailFmt("{} invalid input/output", name);
    if (!CheckWorkImage(output, meanPatchs)) return FailFmt("{} invalid meanPatchs matrix", name);
    if (input.SampleType() != kSampleType16s) return FailFmt("{} input must be in 16s", name);
    if (output.SampleType() != kSampleType32s) return FailFmt("{} output and mean must be 32s", name);
    // Rows of the input are still read after rows of the other two have been written.
    if (!AreApart(output, input) || !AreApart(meanPatchs, input) || !AreApart(meanPatchs, output))
        return FailFmt("{} the images overlap", name);

    for (int plane = 0; plane < input.NumBuffers(); ++plane)
    {
        int half = input.Width() / 2;
        // A single pixel has no block to split and is its own total.
        if (half == 0)
            RowOf<std::int32_t>(output, plane, 0)[0] = RowOf<std::int16_t>(input, plane, 0)[0];
        else
            SplitScale<std::int16_t>(input, plane, 0, output, plane, meanPatchs, half);
        // For a width of 8, half is 4 above, then 2 and 1 here. The scale before left its block
        // sums at row and column 2 * half, counted with the new half.
        for (half /= 2; half > 0; half /= 2)
            SplitScale<std::int32_t>(meanPatchs, 0, 2 * half, output, plane, meanPatchs, half);
    }
    return true;
}

bool BackwardHaarWaveletTransform(const PixelData& input, PixelData& output)
{
    constexpr const char* name = "Vyk::BackwardHaarWaveletTransform";
    if (!CheckSquares(input, output)) return FailFmt("{} invalid inputs", name);
    if (input.SampleType() != kSampleType32s) return FailFmt("{} input must be in 32s", name);
    if (output.SampleType() != kSampleType16s) return FailFmt("{} output must be in 16s", name);
    if (!AreApart(output, input)) return FailFmt("{} the images overlap", name);

    const int half = input.Width() / 2;
    for (int plane = 0; plane < input.NumBuffers(); ++plane)
    {
        // The total is the only sum that the input contains. The finer ones follow from it and the
        // differences.
        std::vector<std::int32_t> sums{RowOf<std::int32_t>(input, plane, 0)[0]}, finer;
        const auto outputRow = [&](int y) { return RowOf<std::int16_t>(output, plane, y).data(); };
        // The last scale is left to MergeScale below, which writes straight to the 16-bit output.
        // For a width of 8, sizes 1 and 2 go through the vectors and size 4 to the output. A width
        // of 2 skips this loop.
        for (int size = 1; size < half; size *= 2)
        {
            // Merging fills four values for each sum, so what the swapped vector had before does
            // not matter. Resizing must come first, as it may move the values to which getRow
            // points.
            finer.resize(4 * sums.size());
            // A row of the finer scale has 2 * size values.
            MergeScale(input, plane, sums, size, [&](int y) { return &finer[std::size_t{2} * y * size]; });
            sums.swap(finer);
        }
        if (half == 0)
            *outputRow(0) = static_cast<std::int16_t>(sums[0]);
        else
            MergeScale(input, plane, sums, half, outputRow);
    }
    return true;
}

}  // namespace Vyk
