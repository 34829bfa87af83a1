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

    /// Takes the number of codes of each length, from 1 to 16 bits, and the value of each code. Throws
    /// std::runtime_error when they make no code.
    JpegDifferenceTable(std::span<const std::uint8_t, 16> codeCounts, std::span<const std::uint8_t> values,
                        LargestDifference largestDifference);

    bool IsEmpty() const { return entries_.empty(); }

    /// The difference modulo 65536. Throws std::runtime_error when no code fits.
    std::uint32_t Read(JpegBitReader& bits) const
    {
        bits.Refill();
        const Entry entry = entries_[bits.Peek(kIndexBits)];
        bits.Skip(entry.length);
        if (entry.bitCount == 0) return static_cast<std::uint32_t>(entry.difference);
        int bitCount = entry.bitCount;
        if (entry.length == 0)
        {
            const LongCode& code = FindLongCode(bits.Peek(16));
            bits.Skip(code.length);
            bitCount = code.bitCount;
            if (bitCount == 0) return 0;
        }
        if (bitCount > largestBitCount_) return 1U << 15;
        const std::uint32_t value = bits.Peek(bitCount);
        bits.Skip(bitCount);
        return ToDifference(value, bitCount);
    }

private:
    static constexpr int kIndexBits = 12;

    /// What to do when the next bits are the index of the entry.
    struct Entry
    {
        std::int16_t difference = 0;  ///< when no bits follow
        std::uint8_t length = 0;      ///< bits to skip; 0 for the start of a long code
        std::uint8_t bitCount = 0;    ///< bits of the difference that follow
    };

    struct LongCode
    {
        std::uint32_t code;
        int length;
        int bitCount;
    };

    /// Negative differences start with a 0 and are 1 higher than their bits say.
    static constexpr std::uint32_t ToDifference(std::uint32_t bits, int count)
    {
        return bits >> (count - 1) ? bits : bits - (1U << count) + 1;
    }

    void Add(std::uint32_t code, int length, int bitCount);
    const LongCode& FindLongCode(std::uint32_t next16Bits) const;

    int largestBitCount_ = 0;
    std::vector<Entry> entries_;
    std::vector<LongCode> longCodes_;
};

}  // namespace Vyk
