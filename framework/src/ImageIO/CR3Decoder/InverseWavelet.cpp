/*
 * Rebuilds a plane of a tile from its wavelet subbands, one row at a time and on demand.
 * ReadTilePlane nests the sources: a SubbandReader for the lowest frequencies, and around it one
 * WaveletLevel after the other, each owning the source before it and the readers of three more
 * subbands. Asking the outermost source for a row pulls the rows it needs through all levels. Each
 * level joins low and high frequencies within the rows first and then between them, by the
 * reversible 5/3 wavelet. Rows come strictly in order, and each level keeps only a few.
 */
#include "ImageIO/CR3Decoder/InverseWavelet.h"

#include "Foundation/System/Vectorized.h"
#include "ImageIO/CR3Decoder/CodestreamStructure.h"
#include "ImageIO/CR3Decoder/EntropyDecoder.h"

#include <algorithm>
#include <array>
#include <optional>
#include <utility>
#include <vector>

namespace xlase
{

namespace
{

using Row = std::vector<std::int32_t>;

VYK_VECTORIZED void Multiply(const std::int32_t* values, const std::int32_t* factors, std::int32_t* products,
                             std::size_t count)
{
    for (std::size_t i = 0; i < count; ++i)
        products[i] = values[i] * factors[i];
}

VYK_VECTORIZED void Multiply(const std::int32_t* values, std::int32_t factor, std::int32_t* products,
                             std::size_t count)
{
    for (std::size_t i = 0; i < count; ++i)
        products[i] = values[i] * factor;
}

/// Samples with even numbers, between two coefficients of high frequency.
VYK_VECTORIZED void MakeEven(const std::int32_t* low, const std::int32_t* before, const std::int32_t* after,
                             std::int32_t* even, std::size_t count)
{
    // The shift rounds down, for negative sums too: a low 10 between 3 and 4 gives 10 - (9 >> 2) =
    // 8.
    for (std::size_t i = 0; i < count; ++i)
        even[i] = low[i] - ((before[i] + after[i] + 2) >> 2);
}

/// Samples with odd numbers, between two even ones.
VYK_VECTORIZED void MakeOdd(const std::int32_t* high, const std::int32_t* before, const std::int32_t* after,
                            std::int32_t* odd, std::size_t count)
{
    // Needs finished even samples, so MakeEven comes first. A high 1 between 8 and 11 gives 1 +
    // (19 >> 1) = 10.
    for (std::size_t i = 0; i < count; ++i)
        odd[i] = high[i] + ((before[i] + after[i]) >> 1);
}

/// Both in turn. The even samples go on after the last pair.
VYK_VECTORIZED void MakePairs(const std::int32_t* high, const std::int32_t* even, std::int32_t* row,
                              std::size_t count)
{
    // Reads even[count] as well, so there has to be one more even sample than pairs.
    for (std::size_t i = 0; i < count; ++i)
    {
        row[2 * i] = even[i];
        row[2 * i + 1] = high[i] + ((even[i] + even[i + 1]) >> 1);
    }
}

/// The coefficients of a subband, multiplied with their quantisation steps.
class SubbandReader : public RowSource
{
public:
    /// The map may be null.
    SubbandReader(const XlaseSubband& subband, const BandCoding& coding, bool hasOneStep,
                  const XlaseStepMap* stepMap)
        : subband_(subband),
          hasOneStep_(hasOneStep),
          stepMap_(stepMap),
          quantisation_(subband.quantisation),
          row_(subband.columns.size),
          steps_(stepMap ? row_.size() : 0)
    {
        // Without data there is no decoder, and ReadRow keeps returning the zeros that row_ starts
        // with.
        if (!subband.data.empty()) decoder_.emplace(subband.data, row_.size(), coding);
    }

    std::span<const std::int32_t> ReadRow() override
    {
        if (!decoder_) return row_;
        if (!hasOneStep_ && !stepMap_) return decoder_->DecodeLine();
        // The change comes before the line in the same data, so it has to be read first. Changes
        // add up from line to line; unsigned arithmetic wraps, so negative ones lower the
        // parameter.
        if (hasOneStep_ && subband_.changesQuantisation) quantisation_ += decoder_->ReadQuantisationChange();
        const std::int32_t* const line = decoder_->DecodeLine().data();
        if (hasOneStep_)
            Multiply(line, static_cast<std::int32_t>(GetQuantisationStep(quantisation_)), row_.data(),
                     row_.size());
        else
        {
            GetSubbandSteps(subband_, *stepMap_, line_++, steps_);
            Multiply(line, steps_.data(), row_.data(), row_.size());
        }
        return row_;
    }

private:
    // Neither this nor the map is copied: the tile has to outlive the reader.
    const XlaseSubband& subband_;
    bool hasOneStep_;
    const XlaseStepMap* stepMap_;
    std::uint32_t quantisation_;
    int line_ = 0;
    Row row_;
    Row steps_;
    std::optional<BandDecoder> decoder_;
};

/// Joins rows of low and of high frequencies. Where the image ends, they go on as in a mirror.
class RowJoiner
{
public:
    // Sample 2 * i lies between high_[i] and high_[i + 1], and each odd sample needs the even one
    // after it, hence the extra elements.
    RowJoiner(std::size_t width, bool hasBefore)
        : hasBefore_(hasBefore), high_(width / 2 + 2), even_(width / 2 + 1)
    {
    }

    void Join(std::span<const std::int32_t> low, std::span<const std::int32_t> high,
              std::span<std::int32_t> row)
    {
        const std::size_t count = row.size() / 2;
        const std::size_t evenCount = std::min(low.size(), even_.size());
        // The first coefficient is the one before the first sample.
        if (!hasBefore_) high_[0] = high.empty() ? 0 : high[0];
        // With a coefficient from the tile before, high already starts with the one for high_[0].
        // Otherwise it goes one further, and its first is there twice: for five samples, {3, 5}
        // becomes {3, 3, 5, 5}.
        CopyAndRepeat(high, high_.begin() + !hasBefore_, high_.end());
        MakeEven(low.data(), high_.data(), high_.data() + 1, even_.data(), evenCount);
        // For four samples and two low coefficients, the third even sample repeats the second:
        // sample 4 mirrors sample 2 around sample 3. There has to be at least one low coefficient.
        std::fill(even_.begin() + static_cast<std::ptrdiff_t>(evenCount), even_.end(), even_[evenCount - 1]);
        MakePairs(high_.data() + 1, even_.data(), row.data(), count);
        if (row.size() % 2 != 0) row.back() = even_[count];
    }

private:
    static void CopyAndRepeat(std::span<const std::int32_t> source, Row::iterator begin, Row::iterator end)
    {
        const auto count = std::min<std::ptrdiff_t>(std::ssize(source), end - begin);
        std::fill(std::copy_n(source.begin(), count, begin), end, source.empty() ? 0 : source[count - 1]);
    }

    bool hasBefore_;
    Row high_;
    Row even_;
};

/// Rebuilds the rows of a level from four subbands.
class WaveletLevel : public RowSource
{
public:
    /// The first source gives the low frequencies, the others those of the subbands from the first one on.
    WaveletLevel(std::array<std::unique_ptr<RowSource>, 4> sources, const XlaseSubband* subbands,
                 std::size_t width)
        : sources_(std::move(sources)),
          joiner_(width, subbands[0].columns.before > 0),
          lowRowsLeft_(subbands[0].rows.size),
          highRowsLeft_(subbands[1].rows.size),
          hasHighBefore_(subbands[1].rows.before > 0),
          low_(width),
          highBefore_(width),
          high_(width),
          even_(width),
          nextEven_(width),
          odd_(width)
    {
    }

    std::span<const std::int32_t> ReadRow() override
    {
        const int number = number_++;
        if (number == 0)
        {
            // The first even row needs a high row on each side. If none comes from the tile
            // before, the one after it serves as both.
            ReadHigh();
            if (hasHighBefore_)
                ReadHigh();
            else
                highBefore_ = high_;
            ReadNextEven();
        }
        if (number % 2 == 0)
        {
            // This row is ready: it was made above for the first call, or for the odd row before.
            std::swap(even_, nextEven_);
            return even_;
        }
        if (lowRowsLeft_ > 0)
        {
            // Afterwards highBefore_ belongs to this odd row and nextEven_ follows it. The high
            // row has to come first, since ReadNextEven uses it.
            ReadHigh();
            ReadNextEven();
        }
        else
        {
            // The last row of an even height: the missing even row mirrors the one before, and the
            // high row for this one is still in high_.
            nextEven_ = even_;
            highBefore_ = high_;
        }
        MakeOdd(highBefore_.data(), even_.data(), nextEven_.data(), odd_.data(), odd_.size());
        return odd_;
    }

private:
    void ReadHigh()
    {
        std::swap(highBefore_, high_);
        // When no rows are left, the last one is repeated. If there never were any, both rows stay
        // zero.
        if (highRowsLeft_ > 0)
            joiner_.Join(sources_[2]->ReadRow(), sources_[3]->ReadRow(), high_);
        else
            high_ = highBefore_;
        --highRowsLeft_;
    }

    void ReadNextEven()
    {
        joiner_.Join(sources_[0]->ReadRow(), sources_[1]->ReadRow(), low_);
        --lowRowsLeft_;
        MakeEven(low_.data(), highBefore_.data(), high_.data(), nextEven_.data(), nextEven_.size());
    }

    std::array<std::unique_ptr<RowSource>, 4> sources_;
    RowJoiner joiner_;
    int lowRowsLeft_;
    int highRowsLeft_;
    bool hasHighBefore_;
    int number_ = 0;  ///< of the next row

    // Rows of low and high frequencies in the vertical direction, and of samples.

    Row low_;
    Row highBefore_;
    Row high_;
    Row even_;
    Row nextEven_;
    Row odd_;
};

}  // namespace

std::unique_ptr<RowSource> ReadTilePlane(const XlaseImage& image, const XlaseTile& tile, std::size_t plane,
                                         std::size_t levelCount)
{
    const auto& [subbands, isPredictive, rounding] = tile.planes[plane];
    const bool hasOneStep = image.levelCount > 0 && image.version == 0x100;
    const auto readSubband = [&](std::size_t index, std::size_t level) -> std::unique_ptr<RowSource> {
        const bool isCodedAsPredicted = index == 0 && isPredictive;
        const BandCoding coding{isCodedAsPredicted, isCodedAsPredicted ? rounding : 0};
        // The subband without wavelets is read with level 0 and so shares the map of the coarsest
        // level.
        const XlaseStepMap* const map = tile.stepMaps.empty() ? nullptr : &tile.stepMaps[level];
        return std::make_unique<SubbandReader>(subbands[index], coding, hasOneStep, map);
    };
    auto source = readSubband(0, 0);
    // Stopping before the finest level gives a smaller version of the plane; with no levels, the
    // result is the first subband itself.
    for (std::size_t level = 0; level < levelCount; ++level)
    {
        const std::size_t first = 3 * level + 1;
        // A level is as wide as the low frequencies of the next, which are as many as the columns
        // of that level's second subband: subbands[5] for level 0, where first is 1. The finest
        // level has the width of the tile.
        const std::size_t width = first + 4 < subbands.size() ? subbands[first + 4].columns.size : tile.width;
        source = std::make_unique<WaveletLevel>(
            std::array{std::move(source), readSubband(first, level), readSubband(first + 1, level),
                       readSubband(first + 2, level)},
            &subbands[first], width);
    }
    return source;
}

}  // namespace xlase
