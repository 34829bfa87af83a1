/*
 * Finds a box in a BMFF file by a path such as "moov.trak[1]". BoxPath::Create turns each part
 * between dots into a selector, and BMFFSeek walks down one level per selector, searching only the
 * content of the box found before. An empty path stands for text that could not be parsed, and it
 * finds nothing. The result is the position of the box's header, not of its content.
 */
#include <Vyk/Metadata/Loaders/Bmff.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Loaders/BmffBox.h"

#include <algorithm>
#include <charconv>

namespace
{

constexpr std::uint32_t kUuid = BoxType("uuid");

bool ParseNumber(std::string_view text, std::uint32_t& number, int base)
{
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number, base);
    // The whole text must be digits: "1x" stops before the end and is refused, as is a number too
    // large for 32 bits.
    return !text.empty() && error == std::errc() && end == text.data() + text.size();
}

bool ParseUuid(std::string_view text, std::array<std::uint8_t, 16>& uuid)
{
    std::string digits(text);
    // Dashes may stand anywhere, since only the 32 hexadecimal digits left after their removal
    // count.
    std::erase(digits, '-');
    if (digits.size() != 2 * uuid.size()) return false;
    for (std::size_t i = 0; i < uuid.size(); ++i)
    {
        std::uint32_t byte = 0;
        if (!ParseNumber(std::string_view(digits).substr(2 * i, 2), byte, 16)) return false;
        uuid[i] = static_cast<std::uint8_t>(byte);
    }
    return true;
}

std::optional<BoxPath::Selector> ParseSelector(std::string_view text)
{
    constexpr std::size_t kTypeSize = 4;
    if (text.size() < kTypeSize) return std::nullopt;
    BoxPath::Selector selector;
    // The first character ends in the highest byte, as in BoxType: "moov" becomes 0x6D6F6F76.
    for (const char character : text.substr(0, kTypeSize))
        selector.type = selector.type << 8 | static_cast<std::uint8_t>(character);
    const std::string_view argument = text.substr(kTypeSize);
    if (argument.empty()) return selector;
    // Both brackets must be there, so the argument has at least two characters and the subtraction
    // below cannot wrap.
    if (!argument.starts_with('[') || !argument.ends_with(']')) return std::nullopt;
    const std::string_view inner = argument.substr(1, argument.size() - 2);
    // The brackets hold the extended type for a "uuid" box, and for other types a decimal index
    // that counts from 0.
    const bool isParsed = selector.type == kUuid ? ParseUuid(inner, selector.extendedType)
                                                 : ParseNumber(inner, selector.index, 10);
    return isParsed ? std::optional(selector) : std::nullopt;
}

struct Range
{
    std::uint64_t start;
    std::uint64_t end;
};

struct Box : Range
{
    std::uint64_t contentStart;
};

/// Finds the box among those that fill the range. A box that claims more than there is ends with the range.
std::optional<Box> FindBox(VYKStream& stream, Range range, const BoxPath::Selector& selector)
{
    constexpr int kMaximumBoxes = 4096;
    std::uint32_t index = 0;
    for (int i = 0; i < kMaximumBoxes && range.start < range.end; ++i)
    {
        // The header must be new for each box, because DeserializeAtomHeader takes a type that is
        // already set as the one it must find.
        AtomHeader header;
        ReadVYKStreamArchive archive(stream, false, range.start);
        DeserializeAtomHeader(archive, header);
        const std::uint64_t available = range.end - range.start;
        const std::uint64_t size = header.size == 0   ? available
                                   : header.size == 1 ? header.largeSize
                                                      : header.size;
        // A box smaller than its own header could not be stepped over properly, and one whose
        // header passes the end of the range is cut.
        if (size < header.GetHeaderSize() || available < header.GetHeaderSize()) return std::nullopt;
        const bool isWanted = header.type == selector.type && header.extendedType == selector.extendedType;
        // The index counts only boxes that match. For "trak[1]" the first "trak" compares 0 with 1
        // and raises the count, and the second one is returned.
        if (isWanted && index++ == selector.index)
            return Box{{range.start, range.start + std::min(size, available)},
                       range.start + header.GetHeaderSize()};
        range.start += std::min(size, available);
    }
    return std::nullopt;
}

}  // namespace

BoxPath BoxPath::Create(std::string_view text)
{
    BoxPath path;
    // The comparison includes the end of the text, so an empty text or a dot at the end yields an
    // empty part, which fails the whole path.
    for (std::size_t start = 0; start <= text.size();)
    {
        const std::size_t end = std::min(text.find('.', start), text.size());
        const auto selector = ParseSelector(text.substr(start, end - start));
        if (!selector) return {};
        path.selectors_.push_back(*selector);
        start = end + 1;
    }
    return path;
}

BoxPath BoxPath::operator+(const BoxPath& inner) const
{
    // An empty side means a failed parse. Joining it would give a shorter path that finds the
    // wrong box, so the failure is passed on.
    if (IsEmpty() || inner.IsEmpty()) return {};
    BoxPath path = *this;
    path.selectors_.insert(path.selectors_.end(), inner.selectors_.begin(), inner.selectors_.end());
    return path;
}

std::optional<std::uint64_t> Vyk::BMFFSeek(VYKStream& stream, const BoxPath& path)
{
    std::uint64_t size = 0;
    if (path.IsEmpty() || !stream.Size(size)) return std::nullopt;
    // The file is treated as a box without a header, so the first selector searches all of it.
    Box box{{0, size}, 0};
    try
    {
        for (const BoxPath::Selector& selector : path.GetSelectors())
        {
            const auto inner = FindBox(stream, {box.contentStart, box.end}, selector);
            if (!inner) return std::nullopt;
            box = *inner;
        }
    }
    catch (const std::ios_base::failure& error)
    {
        // Only a damaged header or a failed read is logged here; a box that is not there gives an
        // empty result silently.
        LogWarningFmt("{}: {}", "Vyk::BMFFSeek", error.what());
        return std::nullopt;
    }
    return box.start;
}

std::optional<std::uint64_t> Vyk::BMFFSeek(VYKStream& stream, std::string_view path)
{
    return BMFFSeek(stream, BoxPath::Create(path));
}
