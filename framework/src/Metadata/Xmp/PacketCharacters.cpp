#include "Metadata/Xmp/PacketCharacters.h"

#include <Vyk/Foundation/Text/TextEncoding.h>

#include <algorithm>
#include <bit>
#include <charconv>
#include <cstddef>

inline namespace VykXmp
{

namespace
{

bool IsBigEndianUtf16(std::string_view packet)
{
    return packet.starts_with("\xFE\xFF") || packet.starts_with('\0');
}

bool IsUtf16(std::string_view packet)
{
    return IsBigEndianUtf16(packet) || packet.starts_with("\xFF\xFE") ||
           (packet.size() > 1 && packet[1] == 0);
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
    mended += Vyk::ConvertToUTF8(std::string(1, text[0]));
    return 1;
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
    std::string mended;
    mended.reserve(packet.size());
    while (!packet.empty())
    {
        const auto mend = packet[0] == '&' ? MendReference : packet[0] & 0x80 ? MendHighByte : MendAscii;
        packet.remove_prefix(mend(packet, mended));
    }
    return mended;
}

std::string EncodeLike(std::string_view packet, std::string_view text)
{
    if (!IsUtf16(packet)) return std::string(text);
    std::string wide(2 * text.size(), '\0');
    for (std::size_t i = 0; i < text.size(); ++i)
        wide[2 * i + IsBigEndianUtf16(packet)] = text[i];
    return wide;
}

}  // namespace VykXmp
