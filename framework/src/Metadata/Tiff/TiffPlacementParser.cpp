/*
 * Reads a TIFF structure and notes where its tables and values lie, so that a writer can use their
 * places again. ParseDirectory goes through a table, lets ParseEntry store the values and follow
 * pointers, and collects the places by path in placements_. It is strict, since what is missed
 * here could be lost in writing: for a file, an unreadable entry fails the directory, while for an
 * EXIF block it may be kept as an unread entry under its number.
 */
#include <Vyk/Metadata/Tiff/TiffPlacementParser.h>
#include <Vyk/Metadata/Tiff/TiffUpdate.h>

#include "Foundation/Log/FileLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Tiff/PixelTags.h"
#include "Metadata/Tiff/TiffSlots.h"
#include "Metadata/Tiff/TiffTable.h"
#include "Metadata/Tiff/TiffValues.h"

#include <algorithm>
#include <map>
#include <vector>

namespace
{

constexpr std::uint32_t kDirectoryLimit = 32;

/// Records where the value of an entry lies, in place of an earlier one.
void RecordPlace(const VYKPropertyID& path, const TiffField& entry, std::size_t number,
                 IfdPlacementInfo& directory)
{
    const auto size = static_cast<std::uint32_t>(GetValueSize(entry));
    // The value sits in the entry itself, so its place follows from the table's offset and the
    // entry's number. In a table at 8, entry 2 starts at 8 + 2 + 2 * 12 = 34 and its value at 42.
    const auto inlineOffset = static_cast<std::uint32_t>(GetTiffValuePosition(directory.offset, number));
    // Both maps are cleared, because an earlier entry of the same tag may have been long where
    // this one is short, or the reverse.
    directory.items.erase(path);
    directory.inlineItems.erase(path);
    if (size > kInlineSize)
        directory.items[path] = {entry.valueOrOffset, size};
    else
        directory.inlineItems[path] = {inlineOffset, size};
}

}  // namespace

TiffParserBase::TiffParserBase(VYKStream& stream, VYKExif& exif, TiffSource source)
    : TiffStructureReader("TiffParserBase", kDirectoryLimit, stream, exif), source_(source)
{
}

bool TiffParserBase::ParseTiff()
{
    const ChainResult result = ParseChain();
    if (result == ChainResult::DirectoryFailed)
        Vyk::LogErrorFmt("{}: Failed to parse directory.", VYK_FUNCTION);
    return result == ChainResult::Complete;
}

bool TiffParserBase::ParseDirectory(const VYKPropertyID& directory, std::uint32_t* nextLink)
{
    Table table;
    if (ReadTable(directory, table) != TableResult::Read) return false;

    IfdPlacementInfo placement;
    placement.offset = static_cast<std::uint32_t>(table.position);
    // Taken from the stated count, so that the place covers the whole table even if fewer entries
    // were read.
    placement.size = CalculateTiffTableSize(table.count);
    std::map<int, std::size_t> storedEntries;  // their numbers, by their tags
    std::size_t damagedCount = 0;
    std::map<int, std::vector<signed char>> pixelTags;
    for (std::size_t i = 0; i < table.entries.size(); ++i)
    {
        const TiffField& entry = table.entries[i];
        const VYKPropertyID path = directory + entry.tag;
        const bool isRead = ParseEntry(path, entry);
        if (!isRead && !MayStayUnread(path)) return false;
        // An entry without values passes ParseEntry but stores nothing, so it is kept in its raw
        // form like an unreadable one.
        if (!isRead || entry.count == 0)
        {
            placement.unreadEntries.emplace(i, entry);
            if (!IsEmptyValue(entry)) ++damagedCount;
        }
        else
        {
            // The last readable entry of a tag gets the place. If entries 3 and 5 share a tag,
            // entry 3 moves to the unread ones and 5 is recorded. An earlier pointer to a
            // directory is not kept.
            const auto [stored, isFirst] = storedEntries.try_emplace(entry.tag, i);
            if (!isFirst && !IsDirectoryPointer(path))
                placement.unreadEntries.emplace(stored->second, table.entries[stored->second]);
            stored->second = i;
            RecordPlace(path, entry, i, placement);
        }
        if (!DescribesPixels(directory, entry.tag)) continue;
        // Only the last one would be written again, and readers take the first.
        const auto value = entry.count > 0 ? exif_.GetRawTagValue(path) : std::vector<signed char>();
        // An empty entry compares as an empty value, so it also conflicts with a filled one of the
        // same tag.
        if (pixelTags.try_emplace(entry.tag, value).first->second != value)
            return Vyk::FailFmt("{}: Tag {} is listed twice, with different values.", VYK_FUNCTION,
                                path.ToString());
    }
    // Tags that readers still find in the remains would get lost.
    if (table.IsMostlyDamaged(damagedCount))
        return Vyk::FailFmt("{}: Most entries of {} are damaged.", VYK_FUNCTION, directory.ToString());
    if (!ReadNextLink(directory, table, nextLink)) return false;
    placement.nextIfdOffset = table.nextLink.value_or(0);
    // Entered after all checks have passed, so a directory that fails leaves no places of its own.
    // Those it points to were entered before it, during the loop.
    placements_[directory] = std::move(placement);
    return true;
}

bool TiffParserBase::ParseEntry(const VYKPropertyID& path, const TiffField& entry)
{
    constexpr const char* kOperation = "TiffParserBase::ParseDirectory";
    if (!ValidateEntry(path, entry))
        return Vyk::MissFmt("{}: Bad tag entry {}.", kOperation, path.ToString());
    if (entry.count == 0) return true;
    const VYKPropertyItem* item = nullptr;
    // A failure here or in a pointed directory does not decide alone: the caller asks
    // MayStayUnread whether to go on.
    if (!Afford(entry) || !StoreValue(path, entry, item))
        return Vyk::FailFmt("{}: failed to process tag {}.", kOperation, path.ToString());
    if (!IsDirectoryPointer(path) || ParsePointedDirectories(*item)) return true;
    return Vyk::FailFmt("{} : Failed to parse SubIFD {}.", kOperation, path.ToString());
}

bool TiffParserBase::MayStayUnread(const VYKPropertyID& path)
{
    // Half of a directory would be written again as the whole.
    const bool isHalfRead = IsMetadataIfd(path) && !GetIfdTags(exif_, path).empty();
    // Has to come before the removal below, which is meant for a directory of which nothing was
    // read.
    if (source_ == TiffSource::File || isHalfRead) return false;
    // The pointer was stored before its directory failed. Left in the exif, it would name a
    // directory that has no tags there.
    if (IsDirectoryPointer(path)) exif_.RemoveTag(path);
    return true;
}
