/*
 * Makes a smaller image whose samples are means of blocks of source samples. AverageSquares
 * describes square blocks as lists of columns and rows, and BlockMeans::Write goes through the
 * block rows: a MeanWriter adds the source rows into one sum per column, gathers these into one
 * sum per block and divides by the counts. The means take the source's type first, and a converter
 * then writes them as the target's type.
 */
#include "PixelProcessing/Resize/BlockMeans.h"

#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Conversion/PixelConversion.h>

#include "Foundation/Samples/SampleDispatch.h"
#include "Foundation/System/Vectorized.h"
#include "PixelProcessing/Conversion/SampleConversion.h"
#include "PixelProcessing/SampleNumber.h"

#include <algorithm>
#include <bit>

namespace Vyk
{

namespace
{

/// Holds the sum of a part of a column, and of two side by side.
template <class T>
using ColumnSum = std::conditional_t<sizeof(T) <= 2 && !kIsFraction<T>, std::int32_t, double>;
// Bounds the rows that are added before the sums move to double. Two columns of 16384 samples of
// 65535 make 2147450880, just below the int32 limit of 2147483647.
constexpr int kTallestPart = 1 << 14;

template <class T>
VYK_VECTORIZED void AddRow(const T* samples, ColumnSum<T>* sums, std::ptrdiff_t count)
{
    for (std::ptrdiff_t i = 0; i < count; ++i)
        sums[i] += ToNumber(samples[i]);
}

// The cast to int32 drops the fraction, so 3.75 gives 3 and -3.75 gives -3. Types with fractions
// keep theirs.
template <class T>
[[gnu::always_inline]] inline T ToSample(double number)
{
    if constexpr (std::is_same_v<T, VYKFloat16>)
        return EncodeFloat16(static_cast<float>(number));
    else if constexpr (std::is_same_v<T, float>)
        return static_cast<float>(number);
    else
        return T{static_cast<decltype(ToNumber(T{}))>(static_cast<std::int32_t>(number))};
}

/// Sums of whole numbers are exact, and so are their quotients once cut to whole numbers.
template <class T>
VYK_VECTORIZED void Divide(const double* sums, const double* counts, T* means, std::ptrdiff_t count)
{
    for (std::ptrdiff_t i = 0; i < count; ++i)
        means[i] = ToSample<T>(sums[i] / counts[i]);
}

// The two columns are added in the type Sum, before the result becomes a double, so Sum needs room
// for both.
template <class Sum>
VYK_VECTORIZED void AddPairs(const Sum* pairs, double* sums, std::ptrdiff_t count)
{
    for (std::ptrdiff_t i = 0; i < count; ++i)
        sums[i] += pairs[2 * i] + pairs[2 * i + 1];
}

// Column sums begin at left, while blocks count from the start of the row. Results are added to
// sums, as a tall block arrives in several parts.
template <class Sum>
void AddBlocks(const std::vector<SampleBlock>& blocks, const Sum* columns, int left, double* sums)
{
    for (const SampleBlock& block : blocks)
    {
        double sum = 0;
        for (int x = block.first; x < block.end; x += block.step)
            sum += columns[x - left];
        *sums++ += sum;
    }
}

/// Means of four without sums in memory. They are cut towards zero like all others.
template <class T>
VYK_VECTORIZED void AverageFours(const T* upper, const T* lower, T* __restrict means, std::ptrdiff_t count)
{
    // Small samples are promoted to int, where four of them fit: 4 * 65535 is 262140.
    for (std::ptrdiff_t i = 0; i < count; ++i)
        means[i] = static_cast<T>((upper[2 * i] + upper[2 * i + 1] + lower[2 * i] + lower[2 * i + 1]) / 4);
}

// Makes the means of one plane, one row of blocks at a time, and reuses its buffers between rows.
// It keeps references, so the blocks and the source must outlive it.
template <class T>
class MeanWriter
{
public:
    // Needs at least one block of columns, and none may begin left of the first one.
    MeanWriter(const BlockMeans& blocks, const SourcePlane& source)
        : blocks_(blocks),
          source_(source),
          left_(blocks.columns.front().first),
          sums_(blocks.columns.size()),
          counts_(blocks.columns.size())
    {
        int count = 0;
        for (const SampleBlock& columns : blocks.columns)
        {
            // Blocks of different channels interleave, so the rightmost sample is looked for among
            // all blocks.
            count = std::max(count, columns.Last() + 1 - left_);
            // The size of columnCounts_ is the index of this block, so the count may be appended
            // only after this test.
            arePairs_ = arePairs_ && columns.step == 1 && columns.Count() == 2 &&
                        columns.first == left_ + 2 * static_cast<int>(columnCounts_.size());
            columnCounts_.push_back(columns.Count());
        }
        columnSums_.resize(count);
    }

    void WriteRow(const SampleBlock& rows, std::vector<T>& means)
    {
        // Plain means of 2 by 2 small integers skip the sums. The second row lies rows.step below
        // the first, which need not be the next one.
        if constexpr (std::is_integral_v<T> && sizeof(T) <= 2)
            if (arePairs_ && rows.Count() == 2 && !blocks_.centerWeighted)
                return AverageFours(source_.GetPixel<T>(left_, rows.first),
                                    source_.GetPixel<T>(left_, rows.first + rows.step), means.data(),
                                    std::ssize(means));
        std::ranges::fill(sums_, 0);
        // y runs on through the inner loop, so with a step above 1 the next part starts on a row
        // of the block.
        for (int y = rows.first; y < rows.end;)
        {
            std::ranges::fill(columnSums_, 0);
            for (const int end = y + std::min(rows.end - y, kTallestPart); y < end; y += rows.step)
                AddRow<T>(source_.GetPixel<T>(left_, y), columnSums_.data(), std::ssize(columnSums_));
            if (arePairs_)
                AddPairs(columnSums_.data(), sums_.data(), std::ssize(sums_));
            else
                AddBlocks(blocks_.columns, columnSums_.data(), left_, sums_.data());
        }
        const double rowCount = rows.Count();
        for (std::size_t i = 0; i < counts_.size(); ++i)
            counts_[i] = columnCounts_[i] * rowCount;
        // Changes both sums and counts, so it belongs between the counting and the division.
        if (blocks_.centerWeighted) AddCenters(rows);
        Divide<T>(sums_.data(), counts_.data(), means.data(), std::ssize(means));
    }

private:
    // The center is already in the sum once. With 9 samples it's added 7 more times, so it weighs
    // 8 like the others together, and the count becomes 16. Two samples are balanced already, and
    // for a single one the new count would be 0.
    void AddCenters(const SampleBlock& rows)
    {
        for (std::size_t i = 0; i < sums_.size(); ++i)
            if (counts_[i] > 2)
            {
                // Uses the old count, so it must come before the count is replaced.
                sums_[i] +=
                    (counts_[i] - 2) * ToNumber(*source_.GetPixel<T>(blocks_.columns[i].center, rows.center));
                counts_[i] = 2 * counts_[i] - 2;
            }
    }

    const BlockMeans& blocks_;
    const SourcePlane& source_;
    int left_;
    bool arePairs_ = true;  ///< side by side, which the processor adds many at a time
    std::vector<ColumnSum<T>> columnSums_;
    std::vector<double> sums_;
    std::vector<double> counts_;
    std::vector<double> columnCounts_;
};

// The centers stay 0, so these blocks suit plain means only.
std::vector<SampleBlock> MakeEqualBlocks(int count, int side)
{
    std::vector<SampleBlock> blocks(count);
    for (int i = 0; i < count; ++i)
        blocks[i] = {i * side, (i + 1) * side};
    return blocks;
}

}  // namespace

void BlockMeans::Write(SampleType sourceType, const SourcePlane& source, SampleType targetType,
                       const TargetPlane& target) const
{
    const SampleConverter convert = GetSampleConverter(sourceType, targetType);
    SwitchOnType(sourceType, [&]<class T>() {
        MeanWriter<T> writer(*this, source);
        std::vector<T> means(columns.size());
        for (std::size_t y = 0; y < rows.size(); ++y)
        {
            // The same buffer serves all rows, as WriteRow replaces every mean in it.
            writer.WriteRow(rows[y], means);
            convert(reinterpret_cast<const std::byte*>(means.data()), target.GetPixel<std::byte>(0, y),
                    static_cast<int>(means.size()));
        }
        return true;
    });
}

// For pixels 2 and 3 of 3 channels, channel 1 gets first 7, end 12 and step 3, which are the
// samples 7 and 10.
std::vector<SampleBlock> MakeChannelBlocks(const std::vector<SampleBlock>& pixels, int channels)
{
    std::vector<SampleBlock> samples;
    for (const SampleBlock& block : pixels)
        for (int channel = 0; channel < channels; ++channel)
            samples.push_back({block.first * channels + channel, block.end * channels, block.step * channels,
                               block.center * channels + channel});
    return samples;
}

int GetBlockSide(const Size& source, const Size& target)
{
    if (target.Min() < 1) return 0;
    const int side = source.GetWidth() / target.GetWidth();
    // Whole division ignores leftover pixels: 9 by 9 to 4 by 4 gives 2. Sides of 1 or 3 give 0, as
    // do sides that differ between width and height.
    const bool fits = side > 1 && std::has_single_bit(static_cast<unsigned>(side)) &&
                      side == source.GetHeight() / target.GetHeight();
    return fits ? side : 0;
}

bool AverageSquares(const PixelData& source, PixelData& target)
{
    const int side = GetBlockSide(source.Size(), target.Size());
    if (side == 0 || source.NumChannels() != target.NumChannels()) return false;
    if (source.IsPlanar() != target.IsPlanar())
    {
        // Blocks are averaged within one layout only. The copy has the source's layout and the
        // target's type, so the inner call gets past this branch, and the conversion then only has
        // to rearrange the samples.
        PixelData reduced(target.SampleType(), source.SampleLayout(), target.Size(), "");
        return AverageSquares(source, reduced) && ConvertPixelData(reduced, target);
    }
    const BlockMeans means{MakeChannelBlocks(MakeEqualBlocks(target.Width(), side),
                                             source.IsPlanar() ? 1 : source.NumChannels()),
                           MakeEqualBlocks(target.Height(), side)};
    for (int plane = 0; plane < source.NumBuffers(); ++plane)
        means.Write(source.SampleType(), {source.Buffer(plane), source.RowStride()}, target.SampleType(),
                    {target.Buffer(plane), target.RowStride()});
    return true;
}

}  // namespace Vyk
