/*
 * Supplies the slower half of reading JPEG differences: building tables, and refilling near marker
 * bytes or the end of the data. MakeDifferenceCodes numbers the codes and the table's constructor
 * checks them. Add then spreads short ones over the index and lists long ones for FindLongCode,
 * which Read calls when the index gives no answer.
 */
#include "Platform/JpegDifferences.h"

#include <stdexcept>

namespace Vyk
{

namespace
{

constexpr std::uint8_t kMarker = 0xFF;
constexpr const char* kDamagedTable = "The compressed data has a damaged Huffman table.";

}  // namespace

JpegBitReader JpegBitReader::RefillByBytes(JpegBitReader reader)
{
    // At a marker or the end, zeros are counted in without moving position_, so SkipRestartMarker
    // still finds the marker. A stored FF 00 gives the single byte FF.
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

std::vector<DifferenceCode> MakeDifferenceCodes(std::span<const std::uint8_t, 16> codeCounts,
                                                std::span<const std::uint8_t> values)
{
    std::vector<DifferenceCode> codes;
    std::uint32_t code = 0;
    // Codes of one length follow each other, and a further bit doubles the next one. With one code
    // of 2 bits and two of 3, they are 00, 010 and 011.
    for (int length = 1; length <= 16; ++length, code <<= 1)
        for (int i = 0; i < codeCounts[length - 1]; ++i, ++code)
        {
            if (codes.size() == values.size()) throw std::runtime_error(kDamagedTable);
            codes.push_back({code, length, values[codes.size()]});
        }
    return codes;
}

JpegDifferenceTable::JpegDifferenceTable(std::span<const DifferenceCode> codes,
                                         LargestDifference largestDifference)
    : largestBitCount_(largestDifference == LargestDifference::HasBits ? 16 : 15),
      entries_(1U << kIndexBits, Entry{.bitCount = 1})
{
    for (const DifferenceCode& code : codes)
    {
        // Too many codes of a length overflow it: a third one of 1 bit would be 2, and 2 >> 1 is
        // not 0. This also keeps the index in Add within entries_.
        const bool isCode = code.length >= 1 && code.length <= 16 && code.code >> code.length == 0;
        if (!isCode || code.bitCount < 0 || code.bitCount + code.missingBits > 16)
            throw std::runtime_error(kDamagedTable);
        Add(code);
    }
}

void JpegDifferenceTable::Add(const DifferenceCode& code)
{
    if (code.length > kIndexBits)
    {
        // Its entries keep length 0 and bitCount 1 from the constructor, which sends Read to
        // FindLongCode.
        longCodes_.push_back(code);
        return;
    }

    const int freeBits = kIndexBits - code.length;
    for (std::uint32_t rest = 0; rest < 1U << freeBits; ++rest)
    {
        Entry& entry = entries_[(code.code << freeBits) + rest];
        entry = {.length = static_cast<std::uint8_t>(code.length)};
        if (code.bitCount > freeBits)
        {
            entry.bitCount = static_cast<std::uint8_t>(code.bitCount);
            entry.difference = static_cast<std::int16_t>(code.missingBits);
        }
        else if (code.bitCount > 0)
        {
            // Code and difference both fit the index, so one lookup settles them. Code 00 with 3
            // bits leaves 10 free ones, of which the upper three are the difference: 101 gives 5,
            // 010 gives -5.
            entry.length = static_cast<std::uint8_t>(code.length + code.bitCount);
            entry.difference = static_cast<std::int16_t>(
                ToDifference(rest >> (freeBits - code.bitCount), code.bitCount, code.missingBits));
        }
    }
}

const DifferenceCode& JpegDifferenceTable::FindLongCode(std::uint32_t next16Bits) const
{
    for (const DifferenceCode& code : longCodes_)
        if (next16Bits >> (16 - code.length) == code.code) return code;
    throw std::runtime_error("The compressed data has a damaged sample.");
}

}  // namespace Vyk
