#include "Platform/JpegDifferences.h"

#include <stdexcept>

namespace Vyk
{

namespace
{

constexpr std::uint8_t kMarker = 0xFF;

}  // namespace

JpegBitReader JpegBitReader::RefillByBytes(JpegBitReader reader)
{
    for (; reader.count_ <= 56; reader.count_ += 8)
    {
        const std::uint8_t* next = reader.position_;
        const std::ptrdiff_t left = reader.end_ - next;
        if (left == 0 || (left > 1 && next[0] == kMarker && next[1] != 0))
        {
            reader.addedZeros_ += 8;
            continue;
        }
        reader.bits_ |= std::uint64_t{*next} << (56 - reader.count_);
        reader.position_ += left > 1 && *next == kMarker ? 2 : 1;
    }
    return reader;
}

bool JpegBitReader::SkipRestartMarker()
{
    while (end_ - position_ >= 2 && (position_[0] != kMarker || position_[1] == kMarker))
        ++position_;
    if (end_ - position_ < 2 || (position_[1] & 0xF8) != 0xD0) return false;
    *this = JpegBitReader({position_ + 2, end_});
    return true;
}

JpegDifferenceTable::JpegDifferenceTable(std::span<const std::uint8_t, 16> codeCounts,
                                         std::span<const std::uint8_t> values,
                                         LargestDifference largestDifference)
    : largestBitCount_(largestDifference == LargestDifference::HasBits ? 16 : 15),
      entries_(1U << kIndexBits, Entry{.bitCount = 1})
{
    std::uint32_t code = 0;
    std::size_t next = 0;
    for (int length = 1; length <= 16; ++length, code <<= 1)
        for (int i = 0; i < codeCounts[length - 1]; ++i, ++code, ++next)
        {
            if (next == values.size() || values[next] > 16 || code >> length)
                throw std::runtime_error("The JPEG data has a damaged Huffman table.");
            Add(code, length, values[next]);
        }
}

void JpegDifferenceTable::Add(std::uint32_t code, int length, int bitCount)
{
    if (length > kIndexBits)
    {
        longCodes_.push_back({code, length, bitCount});
        return;
    }

    const int freeBits = kIndexBits - length;
    for (std::uint32_t rest = 0; rest < 1U << freeBits; ++rest)
    {
        Entry& entry = entries_[(code << freeBits) + rest];
        entry = {.length = static_cast<std::uint8_t>(length)};
        if (bitCount > freeBits)
            entry.bitCount = static_cast<std::uint8_t>(bitCount);
        else if (bitCount > 0)
        {
            entry.length = static_cast<std::uint8_t>(length + bitCount);
            entry.difference =
                static_cast<std::int16_t>(ToDifference(rest >> (freeBits - bitCount), bitCount));
        }
    }
}

const JpegDifferenceTable::LongCode& JpegDifferenceTable::FindLongCode(std::uint32_t next16Bits) const
{
    for (const LongCode& code : longCodes_)
        if (next16Bits >> (16 - code.length) == code.code) return code;
    throw std::runtime_error("The JPEG data has a damaged sample.");
}

}  // namespace Vyk
