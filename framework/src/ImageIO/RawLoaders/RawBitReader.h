#pragma once

#include <bit>
#include <cstdint>
#include <cstring>
#include <span>

namespace Vyk
{

/// Reads bits, the highest of each byte first. After the data come zeros, without an end.
/// Always inline, so that loops which are compiled for several processors hold it in registers, too.
class RawBitReader
{
public:
    RawBitReader() = default;
    explicit RawBitReader(std::span<const std::uint8_t> data)
        : position_(data.data()), end_(data.data() + data.size())
    {
    }

    /// Makes at least 56 bits available.
    [[gnu::always_inline]] void Refill()
    {
        if (end_ - position_ >= 8) [[likely]]
        {
            std::uint64_t word = 0;
            std::memcpy(&word, position_, sizeof(word));
            bits_ |= __builtin_bswap64(word) >> count_;
            position_ += static_cast<unsigned int>(63 - count_) / 8;
            count_ |= 56;
        }
        else
            for (; count_ < 56; count_ += 8)
                if (position_ != end_)
                    bits_ |= std::uint64_t{*position_++} << (56 - count_);
                else
                    addedZeros_ += 8;
    }

    /// Makes at least 32 bits available. Faster where few are taken at a time.
    [[gnu::always_inline]] void RefillIfLow()
    {
        if (count_ < 32) Refill();
    }

    // For bits that are available: at least 1 and at most 32.
    [[gnu::always_inline]] std::uint32_t Peek(int count) const
    {
        return static_cast<std::uint32_t>(bits_ >> (64 - count));
    }
    [[gnu::always_inline]] int CountZeros() const { return std::countl_zero(bits_); }
    int CountOnes() const { return std::countl_one(bits_); }
    [[gnu::always_inline]] void Skip(int count)
    {
        bits_ <<= count;
        count_ -= count;
    }

    /// Any number of bits up to 32, also none.
    [[gnu::always_inline]] std::uint32_t Take(int count)
    {
        const auto value = static_cast<std::uint32_t>(bits_ >> 1 >> (63 - count));
        Skip(count);
        return value;
    }

    /// Whether more was read than there is.
    bool IsPastEnd() const { return addedZeros_ > count_; }

    std::int64_t GetRemainingBits() const { return 8 * (end_ - position_) + count_ - addedZeros_; }

private:
    const std::uint8_t* position_ = nullptr;
    const std::uint8_t* end_ = nullptr;
    std::uint64_t bits_ = 0;  ///< the next one is the highest
    int count_ = 0;
    std::int64_t addedZeros_ = 0;
};

}  // namespace Vyk
