/*
 * Unpacks the samples of a CRW image, which are stored as Huffman codes in blocks of 64
 * differences. DecodeCrwSamples checks the size of the file, has one StripReader fill a buffer of
 * up to eight rows at a time, copies these to the image and appends two low bits where they are
 * stored. StripReader gets its values from two ValueReaders, one for the first place of a block
 * and one for the rest. It carries its bit position and a running first difference along, so the
 * strips must be read once each, from the top down.
 */
#include "ImageIO/RawLoaders/CrwDecoder.h"

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Threads/Cancellation.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "ImageIO/RawLoaders/RawRows.h"
#include "Platform/JpegDifferences.h"

#include <algorithm>
#include <array>
#include <vector>

namespace Vyk
{

namespace
{

constexpr std::size_t kLowBitsPosition = 26;
// The codes start here when there are no low bits, and otherwise behind as many more bytes as the
// low bits take.
constexpr std::size_t kCodesPosition = 540;
constexpr std::size_t kBlockSize = 64;
// Eight rows fill whole blocks when the width is divisible by 8, as 8 * 8 = 64.
constexpr int kRowsInStrip = 8;

template <std::size_t N>
struct CodeTable
{
    // Entry i counts the codes of i + 1 bits, as in a JPEG Huffman table.
    std::array<std::uint8_t, 16> codeCounts;

    /// How many differences are 0 before the next one, and in the lower half how many bits that one has.
    std::array<std::uint8_t, N> values;
};

// Apart from 255 these values are below 16, so the first value of a block skips no places.
constexpr CodeTable<13> kFirstTables[] = {
    {{0, 1, 4, 2, 3, 1, 2, 0, 0, 0, 0, 0, 0, 0, 0, 0}, {4, 3, 5, 6, 2, 7, 1, 8, 9, 0, 10, 11, 255}},
    {{0, 2, 2, 3, 1, 1, 1, 1, 2, 0, 0, 0, 0, 0, 0, 0}, {3, 2, 4, 1, 5, 0, 6, 7, 9, 8, 10, 11, 255}},
    {{0, 0, 6, 3, 1, 1, 2, 0, 0, 0, 0, 0, 0, 0, 0, 0}, {6, 5, 7, 4, 8, 3, 9, 2, 0, 10, 1, 11, 255}},
};

// Needs as many tables as kFirstTables, since one index picks from both.
constexpr CodeTable<164> kOtherTables[] = {
    {{0, 2, 2, 2, 1, 4, 2, 1, 2, 5, 1, 1, 0, 0, 0, 139},
     {3,   4,   2,   5,   1,   6,   7,   8,   18,  19,  17,  20,  9,   21,  34,  0,   33,  22,  10,  240, 35,
      23,  36,  49,  50,  24,  25,  51,  37,  65,  52,  66,  53,  81,  54,  55,  56,  41,  121, 38,  26,  57,
      86,  87,  40,  39,  82,  85,  88,  67,  118, 89,  119, 84,  97,  249, 113, 120, 117, 150, 151, 73,  183,
      83,  215, 116, 182, 152, 71,  72,  149, 105, 153, 145, 250, 184, 104, 181, 185, 214, 247, 216, 103, 70,
      69,  148, 137, 248, 129, 213, 246, 180, 136, 177, 42,  68,  114, 217, 135, 102, 212, 245, 58,  167, 115,
      169, 168, 134, 98,  199, 101, 200, 201, 161, 244, 209, 233, 90,  146, 133, 166, 231, 147, 232, 193, 198,
      122, 100, 225, 74,  106, 230, 179, 241, 211, 165, 138, 178, 154, 186, 132, 164, 99,  229, 197, 243, 210,
      196, 130, 170, 218, 228, 242, 202, 131, 163, 162, 195, 234, 194, 226, 227, 255, 255}},
    {{0, 2, 2, 1, 4, 1, 4, 1, 3, 3, 1, 0, 0, 0, 0, 140},
     {2,   3,   1,   4,   5,   18,  17,  6,   19,  7,   8,   20,  34,  9,   33,  0,   35,  21,  49,  50,  10,
      22,  240, 36,  51,  65,  66,  25,  23,  37,  24,  81,  52,  67,  82,  41,  53,  97,  57,  113, 98,  54,
      83,  38,  56,  26,  55,  129, 39,  145, 121, 85,  69,  40,  114, 89,  161, 177, 68,  105, 84,  88,  209,
      250, 87,  225, 241, 185, 73,  71,  99,  106, 249, 86,  70,  168, 42,  74,  120, 153, 58,  117, 116, 134,
      101, 193, 118, 182, 150, 214, 137, 133, 201, 245, 149, 180, 199, 247, 138, 151, 184, 115, 183, 216, 217,
      135, 167, 122, 72,  130, 132, 234, 244, 166, 197, 90,  148, 164, 198, 146, 195, 104, 181, 200, 228, 229,
      230, 233, 162, 163, 227, 194, 102, 103, 147, 170, 212, 213, 231, 248, 136, 154, 215, 119, 196, 100, 226,
      152, 165, 202, 218, 232, 243, 246, 169, 178, 179, 242, 210, 131, 186, 211, 255, 255}},
    {{0, 0, 6, 2, 1, 3, 3, 2, 5, 1, 2, 2, 8, 10, 0, 117},
     {4,   5,   3,   6,   2,   7,   1,   8,   9,   18,  19,  20,  17,  21,  10,  22,  23,  240, 0,   34,  33,
      24,  35,  25,  36,  50,  49,  37,  51,  56,  55,  52,  53,  54,  57,  121, 87,  88,  89,  40,  86,  120,
      39,  65,  41,  119, 38,  66,  118, 153, 26,  85,  152, 151, 249, 72,  84,  150, 137, 71,  183, 73,  250,
      117, 104, 182, 103, 105, 185, 184, 216, 82,  215, 136, 181, 116, 81,  70,  217, 248, 58,  214, 135, 69,
      122, 149, 213, 246, 134, 180, 169, 148, 83,  42,  168, 67,  245, 247, 212, 102, 167, 90,  68,  138, 201,
      232, 200, 231, 154, 106, 115, 74,  97,  199, 244, 198, 101, 233, 114, 230, 113, 145, 147, 166, 218, 146,
      133, 98,  243, 197, 178, 164, 132, 186, 100, 165, 179, 210, 129, 229, 211, 170, 196, 202, 242, 177, 228,
      209, 131, 99,  234, 195, 226, 130, 241, 163, 194, 161, 193, 227, 162, 225, 255, 255}},
};

// Finds codes of up to 11 bits with a single lookup and searches a sorted list for the longer
// ones.
class ValueReader
{
public:
    template <std::size_t N>
    explicit ValueReader(const CodeTable<N>& table)
    {
        // The bitCount of a code carries a whole table value here, including the number of zeros
        // in its upper half.
        for (const DifferenceCode& code : MakeDifferenceCodes(table.codeCounts, table.values))
        {
            // A short code fills every entry that begins with it: 101 has 3 bits, leaves 8 free
            // and takes the 256 entries from 1280. Entries that only longer codes begin with keep
            // the length 0.
            const int freeBits = kIndexBits - code.length;
            if (freeBits < 0)
                longCodes_.push_back(code);
            else
                std::fill_n(
                    &entries_[code.code << freeBits], 1 << freeBits,
                    Entry{static_cast<std::uint8_t>(code.bitCount), static_cast<std::uint8_t>(code.length)});
        }
    }

    int Read(JpegBitReader& bits) const
    {
        // ReadBlock takes the bits of the difference without another refill, so this one has to
        // last for up to 16 bits of code and 15 of difference.
        bits.Refill();
        const Entry entry = entries_[bits.Peek(kIndexBits)];
        // For a long code the length is 0, so nothing is skipped and ReadLongCode sees the code
        // from its first bit.
        bits.Skip(entry.length);
        return entry.length > 0 ? entry.value : ReadLongCode(bits);
    }

private:
    static constexpr int kIndexBits = 11;

    struct Entry
    {
        std::uint8_t value;
        std::uint8_t length;
    };

    /// 0 for bits that are no code.
    int ReadLongCode(JpegBitReader& bits) const
    {
        const std::uint32_t nextBits = bits.Peek(16);
        const auto start = [](const DifferenceCode& code) { return code.code << (16 - code.length); };
        // Finds the last code that doesn't start behind the next bits, which needs longCodes_ in
        // ascending order. A code FF4 of 12 bits starts at FF40 and covers the bits up to FF4F;
        // the check below rejects those that fall in a gap.
        const auto next = std::ranges::upper_bound(longCodes_, nextBits, {}, start);
        if (next == longCodes_.begin() || nextBits >> (16 - next[-1].length) != next[-1].code) return 0;
        bits.Skip(next[-1].length);
        return next[-1].bitCount;
    }

    std::array<Entry, 1 << kIndexBits> entries_{};
    std::vector<DifferenceCode> longCodes_;
};

/// Decodes the upper bits of the samples.
class StripReader
{
public:
    // The index must be below the number of tables, which DecodeCrwSamples ensures.
    StripReader(std::span<const std::uint8_t> data, std::size_t codeTable)
        : bits_(data), firstValue_(kFirstTables[codeTable]), otherValues_(kOtherTables[codeTable])
    {
    }

    /// The strip holds some whole rows.
    void Read(std::span<std::uint16_t> strip, std::size_t width)
    {
        // Both sums of a row start in the middle of the 10 bits, whatever the row above held.
        constexpr std::array<int, 2> kStart{512, 512};
        std::size_t column = 0;
        std::array<int, 2> sums{};
        for (; strip.size() >= kBlockSize; strip = strip.subspan(kBlockSize))
        {
            const std::array<int, kBlockSize> differences = ReadBlock();
            for (std::size_t i = 0; i < kBlockSize; ++i)
            {
                // Rows may end inside a block: with a width of 96, the second block holds 32
                // samples of the first row and 32 of the next.
                if (column == 0) sums = kStart;
                if (++column == width) column = 0;
                // Even and odd places have a sum each, which keeps the two colours of a row apart
                // when the width is even.
                strip[i] = static_cast<std::uint16_t>(sums[i % 2] += differences[i]);
                // Collecting the bits allows a single check at the end: a sum of 1024 sets bit 10,
                // and -1 is stored as 0xFFFF.
                usedBits_ |= strip[i];
            }
        }
    }

    /// Whether samples are missing, or lie outside of their range.
    bool IsDamaged() const
    {
        constexpr int kSampleBits = 10;
        return bits_.IsPastEnd() || usedBits_ >> kSampleBits != 0;
    }

private:
    std::array<int, kBlockSize> ReadBlock()
    {
        constexpr int kNothing = 0xFF;
        std::array<int, kBlockSize> differences{};
        for (std::size_t i = 0; i < kBlockSize; ++i)
        {
            const int value = (i == 0 ? firstValue_ : otherValues_).Read(bits_);
            // Behind the first place 0 ends the block, and the remaining differences stay 0. In
            // the first place it only means a difference of 0.
            if (value == 0 && i > 0) break;
            if (value == kNothing) continue;
            // The value 52 is 0x34: read at place 5, it leaves places 5 to 7 at 0 and announces 4
            // bits for place 8.
            i += value >> 4;
            const int bitCount = value & 15;
            // The value 240 moves on by 15 and has no bits; with the step of the loop that makes
            // 16 zeros.
            if (bitCount == 0) continue;
            const int difference = JpegDifferenceTable::ToDifference(bits_.Peek(bitCount), bitCount);
            bits_.Skip(bitCount);
            // Damaged data can lead up to 15 places behind the block. Its bits are taken, but not
            // stored.
            if (i < kBlockSize) differences[i] = difference;
        }
        // With first differences of 5 and then -2, the blocks begin with 5 and 3. The total is not
        // reset at a new row or strip.
        first_ += differences[0];
        differences[0] = first_;
        return differences;
    }

    JpegBitReader bits_;
    ValueReader firstValue_;
    ValueReader otherValues_;
    std::uint32_t usedBits_ = 0;
    int first_ = 0;  ///< the first difference of a block counts from that of the last block
};

/// Four samples share a byte.
void AddLowBits(std::span<const std::uint8_t> lowBits, std::size_t index, std::span<std::uint16_t> row)
{
    for (std::uint16_t& sample : row)
    {
        // The first of four samples has the lowest bits. For index 5 and a second byte of 0xE4 the
        // shift is 2 and the low bits are 1, so 600 becomes 2401.
        sample = static_cast<std::uint16_t>(sample << 2 | (lowBits[index / 4] >> index % 4 * 2 & 3));
        ++index;
    }
}

}  // namespace

bool DecodeCrwSamples(std::span<const std::uint8_t> file, std::uint32_t codeTable, bool hasLowBits,
                      VYKImage& image, const Testable* cancel)
{
    const std::size_t width = image.GetWidth();
    const std::size_t lowBitsSize = hasLowBits ? width * image.GetHeight() / 4 : 0;
    // This covers the low bits too, as they start 514 bytes earlier than the codes would without
    // them. At least one byte of codes must remain.
    if (file.size() <= kCodesPosition + lowBitsSize)
        return FailFmt("{}: The file holds too little data for its image.", VYK_FUNCTION);
    const auto lowBits = file.subspan(kLowBitsPosition);
    // A number above 2 picks the last pair of tables instead of reading behind them.
    StripReader reader(file.subspan(kCodesPosition + lowBitsSize),
                       std::min<std::size_t>(codeTable, std::size(kFirstTables) - 1));
    // Blocks run across the ends of rows, so they are decoded to adjoining rows here and copied to
    // the image one by one.
    std::vector<std::uint16_t> strip(width * kRowsInStrip);
    for (int y = 0; y < image.GetHeight(); ++y)
    {
        const int rowInStrip = y % kRowsInStrip;
        if (rowInStrip == 0)
        {
            // Checked once for each strip; nothing is logged then.
            if (cancel && cancel->Test()) return false;
            const int rows = std::min(kRowsInStrip, image.GetHeight() - y);
            reader.Read(std::span(strip).first(rows * width), width);
        }
        const auto row = GetRawRow(image, y);
        std::ranges::copy_n(&strip[rowInStrip * width], static_cast<std::ptrdiff_t>(width), row.begin());
        if (hasLowBits) AddLowBits(lowBits, y * width, row);
    }
    // Damage is only judged after the last strip, so the image has been written even when this
    // fails.
    return !reader.IsDamaged() || FailFmt("{}: The samples are damaged.", VYK_FUNCTION);
}

}  // namespace Vyk
