/*
 * Decodes the two compressed forms of Sony's samples into rows of 16 bits. DecodeSonyBlocks makes
 * its curve once and then fills bands of rows independently, since each block carries all that its
 * 16 samples need. DecodeSonyColumns cannot be divided like that: one bit reader and one running
 * sample pass through the whole image, from the last column to the first.
 */
#include "ImageIO/RawLoaders/SonyDecoder.h"

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Threads/Cancellation.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Threads/RowBands.h"
#include "ImageIO/RawLoaders/RawBitReader.h"
#include "ImageIO/RawLoaders/RawRows.h"
#include "Platform/JpegDifferences.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <stdexcept>
#include <vector>

namespace Vyk
{

namespace
{

constexpr std::size_t kBlockSize = 16;
// The largest value of 11 bits, and so also the last index of the curve.
constexpr int kHighestStoredSample = 2047;

using Curve = std::array<std::uint16_t, kHighestStoredSample + 1>;

/// From each knot on, the curve is twice as steep.
Curve MakeCurve(std::span<const std::uint16_t, 4> knots)
{
    constexpr int kHighestSample = 16383;
    constexpr int kEnd = 4095;
    std::array<int, kEnd + 1> table{};
    int position = 0;
    // Knots lose two bits to become positions in the table, and the five stretches rise by 1, 2,
    // 4, 8 and 16. Knots of 8000, 10400, 12900 and 14100 lie at 2000, 2600, 3225 and 3525, where
    // the table holds 2000, 3200, 5700 and 8100. A knot below its predecessor adds no entries, but
    // the step still doubles.
    for (std::size_t i = 0; i <= knots.size(); ++i)
        for (const int end = i < knots.size() ? knots[i] >> 2 & kEnd : kEnd; position < end; ++position)
            table[position + 1] = table[position] + (1 << i);
    Curve curve;
    // Stored samples have 11 bits and the table has 12, so every second entry is taken. The end of
    // the table can exceed 14 bits, hence the limit.
    for (std::size_t i = 0; i < curve.size(); ++i)
        curve[i] = static_cast<std::uint16_t>(std::min(table[2 * i], kHighestSample));
    return curve;
}

/// The highest and the lowest sample with their places, and the others as differences to the lowest one.
std::array<std::uint16_t, kBlockSize> DecodeBlock(const std::uint8_t* block, const Curve& curve)
{
    // A block fills the 128 bits exactly: 11 + 11 + 4 + 4 for the head and 14 differences of 7
    // bits.
    __extension__ using Bits = unsigned __int128;
    constexpr int kDifferenceBits = 7;
    Bits bits;
    std::memcpy(&bits, block, sizeof(bits));
    const auto take = [&](int count) {
        const int value = static_cast<int>(bits & ((1U << count) - 1));
        bits >>= count;
        return value;
    };
    const int highest = take(11);
    const int lowest = take(11);
    const int highestPlace = take(4);
    const int lowestPlace = take(4);
    int shift = 0;
    // Finds the smallest shift with which 7 bits span the range. For 1500 and 200 the range is
    // 1300, which needs a shift of 4.
    while (shift < 4 && highest - lowest >= 128 << shift)
        ++shift;
    std::array<std::uint16_t, kBlockSize> samples;
    for (int i = 0; i < static_cast<int>(samples.size()); ++i)
    {
        int sample = lowest;
        if (i == highestPlace)
            sample = highest;
        else if (i != lowestPlace)
            sample = std::min((take(kDifferenceBits) << shift) + lowest, kHighestStoredSample);
        samples[i] = curve[sample];
    }
    return samples;
}

/// Blocks hold by turns the even and the odd columns of 32.
void DecodeRow(const std::uint8_t* data, const Curve& curve, std::span<std::uint16_t> row)
{
    for (std::size_t x = 0; x + kBlockSize <= row.size(); x += kBlockSize)
    {
        const auto samples = DecodeBlock(data + x, curve);
        // A block at 0 fills columns 0, 2 to 30, and the one at 16 fills 1, 3 to 31.
        std::size_t column = x % (2 * kBlockSize) == 0 ? x : x - kBlockSize + 1;
        for (std::size_t i = 0; i < samples.size() && column < row.size(); ++i, column += 2)
            row[column] = samples[i];
    }
}

/// The codes for the number of bits that a difference has.
JpegDifferenceTable MakeDifferenceTable()
{
    constexpr int kMostBits = 16;
    // An entry holds the code, its length and the bits of the difference, so {2, 3, 3} is 010 for
    // three bits. From four bits on, a code is a run of zeros closed by a one: five bits have
    // 0001.
    std::vector<DifferenceCode> codes{{3, 2, 1}, {2, 2, 2}, {3, 3, 0}, {2, 3, 3}};
    for (int bits = 4; bits <= kMostBits; ++bits)
        codes.push_back({1, bits - 1, bits});
    return JpegDifferenceTable(codes, JpegDifferenceTable::LargestDifference::HasBits);
}

}  // namespace

bool DecodeSonyBlocks(std::span<const std::uint8_t> data, std::span<const std::uint16_t, 4> knots,
                      VYKImage& image, const Testable* cancel)
{
    constexpr int kRowsPerBand = 128;
    const std::size_t width = image.GetWidth();
    // A sample takes one byte on average, and the blocks of a row must come in pairs. A width of
    // 6048 passes, 6000 leaves half a pair and fails.
    if (data.size() < width * image.GetHeight() || width % (2 * kBlockSize) != 0)
        return FailFmt(
            "ARW Format got incoherent information related to the image size w.r.t the actual file "
            "size");
    const Curve curve = MakeCurve(knots);
    return ProcessRowBands(image.GetHeight(), image.GetHeight() / kRowsPerBand, [&](int first, int end) {
        for (int y = first; y < end; ++y)
        {
            if (cancel && cancel->Test()) return false;
            DecodeRow(data.data() + y * width, curve, GetRawRow(image, y));
        }
        return true;
    });
}

bool DecodeSonyColumns(std::span<const std::uint8_t> data, VYKImage& image, const Testable* cancel)
{
    const JpegDifferenceTable table = MakeDifferenceTable();
    const std::ptrdiff_t stride = image.GetRowByteSize() / std::ptrdiff_t{sizeof(std::uint16_t)};
    RawBitReader bits(data);
    std::uint32_t sample = 0;
    for (int x = image.GetWidth() - 1; x >= 0; --x)
    {
        if (cancel && cancel->Test()) return false;
        std::uint16_t* const column = &GetRawRow(image, 0)[x];
        // Even rows come before odd ones, so four rows are filled as 0, 2, 1, 3. The sum carries
        // on into the next column, and its unsigned wrap makes negative differences work.
        for (const int firstRow : {0, 1})
            for (int y = firstRow; y < image.GetHeight(); y += 2)
                column[y * stride] = static_cast<std::uint16_t>(sample += table.Read(bits));
        // Tested once per column, so a column may be filled with useless samples before the
        // exception.
        if (bits.IsPastEnd()) throw std::runtime_error("Bit buffer is depleted.");
    }
    return true;
}

}  // namespace Vyk
