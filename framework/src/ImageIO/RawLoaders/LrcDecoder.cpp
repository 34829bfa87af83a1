/*
 * Decodes a compressed mosaic in two stages. First each row of the data is decoded into two of
 * three planes, where a sample is predicted from its left or upper neighbours and corrected by a
 * stored difference. Rows must be decoded from top to bottom, because the predictions read the
 * plane's row above. Then the planes are interleaved into the image, which stays untouched when
 * decoding is cancelled or throws.
 */
#include "ImageIO/RawLoaders/LrcDecoder.h"

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Threads/Cancellation.h>

#include "Foundation/Math/DivideUp.h"
#include "ImageIO/RawLoaders/RawBitReader.h"
#include "ImageIO/RawLoaders/RawRows.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <stdexcept>
#include <utility>
#include <vector>

#include <fmt/format.h>

namespace Vyk
{

namespace
{

constexpr std::size_t kBlockWidth = 8;
constexpr std::size_t kGroupWidth = 4;  ///< samples whose differences have the same number of bits
constexpr int kFlat = 7;                ///< the mode that repeats the sample on the left

struct Header
{
    std::uint32_t width = 0;
    std::uint32_t height = 0;
    int sampleBits = 0;
    int scaleInterval = 0;  ///< blocks from one change of the scale to the next; 0 for none
    int scaleStep = 0;
    int firstSample = 0;
    bool hasEmptyBlocks = false;
    bool hasOneBitModes = false;

    /// The places, in a cell of 2x2, of the first plane's even and odd rows and of the other two planes.
    std::array<int, 4> places{};
};

// Takes the reader by value, so the caller's stays where it is. Both variants of the header take
// 128 bits, which is why the first row begins at byte 16; fields without a use must still be read
// to keep the later ones in place.
Header ReadHeader(RawBitReader bits)
{
    constexpr std::uint32_t kFirstNewVersion = 22067;
    const auto read = [&](int count) {
        bits.Refill();
        return bits.Take(count);
    };
    Header header;
    const bool isNew = read(16) >= kFirstNewVersion;
    const std::uint32_t pattern = read(4);
    // The newer variant stores one bit less than it means: 13 stands for 14.
    header.sampleBits = static_cast<int>(read(4)) + isNew;
    // For the older variant, which has no flags: one-bit modes, no empty blocks and no scale. The
    // interval that it does store is thus set to 0 again below.
    std::uint32_t flags = 7;
    const auto readInterval = [&] {
        header.scaleInterval = static_cast<int>(read(4));
        read(4);
    };
    if (isNew) readInterval();
    header.width = read(16);
    header.height = read(16);
    if (!isNew) readInterval();
    read(16);
    if (isNew)
    {
        read(4);
        flags = read(4);
    }
    else
        read(8);
    read(16);
    header.scaleStep = static_cast<int>(read(8));
    read(2);
    header.firstSample = static_cast<int>(read(14));
    header.hasEmptyBlocks = (flags & 1) == 0;
    header.hasOneBitModes = (flags & 2) != 0;
    if (flags & 4) header.scaleInterval = 0;
    // With pattern 12, bits 2 and 3 are equal: the first plane's even rows go to the upper right
    // and its odd rows to the lower left, the second plane to the upper left and the third to the
    // lower right.
    if (!isNew)
        header.places = {0, 1, 2, 3};
    else if ((pattern >> 2 & 1) == (pattern >> 3 & 1))
        header.places = {1, 2, 0, 3};
    else
        header.places = {0, 3, 1, 2};
    return header;
}

/// Samples of one colour. Zeros stand in front of the first row.
class Plane
{
public:
    // Rows are padded to whole blocks: a width of 3001 gives a stride of 3008. The extra block in
    // front keeps predictions that reach two samples to the left of the first column inside the
    // buffer.
    Plane(std::size_t width, std::size_t height)
        : stride_(Vyk::DivideUp(width, kBlockWidth) * kBlockWidth),
          samples_((height + 1) * stride_ + kBlockWidth)
    {
    }

    std::size_t GetStride() const { return stride_; }
    std::uint16_t* GetRow(std::size_t y) { return samples_.data() + kBlockWidth + (y + 1) * stride_; }

private:
    std::size_t stride_;
    std::vector<std::uint16_t> samples_;
};

/// Decodes a row of the data: samples of two planes, in blocks that alternate.
class RowDecoder
{
public:
    // Made anew for each row, so bit counts, scale and mode do not carry over.
    RowDecoder(const Header& header, RawBitReader& bits, int firstBitCount) : header_(header), bits_(bits)
    {
        for (auto& counts : bitCounts_)
            counts.fill(firstBitCount);
    }

    void Decode(std::array<std::uint16_t*, 2> rows, std::size_t stride)
    {
        for (std::size_t x = 0; x < stride; x += kBlockWidth)
        {
            // This must cover what is taken until ReadDifference refills: up to 14 bits for the
            // scale, 4 for the mode, 1 for an empty block and 28 for the bit counts.
            bits_.Refill();
            // With an interval of 2, the scale can change at x = 0, 16, 32 and so on.
            if (header_.scaleInterval > 0 && x / kBlockWidth % header_.scaleInterval == 0) UpdateScale();
            // Otherwise a set bit keeps the mode of the block before, and a clear one is followed
            // by a new mode from 0 to 7.
            if (header_.hasOneBitModes)
                mode_ = bits_.Take(1) ? 3 : kFlat;
            else if (!bits_.Take(1))
                mode_ = static_cast<int>(bits_.Take(3));
            const bool isEmpty = header_.hasEmptyBlocks && bits_.Take(1);
            // An empty block decodes with bit counts of 0 but leaves the stored ones as they are
            // for the blocks after it.
            if (!isEmpty) ReadBitCounts();
            for (std::size_t plane = 0; plane < rows.size(); ++plane)
                DecodeBlock(rows[plane] + x, stride, x == 0, isEmpty ? BitCounts{} : bitCounts_[plane]);
        }
    }

private:
    using BitCounts = std::array<int, kBlockWidth / kGroupWidth>;

    void UpdateScale()
    {
        switch (bits_.Take(2))
        {
            case 1: scale_ -= header_.scaleStep; break;
            case 2: scale_ += header_.scaleStep; break;
            case 3: scale_ = static_cast<int>(bits_.Take(12)); break;
            default: break;
        }
    }

    /// They refer to those of the last block that has some.
    void ReadBitCounts()
    {
        // Two bits for each of four groups, highest first, the first plane's groups before the
        // second's. 01 10 00 11 means one more, one less, unchanged, and a count that follows in
        // full.
        const std::uint32_t changes = bits_.Take(8);
        int shift = 6;
        for (BitCounts& counts : bitCounts_)
            for (int& count : counts)
            {
                const std::uint32_t change = changes >> shift & 3;
                shift -= 2;
                if (change == 3)
                    count = static_cast<int>(bits_.Take(header_.sampleBits >= 16 ? 5 : 4));
                else
                    count += change == 1 ? 1 : change == 2 ? -1 : 0;
                // Checked before use, since the count becomes a shift width in ReadDifference.
                if (count < 0 || count > header_.sampleBits + 1)
                    throw std::runtime_error(fmt::format("Unexpected dynamic range value: {}.", count));
            }
    }

    int ReadDifference(int bitCount)
    {
        bits_.Refill();
        const auto value = static_cast<int>(bits_.Take(bitCount));
        // Extends the sign of a two's complement number. With 3 bits, 5 becomes 5 - 8 = -3, while
        // 3 stays 3; with 0 bits the result is 0.
        return value - (value << 1 & 1 << bitCount);
    }

    void DecodeBlock(std::uint16_t* block, std::size_t stride, bool isFirst, const BitCounts& bitCounts)
    {
        /// In half samples.
        static constexpr std::array<int, 7> kDistances{-4, -2, -1, 0, 1, 2, 4};
        std::array<int, kBlockWidth> expected;
        // The whole block repeats the one sample before it, not each sample its own neighbour.
        if (mode_ == kFlat)
            expected.fill(isFirst ? header_.firstSample : block[-1]);
        else
        {
            // Half samples are split into a whole step and a rest: -1 gives -1 and 1, the mean of
            // the samples at upper left and above; 4 gives 2 and 0, where the mean of a sample
            // with itself is that sample.
            const std::uint16_t* const above = block - stride + (kDistances[mode_] >> 1);
            const int next = kDistances[mode_] & 1;
            for (std::size_t i = 0; i < kBlockWidth; ++i)
                expected[i] = (above[i] + above[i + next] + 1) >> 1;
        }
        const int highest = (1 << std::min(header_.sampleBits, 16)) - 1;
        for (std::size_t i = 0; i < kBlockWidth; ++i)
        {
            // The scale widens the steps between differences: a scale of 2 turns a stored -3 into
            // 5 * -3 + 2 = -13. A scale of 0 leaves differences as they are. Clamping keeps the
            // sum within the sample's bits.
            const int difference = (2 * scale_ + 1) * ReadDifference(bitCounts[i / kGroupWidth]) + scale_;
            block[i] = static_cast<std::uint16_t>(std::clamp(expected[i] + difference, 0, highest));
        }
    }

    const Header& header_;
    RawBitReader& bits_;
    std::array<BitCounts, 2> bitCounts_;
    int scale_ = 0;
    int mode_ = kFlat;
};

/// Puts the samples of two rows of the first plane, and of one row of each other plane, into two rows.
void Interleave(const std::array<const std::uint16_t*, 4>& planes, const std::array<int, 4>& places,
                std::span<std::uint16_t> upper, std::span<std::uint16_t> lower)
{
    // Places 0 and 1 lie in the upper row, 2 and 3 in the lower one. The loop follows the image's
    // width, so the padding of the planes is left out.
    for (std::size_t i = 0; i < planes.size(); ++i)
    {
        std::uint16_t* const row = (places[i] < 2 ? upper : lower).data() + places[i] % 2;
        for (std::size_t x = 0; x < upper.size() / 2; ++x)
            row[2 * x] = planes[i][x];
    }
}

}  // namespace

bool DecodeLrcSamples(std::span<std::uint8_t> data, std::span<const std::uint32_t> rowOffsets,
                      VYKImage& image, const Testable* cancel)
{
    constexpr std::size_t kWordSize = 4;
    constexpr std::size_t kAlignment = 16;
    const std::size_t width = image.GetWidth();
    const std::size_t height = image.GetHeight();
    // Reverses each 32-bit word in place, header included, before any bits are read. A second call
    // on the same data would undo this. Up to three bytes at the end stay as they are.
    for (std::size_t i = 0; i + kWordSize <= data.size(); i += kWordSize)
        std::ranges::reverse(data.subspan(i, kWordSize));
    const Header header = ReadHeader(RawBitReader(data));
    // Even sizes are needed because the planes hold halves of the width and height, and two rows
    // are put together at a time.
    if (header.width != width || header.height != height || width % 2 != 0 || height % 2 != 0)
        throw std::runtime_error("Incorrect image size.");

    std::array<Plane, 3> planes{Plane(width / 2, height), Plane(width / 2, height / 2),
                                Plane(width / 2, height / 2)};
    const std::size_t stride = planes[0].GetStride();
    std::size_t position = kAlignment;
    for (std::size_t y = 0; y < height; ++y)
    {
        if (cancel && cancel->Test()) return false;
        // If there are offsets, there must be one for each row.
        if (!rowOffsets.empty()) position = rowOffsets[y];
        if (position + 2 * kWordSize >= data.size())
            throw std::runtime_error(fmt::format("Line {} is out of raw data buffer.", y));
        RawBitReader bits(data.subspan(position));
        // Even rows share their data with the second plane, odd rows with the third: row 5 fills
        // row 5 of the first plane and row 2 of the third.
        RowDecoder(header, bits, y < 2 ? 7 : 4)
            .Decode({planes[0].GetRow(y), planes[1 + y % 2].GetRow(y / 2)}, stride);
        if (bits.IsPastEnd()) throw std::runtime_error("Out of raw data buffer.");
        // Rounds the consumed bytes up, then moves on to the next multiple of 16: with 1000 bytes
        // and 7300 bits left, end is 88 and the next row begins at 96.
        const std::size_t end = data.size() - bits.GetRemainingBits() / 8;
        position = Vyk::DivideUp(end, kAlignment) * kAlignment;
    }
    for (int y = 0; std::cmp_less(y, height); y += 2)
        Interleave(
            {planes[0].GetRow(y), planes[0].GetRow(y + 1), planes[1].GetRow(y / 2), planes[2].GetRow(y / 2)},
            header.places, GetRawRow(image, y), GetRawRow(image, y + 1));
    return true;
}

}  // namespace Vyk
