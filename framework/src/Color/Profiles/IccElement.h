#pragma once

#include <cmath>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>

namespace Vyk
{

/// The bytes of one tag of an ICC profile, or of a table between the tags.
class IccElement
{
public:
    IccElement() = default;

    /// The type is a signature of four characters.
    explicit IccElement(std::string_view type) { Text(type).U32(0); }

    IccElement& U8(std::uint32_t value) { return Text({reinterpret_cast<const char*>(&value), 1}); }
    IccElement& U16(std::uint32_t value) { return U8(value >> 8).U8(value); }
    IccElement& U32(std::uint32_t value) { return U16(value >> 16).U16(value); }

    /// Numbers with 16 bits after the point.
    IccElement& Fixed(std::initializer_list<double> values)
    {
        for (const double value : values)
            U32(static_cast<std::uint32_t>(static_cast<std::int32_t>(std::lround(value * 65536))));
        return *this;
    }
    IccElement& Text(std::string_view text)
    {
        bytes_ += text;
        return *this;
    }
    IccElement& Zeros(std::size_t count)
    {
        bytes_.append(count, '\0');
        return *this;
    }

    /// Elements begin at multiples of four bytes.
    IccElement& Align() { return Zeros(-bytes_.size() % 4); }

    std::uint32_t Size() const { return static_cast<std::uint32_t>(bytes_.size()); }
    const std::string& Bytes() const { return bytes_; }

private:
    std::string bytes_;
};

}  // namespace Vyk
