#include "Metadata/MakerNotes/MakerNoteLayout.h"

#include <Vyk/Foundation/Memory/ByteOrder.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/CurrentMakerNoteParsers.h"
#include "Metadata/MakerNotes/MakerNoteFactory.h"
#include "Metadata/MakerNotes/MovableMakerNote.h"
#include "Metadata/Tiff/TiffValues.h"

#include <algorithm>
#include <functional>
#include <iterator>

namespace
{

constexpr std::size_t kMaximumEntries = 512;
constexpr std::int64_t kCountSize = 2;
constexpr std::int64_t kEntrySize = 12;
constexpr std::size_t kLinkSize = 4;

/// The values of the first directory that are no part of its table.
struct MainDirectory
{
    std::size_t tableEnd = 0;
    std::vector<TiffField> values = {};
};

/// Without its codec, a directory is known by entries whose types all exist.
MainDirectory FindMainDirectory(std::span<const std::uint8_t> note)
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

/// The places of the first directory's values, for any brand whose offsets count from the start of the file.
std::vector<TiffRange> FindOuterValues(std::span<const std::uint8_t> note, std::uint64_t offset)
{
    const MainDirectory found = FindMainDirectory(note);
    if (found.values.empty()) return {};
    // The offsets of a maker note that was moved name bytes of others. Those of one in its place lead to the
    // end of the table first, with or without a link of 0 between them.
    const auto link = note.subspan(found.tableEnd, std::min(kLinkSize, note.size() - found.tableEnd));
    const std::size_t linkSize = std::ranges::any_of(link, std::identity()) ? 0 : link.size();
    if (std::ranges::min(found.values, {}, &TiffField::valueOrOffset).valueOrOffset !=
        offset + found.tableEnd + linkSize)
        return {};
    std::vector<TiffRange> places;
    for (const TiffField& value : found.values)
        places.push_back({value.valueOrOffset, value.valueOrOffset + GetValueSize(value)});
    return places;
}

/// The places of all tables and values in the block, as the codec of the camera finds them.
std::vector<TiffRange> FindKnownValues(std::span<std::uint8_t> block, const TiffRange& place,
                                       const VYKExif& exif)
{
    const Vyk::MakerNoteIdentifier camera(exif);
    VYKExifLocal scratch;
    scratch.SetTagValue(Tags::kParsedMakerNoteOffset, Vyk::Value(static_cast<std::uint32_t>(place.begin)));
    const auto codec = Vyk::CallAndLogExceptions(__func__, [&] {
        return GetCurrentMakerNoteParsers().GetCodec(camera,
                                                     FindBodyTypeByMakeAndModel(camera.make, camera.model),
                                                     Vyk::ChooseMakerNoteCodec(camera), scratch);
    });
    auto* const movable = codec ? dynamic_cast<VYKMakerNoteCodec_Movable*>(codec->get()) : nullptr;
    if (!movable) return {};
    std::vector<TiffRange> places =
        movable->FindPlaces(block, static_cast<std::uint32_t>(place.end - place.begin));
    for (TiffRange& found : places)
        found = {place.begin + found.begin, place.begin + found.end};
    return places;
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

std::vector<TiffRange> FindValuesBehindMakerNote(VYKStream& stream, const TiffRange& place,
                                                 const VYKExif& exif)
{
    const std::uint64_t size = place.end - place.begin;
    std::vector<std::uint8_t> block(size + kLongestMakerNoteRest);
    std::uint64_t readCount = 0;
    if (!stream.Read(block.data(), block.size(), readCount) || readCount < size) return {};
    block.resize(readCount);

    std::vector<TiffRange> values = FindOuterValues(std::span(block).first(size), place.begin);
    std::ranges::copy(FindKnownValues(block, place, exif), std::back_inserter(values));
    std::erase_if(values, [&](const TiffRange& value) { return value.end <= place.end; });
    for (TiffRange& value : values)
        value.begin = std::max(value.begin, place.end);
    return values;
}
