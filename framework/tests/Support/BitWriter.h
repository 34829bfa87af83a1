#pragma once

#include <cstdint>
#include <string>

namespace VykTest
{

/// Writes numbers as bits, the highest first. The last byte is filled up with zeros.
class BitWriter
{
public:
    void Write(std::uint64_t value, int bits)
    {
        while (bits-- > 0)
        {
            if (freeBits_ == 0) bytes_ += '\0';
            freeBits_ = (freeBits_ + 7) % 8;
            bytes_.back() = static_cast<char>(bytes_.back() | (value >> bits & 1) << freeBits_);
        }
    }

    const std::string& GetBytes() const { return bytes_; }

private:
    std::string bytes_;
    int freeBits_ = 0;  ///< in the last byte
};

}  // namespace VykTest
