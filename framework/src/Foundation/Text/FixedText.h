#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <string_view>

namespace Vyk
{

/// Text in a buffer of its own, for signal handlers, where nothing may allocate. What does not fit is cut.
template <std::size_t Capacity>
class FixedText
{
public:
    FixedText& operator<<(std::string_view text)
    {
        const std::size_t count = std::min(text.size(), Capacity - size_);
        std::copy_n(text.data(), count, buffer_ + size_);
        size_ += count;
        buffer_[size_] = '\0';
        return *this;
    }

    /// Writes the number with zeros in front up to the width.
    FixedText& Number(std::uint64_t number, std::size_t width = 1)
    {
        return Digits(number, width, 10, kLower);
    }
    FixedText& Hexadecimal(std::uint64_t number) { return Digits(number, 1, 16, kLower); }
    FixedText& UpperHexadecimal(std::uint64_t number, std::size_t width)
    {
        return Digits(number, width, 16, "0123456789ABCDEF");
    }

    std::string_view View() const { return {buffer_, size_}; }
    const char* c_str() const { return buffer_; }
    void Clear() { size_ = 0; }

private:
    static constexpr const char* kLower = "0123456789abcdef";

    FixedText& Digits(std::uint64_t number, std::size_t width, unsigned base, const char* digits)
    {
        char text[20];
        std::size_t start = sizeof(text);
        for (; number > 0 || sizeof(text) - start < width; number /= base)
            text[--start] = digits[number % base];
        return *this << std::string_view(text + start, sizeof(text) - start);
    }

    char buffer_[Capacity + 1] = {};
    std::size_t size_ = 0;
};

}  // namespace Vyk
