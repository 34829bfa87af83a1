/*
 * Rebuilds a packet piece by piece. The loop looks at the first byte of what is left and picks a
 * function for references, high bytes or plain text; that function appends the mended piece and
 * answers how many bytes it used. It must answer at least 1, or the loop would not end. Which
 * function takes the high bytes is settled once, from the XML declaration.
 */
#include "Metadata/Xmp/PacketCharacters.h"

#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Foundation/Text/TextTools.h>

#include "Metadata/Exif/XmlText.h"

#include <algorithm>
#include <bit>
#include <charconv>
#include <cstddef>
#include <initializer_list>

inline namespace VykXmp
{

namespace
{

// Without a byte order mark, the zero byte beside an ASCII character gives UTF-16 away: '<' is 3C
// 00 or 00 3C.
bool IsUtf16(std::string_view packet)
{
    return packet.starts_with("\xFE\xFF") || packet.starts_with("\xFF\xFE") ||
           packet.substr(0, 2).find('\0') != packet.npos;
}

bool IsControl(unsigned int code)
{
    return (code < ' ' && code != '\t' && code != '\n' && code != '\r') || code == 0x7F;
}

// These take what they mend from the start of the text, and answer how many bytes that is.

/// The toolkit makes a space of each reference like "&#xE9;" but for those to white space.
std::size_t MendReference(std::string_view text, std::string& mended)
{
    constexpr std::string_view kStart = "&#x";
    unsigned int code = 0;
    // The window of six bytes leaves room for two hex digits. "&#xE9;" becomes "&#233;" and uses 6
    // bytes, and "&#x1;" becomes a space. For "&#x20AC;" just the '&' is copied here, and the rest
    // follows as plain text.
    const std::size_t end =
        text.starts_with(kStart) ? text.substr(0, kStart.size() + 3).find(';') : text.npos;
    if (end == text.npos || end == kStart.size() ||
        std::from_chars(&text[kStart.size()], &text[end], code, 16).ptr != &text[end])
    {
        mended += '&';
        return 1;
    }
    mended += IsControl(code) ? " " : "&#" + std::to_string(code) + ';';
    return end + 1;
}

std::size_t ConvertHighByte(std::string_view text, std::string& mended)
{
    mended += Vyk::ConvertToUTF8(std::string(1, text[0]));
    return 1;
}

/// ISO-8859-15 has eight other characters than ISO-8859-1.
std::size_t ConvertLatin9(std::string_view text, std::string& mended)
{
    constexpr std::string_view kLatin9 = "\xA4\xA6\xA8\xB4\xB8\xBC\xBD\xBE";
    constexpr std::string_view kWindows1252 = "\x80\x8A\x9A\x8E\x9E\x8C\x9C\x9F";
    // The two strings are parallel: A4 at index 0 is converted as if it were 80. Other bytes go on
    // unchanged.
    const std::size_t index = kLatin9.find(text[0]);
    return ConvertHighByte(index == kLatin9.npos ? text : kWindows1252.substr(index), mended);
}

std::size_t MendHighByte(std::string_view text, std::string& mended)
{
    const auto byte = static_cast<unsigned char>(text[0]);
    // The leading one bits of a first byte give the length of its sequence: C3 has two. A lone
    // continuation byte has one and is converted by itself, as is the first byte of a sequence
    // that is cut short.
    const auto size = static_cast<std::size_t>(std::countl_one(byte));
    if (size >= 2 && size <= std::min<std::size_t>(text.size(), 4) &&
        std::ranges::all_of(text.substr(1, size - 1), [](char next) { return (next & 0xC0) == 0x80; }))
    {
        mended += text.substr(0, size);
        return size;
    }
    return ConvertHighByte(text, mended);
}

std::size_t MendAscii(std::string_view text, std::string& mended)
{
    const auto end = std::ranges::find_if(
        text, [](unsigned char byte) { return byte >= 0x80 || byte == '&' || IsControl(byte); });
    // Zero means that the text starts with a control character, which becomes one space.
    const auto size = static_cast<std::size_t>(end - text.begin());
    mended += size > 0 ? text.substr(0, size) : " ";
    return std::max<std::size_t>(size, 1);
}

/// What converts the high bytes of the packet. When it declares that each byte is a character, the
/// declaration goes, as its text becomes UTF-8.
auto TakeHighByteConversion(std::string_view& packet)
{
    const std::size_t end = packet.starts_with("<?xml") ? packet.find("?>") : packet.npos;
    if (end == packet.npos) return MendHighByte;
    const std::string encoding(Vyk::GetXmlAttribute(packet.substr(0, end), "encoding"));
    const auto isOneOf = [&](std::initializer_list<const char*> names) {
        return std::ranges::any_of(
            names, [&](const char* name) { return Vyk::CompareStringNoCase(encoding, name) == 0; });
    };
    const bool isLatin9 = isOneOf({"ISO-8859-15", "ISO8859-15", "ISO_8859-15", "Latin-9", "Latin9"});
    if (!isLatin9 && !isOneOf({"ISO-8859-1", "ISO8859-1", "ISO_8859-1", "Latin-1", "Latin1", "L1", "CP819",
                               "IBM819", "Windows-1252", "CP1252"}))
        return MendHighByte;
    packet.remove_prefix(end + 2);
    return isLatin9 ? ConvertLatin9 : ConvertHighByte;
}

}  // namespace

std::string MendCharacters(std::string_view packet)
{
    if (IsUtf16(packet)) return std::string(packet);
    // Comes before the loop, as it may cut the declaration off the packet.
    const auto mendHighByte = TakeHighByteConversion(packet);
    std::string mended;
    mended.reserve(packet.size());
    while (!packet.empty())
    {
        const auto mend = packet[0] == '&' ? MendReference : packet[0] & 0x80 ? mendHighByte : MendAscii;
        packet.remove_prefix(mend(packet, mended));
    }
    return mended;
}

}  // namespace VykXmp
