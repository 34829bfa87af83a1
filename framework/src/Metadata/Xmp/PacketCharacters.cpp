#include "Metadata/Xmp/PacketCharacters.h"

#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Foundation/Text/TextTools.h>

#include "Metadata/Exif/XmlText.h"

#include <algorithm>
#include <bit>
#include <charconv>
#include <cstddef>

inline namespace VykXmp
{

namespace
{

bool IsUtf16(std::string_view packet)
{
    return packet.starts_with("\xFE\xFF") || packet.starts_with("\xFF\xFE") ||
           packet.substr(0, 2).find('\0') != packet.npos;
}

/// Whether the packet declares that each byte is a character. Its text becomes UTF-8, so the declaration
/// goes.
bool SkipLatinDeclaration(std::string_view& packet)
{
    const std::size_t end = packet.starts_with("<?xml") ? packet.find("?>") : packet.npos;
    if (end == packet.npos) return false;
    const std::string encoding(Vyk::GetXmlAttribute(packet.substr(0, end), "encoding"));
    if (Vyk::CompareStringNoCase(encoding, "ISO-8859-1") != 0 &&
        Vyk::CompareStringNoCase(encoding, "windows-1252") != 0)
        return false;
    packet.remove_prefix(end + 2);
    return true;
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

std::size_t MendHighByte(std::string_view text, std::string& mended)
{
    const auto byte = static_cast<unsigned char>(text[0]);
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
    const auto size = static_cast<std::size_t>(end - text.begin());
    mended += size > 0 ? text.substr(0, size) : " ";
    return std::max<std::size_t>(size, 1);
}

}  // namespace

std::string MendCharacters(std::string_view packet)
{
    if (IsUtf16(packet)) return std::string(packet);
    const auto mendHighByte = SkipLatinDeclaration(packet) ? ConvertHighByte : MendHighByte;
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
