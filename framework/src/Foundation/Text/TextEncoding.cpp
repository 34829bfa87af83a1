/*
 * Converts between UTF-8, UTF-16, Windows-1252 and wide strings, where one wide element holds a
 * whole code point. Decode and Encode walk the text once and leave whatever is no character to a
 * callback, and that callback is where the public functions differ: some put in U+FFFD, ToLocale
 * refuses, and the file system pair carries stray bytes through and back. NextCharacter alone
 * decides what is well-formed UTF-8, both for decoding and for IsUTF8.
 */
#include <Vyk/Foundation/Text/TextEncoding.h>

namespace Vyk
{

namespace
{

// Lies above U+10FFFF, so no decoded character can equal it.
constexpr char32_t kIllFormed = 0xFFFFFFFF;
constexpr wchar_t kReplacement = 0xFFFD;

// Bytes that are no character keep their value in the low surrogates, which no text holds.
constexpr char32_t kFirstByteStandIn = 0xDC80;
// Only bytes from 0x80 up can be part of an ill-formed sequence, so 0xDC00 plus the byte stays in
// this range: 0xE9 becomes 0xDCE9.
constexpr char32_t kLastByteStandIn = 0xDCFF;

constexpr wchar_t kWindows1252[32] = {
    0x20AC, 0x0081, 0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021, 0x02C6, 0x2030, 0x0160,
    0x2039, 0x0152, 0x008D, 0x017D, 0x008F, 0x0090, 0x2018, 0x2019, 0x201C, 0x201D, 0x2022,
    0x2013, 0x2014, 0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x009D, 0x017E, 0x0178,
};

bool IsCharacter(char32_t value) { return value < 0xD800 || (value > 0xDFFF && value <= 0x10FFFF); }

/// The character at the position, which moves on; of an ill-formed sequence it passes the longest valid
/// start.
char32_t NextCharacter(std::string_view text, std::size_t& position)
{
    // Past the end it gives 0, which no continuation range contains, so a sequence cut off by the
    // end of the text counts as ill-formed.
    const auto byteAt = [&](std::size_t index) -> unsigned {
        return index < text.size() ? static_cast<unsigned char>(text[index]) : 0u;
    };

    const unsigned lead = byteAt(position++);
    if (lead < 0x80) return lead;
    // 0x80 to 0xBF only continue a sequence, 0xC0 and 0xC1 could only start overlong forms, and
    // leads above 0xF4 exceed U+10FFFF. The position has already moved by one, so the callers'
    // loops always advance.
    if (lead < 0xC2 || lead > 0xF4) return kIllFormed;

    // The range of the second byte leaves out overlong forms, surrogates and values above U+10FFFF.
    unsigned lowest = lead == 0xE0 ? 0xA0 : lead == 0xF0 ? 0x90 : 0x80;
    unsigned highest = lead == 0xED ? 0x9F : lead == 0xF4 ? 0x8F : 0xBF;
    const int following = lead < 0xE0 ? 1 : lead < 0xF0 ? 2 : 3;
    // The mask keeps the payload of the lead byte: 0x1F, 0x0F or 0x07 for one, two or three
    // following bytes. E2 82 AC gives 0x2, then 0x82, then 0x20AC.
    char32_t value = lead & (0x3Fu >> following);
    for (int i = 0; i < following; ++i)
    {
        const unsigned next = byteAt(position);
        // The offending byte is not passed, so the next call starts with it: E2 82 41 is one
        // ill-formed sequence of two bytes, then "A".
        if (next < lowest || next > highest) return kIllFormed;
        value = value << 6 | (next & 0x3F);
        ++position;
        // Only the second byte has a narrowed range.
        lowest = 0x80;
        highest = 0xBF;
    }
    return value;
}

void AppendUTF8(std::string& text, char32_t value)
{
    if (value < 0x80)
    {
        text += static_cast<char>(value);
        return;
    }
    const int following = value < 0x800 ? 1 : value < 0x10000 ? 2 : 3;
    // The shift makes the lead 0xC0, 0xE0 or 0xF0 once the cast has dropped the higher bits. For
    // U+20AC it is 0xE0 | 0x2 = 0xE2.
    text += static_cast<char>((0xF0u << (3 - following)) | (value >> (6 * following)));
    for (int i = following - 1; i >= 0; --i)
        text += static_cast<char>(0x80 | ((value >> (6 * i)) & 0x3F));
}

/// Decodes, with appendIllFormed(result, bytes) for each sequence that is no character.
template <class Append>
std::wstring Decode(std::string_view text, Append appendIllFormed)
{
    std::wstring result;
    result.reserve(text.size());
    for (std::size_t position = 0; position < text.size();)
    {
        const std::size_t start = position;
        const char32_t value = NextCharacter(text, position);
        if (value == kIllFormed)
            appendIllFormed(result, text.substr(start, position - start));
        else
            result += static_cast<wchar_t>(value);
    }
    return result;
}

/// Encodes until appendOther(result, value) refuses an element that is no character; then the result is
/// empty.
template <class Append>
std::string Encode(const std::wstring& text, Append appendOther)
{
    std::string result;
    result.reserve(text.size());
    for (const wchar_t element : text)
    {
        const auto value = static_cast<char32_t>(element);
        if (IsCharacter(value))
            AppendUTF8(result, value);
        else if (!appendOther(result, value))
            return {};
    }
    return result;
}

}  // namespace

std::wstring FromUTF8(const char* data, std::uint64_t length)
{
    return Decode({data, length}, [](std::wstring& result, std::string_view) { result += kReplacement; });
}

std::wstring FromUTF8(const std::string& text) { return FromUTF8(text.data(), text.size()); }

std::string ToUTF8(const std::wstring& text)
{
    return Encode(text, [](std::string& result, char32_t) {
        AppendUTF8(result, kReplacement);
        return true;
    });
}

std::wstring FromUTF16(std::u16string_view text)
{
    std::wstring result;
    result.reserve(text.size());
    for (std::size_t i = 0; i < text.size(); ++i)
    {
        const char32_t unit = text[i];
        // At the end of the text 0 stands for the missing unit, so a high surrogate there finds no
        // partner and is replaced.
        const char32_t next = i + 1 < text.size() ? text[i + 1] : 0;
        if (IsCharacter(unit))
            result += static_cast<wchar_t>(unit);
        else if (unit < 0xDC00 && next >= 0xDC00 && next <= 0xDFFF)
        {
            // D83D DE00 gives 0x10000 + (0x3D << 10) + 0x200 = 0x1F600.
            result += static_cast<wchar_t>(0x10000 + ((unit - 0xD800) << 10) + (next - 0xDC00));
            ++i;
        }
        else
            result += kReplacement;
    }
    return result;
}

std::u16string ToUTF16(const std::wstring& text)
{
    std::u16string result;
    result.reserve(text.size());
    for (const wchar_t element : text)
    {
        const char32_t value = IsCharacter(element) ? element : kReplacement;
        // 0xD7C0 is 0xD800 less 0x40, which takes off the 0x10000 in the same step: 0x1F600 >> 10
        // is 0x7D, which gives 0xD83D, and the low ten bits give 0xDE00.
        if (value >= 0x10000) result += static_cast<char16_t>(0xD7C0 + (value >> 10));
        result += static_cast<char16_t>(value < 0x10000 ? value : 0xDC00 + (value & 0x3FF));
    }
    return result;
}

std::wstring FromLocale(const std::string& text)
{
    // The choice holds for the whole text: a single ill-formed sequence makes every byte count as
    // Windows-1252.
    if (IsUTF8(text)) return FromUTF8(text);
    std::wstring result;
    result.reserve(text.size());
    for (const char c : text)
    {
        const auto byte = static_cast<unsigned char>(c);
        // Only 0x80 to 0x9F need the table; other bytes equal their code point. 0x93 takes entry
        // 19, 0x201C.
        result += byte >= 0x80 && byte < 0xA0 ? kWindows1252[byte - 0x80] : static_cast<wchar_t>(byte);
    }
    return result;
}

std::string ToLocale(const std::wstring& text)
{
    // Writes UTF-8. One surrogate or value out of range empties the whole result, so an empty
    // result for text that is not empty means failure.
    return Encode(text, [](std::string&, char32_t) { return false; });
}

std::wstring FromFileSystem(const std::string& path)
{
    return Decode(path, [](std::wstring& result, std::string_view bytes) {
        for (const char byte : bytes)
            result += static_cast<wchar_t>(0xDC00 + static_cast<unsigned char>(byte));
    });
}

std::string ToFileSystem(const std::wstring& path)
{
    return Encode(path, [](std::string& result, char32_t value) {
        // Takes back only what FromFileSystem may have put in; any other element that is no
        // character empties the path.
        if (value < kFirstByteStandIn || value > kLastByteStandIn) return false;
        result += static_cast<char>(value - 0xDC00);
        return true;
    });
}

std::string ConvertToUTF8(const std::string& localeText) { return ToUTF8(FromLocale(localeText)); }

std::string ConvertToUTF8IfNeeded(const std::string& text)
{
    return IsUTF8(text) ? text : ConvertToUTF8(text);
}

bool IsUTF8(const std::string& text)
{
    for (std::size_t position = 0; position < text.size();)
        if (NextCharacter(text, position) == kIllFormed) return false;
    return true;
}

}  // namespace Vyk
