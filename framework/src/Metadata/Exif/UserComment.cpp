/*
 * Turns the bytes of the tag into UTF-8 text and back. Decoding splits the value after the first
 * eight bytes and lets that code choose between plain bytes and UTF-16, whose byte order is
 * guessed from the text itself. Encoding takes ASCII where the text allows it and UTF-16
 * otherwise.
 */
#include "Metadata/Exif/UserComment.h"

#include <Vyk/Foundation/Text/TextEncoding.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Text/AsciiCase.h"

#include <algorithm>
#include <cstddef>
#include <set>
#include <string_view>

namespace
{

using namespace std::string_view_literals;

// The suffix keeps the zeros in the length, so that each code has eight bytes; a plain C string
// would end at the first zero.
constexpr std::string_view kAscii = "ASCII\0\0\0"sv;
constexpr std::string_view kUnicode = "UNICODE\0"sv;
constexpr std::string_view kUndefined = "\0\0\0\0\0\0\0\0"sv;

/// Some programs write the other byte order than that of the file. The high bytes tell the script, so that
/// they differ less than the low ones.
bool IsBigEndian(std::string_view bytes)
{
    // Counts the different values at even and odd places: 00 41 00 42 gives one against two, so
    // the high byte comes first. Equal counts mean low byte first.
    std::set<char> first;
    std::set<char> second;
    for (std::size_t i = 0; i + 1 < bytes.size(); i += 2)
    {
        first.insert(bytes[i]);
        second.insert(bytes[i + 1]);
    }
    return first.size() < second.size();
}

std::u16string ReadUnits(std::string_view bytes)
{
    const std::size_t low = IsBigEndian(bytes) ? 1 : 0;
    std::u16string units;
    for (std::size_t i = 0; i + 1 < bytes.size(); i += 2)
        units += static_cast<char16_t>(static_cast<unsigned char>(bytes[i + low]) |
                                       static_cast<unsigned char>(bytes[i + 1 - low]) << 8);
    return units;
}

// UTF-16 must be joined into units before this, as half of an ASCII letter is a zero byte. Without
// a NUL, the whole text stays.
template <class Text>
Text CutAtNul(Text text)
{
    return text.substr(0, text.find(typename Text::value_type{}));
}

}  // namespace

std::optional<std::string> DecodeUserCommentTagValue(const std::vector<signed char>& value)
{
    if (value.size() < kAscii.size()) return {};
    const std::string code = Vyk::ToUpperAscii({value.begin(), value.begin() + kAscii.size()});
    const std::string text(value.begin() + kAscii.size(), value.end());

    if (code == kAscii) return Vyk::ConvertToUTF8(CutAtNul(text));
    // An odd number of bytes cannot be UTF-16 and ends in the log below, with an empty result.
    if (code == kUnicode && text.size() % 2 == 0)
        return Vyk::ToUTF8(Vyk::FromUTF16(CutAtNul(ReadUnits(text))));
    if (code == kUndefined) return {};
    const auto byte = [&code](std::size_t i) { return static_cast<int>(static_cast<signed char>(code[i])); };
    Vyk::LogDebugFmt(
        "{}: Unknown UserComment tag encoding: {:#04x}, {:#04x}, {:#04x}, {:#04x}, {:#04x}, "
        "{:#04x}, {:#04x}, {:#04x}.",
        "DecodeUserCommentTagValue", byte(0), byte(1), byte(2), byte(3), byte(4), byte(5), byte(6), byte(7));
    return {};
}

std::vector<signed char> EncodeUserCommentTagValue(const std::string& text)
{
    // The cast gives the same test whether char is signed or not. Empty text counts as ASCII and
    // yields the bare code.
    const bool isAscii = std::ranges::all_of(text, [](char c) { return static_cast<signed char>(c) >= 0; });
    std::string value(isAscii ? kAscii : kUnicode);
    if (isAscii)
        value += text;
    else
        for (const char16_t unit : Vyk::ToUTF16(Vyk::FromUTF8(text)))
        {
            // Low byte first: U+00E9 becomes E9 00.
            value += static_cast<char>(unit & 0xFF);
            value += static_cast<char>(unit >> 8);
        }
    return {value.begin(), value.end()};
}
