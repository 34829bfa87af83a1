#pragma once

#include <bit>
#include <cstdint>
#include <cstring>
#include <span>
#include <vector>

namespace Vyk
{

/// Reads the compressed bits of a JPEG scan up to the next marker. After them come zeros, without an end.
class JpegBitReader
{
public:
    JpegBitReader() = default;
    explicit JpegBitReader(std::span<const std::uint8_t> data)
        : position_(data.data()), end_(data.data() + data.size())
    {
    }

    /// Makes at least 32 bits available.
    void Refill()
    {
        if (count_ >= 32) return;
        if (end_ - position_ >= 4)
        {
            std::uint32_t word = 0;
            std::memcpy(&word, position_, sizeof word);
            if constexpr (std::endian::native == std::endian::little) word = __builtin_bswap32(word);
            const bool hasMarkerByte = ((~word - 0x01010101U) & word & 0x80808080U) != 0;
            if (!hasMarkerByte)
            {
                bits_ |= std::uint64_t{word} << (32 - count_);
                count_ += 32;
                position_ += sizeof word;
                return;
            }
        }
        *this = RefillByBytes(*this);
    }

    // For 1 to 32 bits that are available.
    std::uint32_t Peek(int count) const { return static_cast<std::uint32_t>(bits_ >> (64 - count)); }
    void Skip(int count)
    {
        bits_ <<= count;
        count_ -= count;
    }

    /// Whether more was read than there is.
    bool IsPastEnd() const { return addedZeros_ > count_; }

    /// Goes on after the next marker, which must be one that restarts the scan.
    bool SkipRestartMarker();

private:
    /// By value, so that the loops over samples keep their reader in registers.
    static JpegBitReader RefillByBytes(JpegBitReader reader);

    const std::uint8_t* position_ = nullptr;
    const std::uint8_t* end_ = nullptr;
    std::uint64_t bits_ = 0;  ///< the next one is the highest
    std::int64_t count_ = 0;
    std::int64_t addedZeros_ = 0;
};

/// The Huffman code of a number of bits, of which the lowest ones are not stored.
struct DifferenceCode
{
    std::uint32_t code;
    int length;
    int bitCount;
    int missingBits = 0;
};

/// The codes of the values in order: so many of each length, from 1 to 16 bits. Throws std::runtime_error
/// when they make no code.
std::vector<DifferenceCode> MakeDifferenceCodes(std::span<const std::uint8_t, 16> codeCounts,
                                                std::span<const std::uint8_t> values);

/// Reads the differences between samples: a Huffman code for the number of bits, then the bits.
class JpegDifferenceTable
{
public:
    enum class LargestDifference
    {
        HasNoBits,
        HasBits,  ///< 16 needless ones, as early writers of DNG files stored it
    };

    JpegDifferenceTable() = default;

    /// Throws std::runtime_error when the codes do not fit together.
    explicit JpegDifferenceTable(std::span<const DifferenceCode> codes,
                                 LargestDifference largestDifference = LargestDifference::HasNoBits);

    bool IsEmpty() const { return entries_.empty(); }

    /// The difference in two's complement. Throws std::runtime_error when no code fits.
    template <class BitReader>
    std::uint32_t Read(BitReader& bits) const
    {
        bits.Refill();
        const Entry entry = entries_[bits.Peek(kIndexBits)];
        bits.Skip(entry.length);
        if (entry.bitCount == 0) return static_cast<std::uint32_t>(entry.difference);
        int bitCount = entry.bitCount;
        int missingBits = entry.difference;
        if (entry.length == 0)
        {
            const DifferenceCode& code = FindLongCode(bits.Peek(16));
            bits.Skip(code.length);
            bitCount = code.bitCount;
            missingBits = code.missingBits;
            if (bitCount == 0) return 0;
        }
        if (bitCount > largestBitCount_) return 1U << 15;
        const std::uint32_t value = bits.Peek(bitCount);
        bits.Skip(bitCount);
        return ToDifference(value, bitCount, missingBits);
    }

    /// Negative differences start with a 0 and are 1 higher than their bits say. Missing bits stand for the
    /// middle of their range.
    static constexpr std::uint32_t ToDifference(std::uint32_t bits, int count, int missingBits = 0)
    {
        const std::uint32_t difference = (2 * bits + 1) << missingBits >> 1;
        if (bits >> (count - 1)) return difference;
        return difference - (1U << (count + missingBits)) + (missingBits == 0 ? 1 : 0);
    }

private:
    static constexpr int kIndexBits = 12;

    /// What to do when the next bits are the index of the entry.
    struct Entry
    {
        std::int16_t difference = 0;  ///< when bits follow, how many are missing after them
        std::uint8_t length = 0;      ///< bits to skip; 0 for the start of a long code
        std::uint8_t bitCount = 0;    ///< bits of the difference that follow
    };

    void Add(const DifferenceCode& code);
    const DifferenceCode& FindLongCode(std::uint32_t next16Bits) const;

    int largestBitCount_ = 0;
    std::vector<Entry> entries_;
    std::vector<DifferenceCode> longCodes_;
};

}  // namespace Vyk
