#include "Metadata/MakerNotes/MakerNoteLayout.h"

#include <Vyk/Foundation/Memory/ByteOrder.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Metadata/Tiff/TiffValues.h"

#include <algorithm>
#include <functional>

namespace
{

constexpr std::size_t kMaximumEntries = 512;
constexpr std::int64_t kCountSize = 2;
constexpr std::int64_t kEntrySize = 12;
constexpr std::size_t kLinkSize = 4;

/// The values of the first directory that are no part of its table.
struct OuterValues
{
    std::size_t tableEnd = 0;
    std::vector<TiffField> values = {};
};

/// Without its codec, a directory is known by entries whose types all exist.
OuterValues FindOuterValues(std::span<const std::uint8_t> note)
{
    constexpr std::size_t kFewestEntries = 3;
    constexpr std::int64_t kLongestHeader = 32;
    const auto hasType = [](const TiffField& entry) { return VYKPropertyType_GetSize(entry.type) > 0; };
    for (std::int64_t position = 0; position <= kLongestHeader; position += 2)
        for (const bool littleEndian : {true, false})
        {
            std::vector<TiffField> entries = ReadMakerNoteEntries(note, position, littleEndian);
            if (entries.size() < kFewestEntries || !std::ranges::all_of(entries, hasType)) continue;
            const std::size_t tableEnd = position + kCountSize + entries.size() * kEntrySize;
            std::erase_if(entries, [](const TiffField& entry) { return GetValueSize(entry) <= kInlineSize; });
            return {tableEnd, std::move(entries)};
        }
    return {};
}

}  // namespace

std::vector<TiffField> ReadMakerNoteEntries(std::span<const std::uint8_t> note, std::int64_t position,
                                            bool littleEndian)
{
    const auto size = static_cast<std::int64_t>(note.size());
    if (position < 0 || position > size - kCountSize) return {};
    const std::uint8_t* const table = note.data() + position;
    const std::size_t count = ReadWithByteOrder<std::uint16_t>(table, littleEndian);
    if (count > kMaximumEntries) return {};
    const auto available = static_cast<std::size_t>((size - position - kCountSize) / kEntrySize);
    std::vector<TiffField> entries(std::min(count, available));
    VYKStreamBuffer stream(table + kCountSize, entries.size() * kEntrySize);
    for (TiffField& entry : entries)
        DeserializeFromStream(stream, entry, littleEndian);
    return entries;
}

std::vector<TiffRange> FindValuesBehindMakerNote(std::span<const std::uint8_t> note, std::uint32_t offset)
{
    const OuterValues found = FindOuterValues(note);
    if (found.values.empty()) return {};
    // The offsets of a maker note that was moved name bytes of others. Those of one in its place lead to the
    // end of the table first, with or without a link of 0 between them.
    const auto link = note.subspan(found.tableEnd, std::min(kLinkSize, note.size() - found.tableEnd));
    const std::size_t linkSize = std::ranges::any_of(link, std::identity()) ? 0 : link.size();
    if (std::ranges::min(found.values, {}, &TiffField::valueOrOffset).valueOrOffset !=
        offset + found.tableEnd + linkSize)
        return {};

    const std::uint64_t noteEnd = std::uint64_t{offset} + note.size();
    std::vector<TiffRange> behind;
    for (const TiffField& value : found.values)
    {
        const std::uint64_t end = value.valueOrOffset + GetValueSize(value);
        if (end > noteEnd) behind.push_back({std::max<std::uint64_t>(value.valueOrOffset, noteEnd), end});
    }
    return behind;
}
