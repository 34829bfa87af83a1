/*
 * Writes changed metadata into an existing TIFF structure while the image data stays in place.
 * Write first gives the metadata directories their positions, then writes values and tables, and
 * at last repairs or clears what the old layout left behind. A value stays, reuses its old place,
 * goes into padding or is appended behind copyLimit_, depending on OldPlaces and on whether the
 * old places are fully known. input_ has to keep the old bytes while output_ changes, because
 * unchanged values are recognized by comparing with it.
 */
#include "Metadata/Tiff/TiffMetadataWriter.h"

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Tiff/TiffSlots.h"
#include "Metadata/Tiff/TiffValues.h"

#include <algorithm>
#include <cstring>
#include <limits>
#include <utility>

namespace
{

constexpr std::uint64_t kLargestOffset = std::numeric_limits<std::uint32_t>::max();
constexpr const char* kOperation = "UpdateIfdTree";
constexpr std::uint64_t kLongestShortValue = 1024;

std::optional<TiffItemPlacementInfo> FindPlacement(const IfdPlacements& placements,
                                                   const VYKPropertyID& directory, const VYKPropertyID& tag)
{
    const auto table = placements.find(directory);
    return table == placements.end() ? std::nullopt : FindValue(table->second, tag);
}

}  // namespace

TiffMetadataWriter::TiffMetadataWriter(VYKStream& input, VYKStream& output, const VYKExif& exif,
                                       bool machineByteOrder, const IfdPlacements& placements,
                                       const std::vector<TiffRange>& imageData, std::uint32_t copyLimit,
                                       OldPlaces oldPlaces)
    : input_(input),
      output_(output),
      exif_(exif),
      machineByteOrder_(machineByteOrder),
      placements_(placements),
      imageData_(imageData),
      copyLimit_(copyLimit),
      isRepacked_(oldPlaces == OldPlaces::Repack),
      knowsAllPlaces_(!HasUnknownPointers(exif, placements)),
      appendPosition_(std::uint64_t{copyLimit} + copyLimit % 2)
{
    // What an unknown pointer leads to could lie anywhere, so then no old place is reused and new
    // bytes are appended.
    if (!knowsAllPlaces_ || oldPlaces == OldPlaces::Keep) return;
    reusablePlacements_ = RemoveSharedPlacements(placements, imageData);
    if (oldPlaces == OldPlaces::ReuseWithPadding)
        padding_ = FindPadding(input, copyLimit, placements, imageData);
    if (!isRepacked_) return;
    // The movable places are given up for reuse and joined with the padding to form rooms.
    // repackedPlacements_ remembers them, so that WriteValue moves even unchanged values out of
    // them.
    repackedPlacements_ = FindMovablePlacements(std::exchange(reusablePlacements_, {}), copyLimit);
    padding_ = JoinPlaces(repackedPlacements_, FindPadding(input, copyLimit, placements, imageData));
}

// Takes the first room with enough space, or else the end of the structure. When repacking, a long
// value is cut from the back and leaves sizeOfShortValues_ bytes free in front: in a room from 100
// to 4000 with 300 bytes for short values, 2001 bytes take 2002, which fits as 100 + 300 + 2002 is
// 2402, and begin at 1998.
std::uint32_t TiffMetadataWriter::TakeRoom(std::uint64_t size)
{
    const std::uint64_t evenSize = size + size % 2;
    const bool isBehindShortValues = isRepacked_ && size > kLongestShortValue;
    const std::uint64_t skipped = isBehindShortValues ? sizeOfShortValues_ : 0;
    const auto padding = std::ranges::find_if(
        padding_, [&](const TiffRange& range) { return range.begin + skipped + evenSize <= range.end; });
    if (isBehindShortValues && padding != padding_.end())
    {
        padding->end -= padding->end % 2 + evenSize;
        return static_cast<std::uint32_t>(padding->end);
    }
    std::uint64_t& begin = padding == padding_.end() ? appendPosition_ : padding->begin;
    return static_cast<std::uint32_t>(std::exchange(begin, begin + evenSize));
}

void TiffMetadataWriter::ReserveRoom(std::uint64_t size)
{
    const auto fits = [size](const TiffRange& room) { return room.begin + size <= room.end; };
    // If no room can hold the short values together, one is made at the end, and appendPosition_
    // moves past it.
    if (std::ranges::any_of(padding_, fits)) return;
    padding_.push_back({appendPosition_, appendPosition_ + size});
    appendPosition_ += size;
}

std::optional<std::uint32_t> TiffMetadataWriter::Write()
{
    // Clearing comes first, since tables and values are written into these rooms afterwards.
    if (isRepacked_ && !std::ranges::all_of(padding_, [&](const TiffRange& room) { return Clear(room); }))
        return std::nullopt;
    // The tables must have their positions before a value is written, because pointer tags and
    // links to the next directory hold them.
    for (const VYKPropertyID& directory : kMetadataIfds)
        if (!PlaceTable(directory)) return std::nullopt;
    for (const auto& [directory, table] : tables_)
        for (const VYKPropertyID& tag : table.tags)
            if (const std::uint32_t size = exif_.GetTagBytesCount(tag); size <= kLongestShortValue)
                sizeOfShortValues_ += size + size % 2;
    if (isRepacked_) ReserveRoom(sizeOfShortValues_);
    const auto main = tables_.find(Vyk::kMainDirectory);
    if (main == tables_.end()) return Vyk::FailFmt<std::nullopt>("{}: No IFD offset found.", kOperation);
    for (const auto& [directory, table] : tables_)
        if (!WriteTable(directory, table)) return std::nullopt;
    // These steps need the finished layout: KeepOutside the size of the output, ClearOldPlaces the
    // places taken by tables and values.
    if (!CutBadLinks() || !KeepOutside() || !ClearOldPlaces() || !WriteSubImagePackets()) return std::nullopt;
    // The header is not written here; the caller gets the position of the first directory.
    return main->second.position;
}

// An unknown pointer could lead into a place that seems unused, so then nothing is cleared. The
// image data and the places in usedSizes_ count as used.
bool TiffMetadataWriter::ClearOldPlaces()
{
    if (!knowsAllPlaces_) return true;
    std::vector<TiffRange> written = imageData_;
    for (const auto& [offset, size] : usedSizes_)
        written.push_back({offset, offset + size});
    return std::ranges::all_of(FindUnusedPlaces(placements_, std::move(written), copyLimit_),
                               [this](const TiffRange& range) { return Clear(range); });
}

// The directories of sub-images are not rewritten, so their XMP packets are changed in place: one
// whose new size differs keeps its old bytes.
bool TiffMetadataWriter::WriteSubImagePackets()
{
    return std::ranges::all_of(placements_, [this](const auto& placement) {
        const VYKPropertyID tag = placement.first + Tags::kXmpPacket.GetTag();
        const auto old = placement.second.items.find(tag);
        const VYKPropertyItem* item = nullptr;
        if (IsMetadataIfd(placement.first) || old == placement.second.items.end() ||
            !VYKExif_GetPropertyItemReference(&exif_, tag, &item) || item->size != old->second.size ||
            IsUnchanged(tag, old->second))
            return true;
        return output_.Seek(old->second.offset, VYKStream::kFromStart) &&
               WriteTagValue(output_, *item, machineByteOrder_);
    });
}

bool TiffMetadataWriter::Clear(const TiffRange& range)
{
    const std::vector<std::uint8_t> zeros(range.end - range.begin);
    return output_.Seek(static_cast<std::int64_t>(range.begin), VYKStream::kFromStart) &&
           output_.WriteExactly(zeros.data(), zeros.size());
}

TiffMetadataWriter::Table TiffMetadataWriter::FindEntries(const VYKPropertyID& directory) const
{
    Table table{GetIfdTags(exif_, directory)};
    const auto old = placements_.find(directory);
    if (old != placements_.end() && exif_.HasTag(directory)) table.unreadEntries = old->second.unreadEntries;
    std::map<int, bool> isObsolete;  // by the tags
    // An unread entry is dropped once its tag has a new value: if the tag was also read, when that
    // value changed, otherwise when the tag now exists. The answer is kept by tag, as repeated
    // entries share it and the comparison reads the input.
    std::erase_if(table.unreadEntries, [&](const auto& entry) {
        const auto [answer, isNew] = isObsolete.try_emplace(entry.second.tag);
        if (!isNew) return answer->second;
        const VYKPropertyID tag = directory + entry.second.tag;
        const auto place = FindPlacement(placements_, directory, tag);
        return answer->second = place ? !IsUnchanged(tag, *place) : exif_.HasTag(tag);
    });
    return table;
}

bool TiffMetadataWriter::PlaceTable(const VYKPropertyID& directory)
{
    // An empty directory is left out, with the tag that points to it, unless the header does.
    Table table = FindEntries(directory);
    std::erase_if(table.tags, [&](const VYKPropertyID& tag) {
        return IsMetadataIfd(tag) && FindEntries(tag).GetSize() == 0;
    });
    const std::size_t count = table.GetSize();
    if (count == 0 && directory != Vyk::kMainDirectory) return true;
    if (count > std::numeric_limits<std::uint16_t>::max())
        return Vyk::FailFmt("{}: Too many tags in IFD (tagCount={}).", "WriteIfdTagCount", count);
    if (appendPosition_ > kLargestOffset) return false;
    const auto appendPosition = static_cast<std::uint32_t>(appendPosition_);
    const std::uint32_t size = CalculateTiffTableSize(static_cast<std::uint16_t>(count));
    table.position = SelectIfdPosition(directory, appendPosition, size, copyLimit_, reusablePlacements_);
    // Getting appendPosition back means that no old place was chosen; TakeRoom may still find
    // padding before it appends.
    if (table.position == appendPosition) table.position = TakeRoom(size);
    usedSizes_[table.position] = size;
    tables_[directory] = std::move(table);
    return true;
}

bool TiffMetadataWriter::WriteTable(const VYKPropertyID& directory, const Table& table)
{
    std::vector<TiffField> entries;
    for (const VYKPropertyID& tag : table.tags)
    {
        const VYKPropertyItem* item = nullptr;
        if (!VYKExif_GetPropertyItemReference(&exif_, tag, &item) ||
            !WriteValue(directory, *item, entries.emplace_back()))
            return Vyk::FailFmt("{}: failed to dump tag {} value.", kOperation, tag.ToString());
    }
    for (const auto& [number, entry] : table.unreadEntries)
    {
        // Some readers give up a directory that begins with an unknown type.
        const bool hasType = VYKPropertyType_GetSize(entry.type) > 0;
        const auto sorted = std::ranges::upper_bound(entries, entry.tag, {}, &TiffField::tag);
        const auto old = entries.begin() + static_cast<std::ptrdiff_t>(std::min(number, entries.size()));
        const bool isRepeated = exif_.HasTag(directory + entry.tag);
        // TIFF wants ascending tags: an unread entry goes behind the smaller ones and, if its tag
        // was read too, right before that entry. One of unknown type keeps its old index, or goes
        // last if the table became shorter.
        entries.insert(hasType ? sorted - isRepeated : old, entry);
    }
    std::uint64_t position = std::uint64_t{table.position} + kTiffCountSize;
    for (const TiffField& entry : entries)
    {
        const bool isRead = exif_.HasTag(directory + entry.tag);
        const bool isInline = GetValueSize(entry) <= kInlineSize;
        // Noted for KeepOutside, which may have to change the entry once the final size is known.
        // The third entry of a table at 100 lies at 100 + 2 + 2 * 12 = 126.
        if (isRead ? isInline && entry.tag == TagNumber::kJpegOffset : !isInline)
            outsideEntries_[position] = entry;
        position += kTiffEntrySize;
    }
    if (output_.Seek(table.position, VYKStream::kFromStart) &&
        WriteTiffTable(output_, entries, FindNextLink(directory), machineByteOrder_))
        return true;
    return Vyk::FailFmt("{}: Failed to write IFD {}.", kOperation, directory.ToString());
}

bool TiffMetadataWriter::WriteValue(const VYKPropertyID& directory, const VYKPropertyItem& item,
                                    TiffField& entry)
{
    if (const auto pointed = tables_.find(item.path); pointed != tables_.end())
    {
        entry = TiffField(static_cast<std::uint16_t>(item.path.GetTag()), kPropertyTypeLong, 1,
                          pointed->second.position);
        return true;
    }
    if (item.isPrivate || !item.holdsValue || item.isExcluded || !item.value)
        return Vyk::FailFmt("{}: Tag cannot be dumped.", "DumpTagValueInTiffTable");
    entry = TiffField(item);
    const std::uint64_t size = GetValueSize(entry);
    if (size <= kInlineSize) return SetInlineValue(entry, item, machineByteOrder_);

    const auto old = FindPlacement(placements_, directory, item.path);
    // An unchanged value stays if it lies in the copied part and isn't being repacked. Its place
    // is still noted in usedSizes_, or ClearOldPlaces would take it for unused.
    if (old && old->offset + size <= copyLimit_ &&
        !FindPlacement(repackedPlacements_, directory, item.path) && IsUnchanged(item.path, *old))
    {
        entry.valueOrOffset = old->offset;
        usedSizes_[old->offset] = size;
        return true;
    }
    if (appendPosition_ > kLargestOffset) return false;
    const auto appendPosition = static_cast<std::uint32_t>(appendPosition_);
    entry.valueOrOffset = SelectTagDataPosition(static_cast<std::uint32_t>(size), appendPosition, copyLimit_,
                                                FindPlacement(reusablePlacements_, directory, item.path));
    const bool isAppended = entry.valueOrOffset == appendPosition;
    if (isAppended) entry.valueOrOffset = TakeRoom(size);
    usedSizes_[entry.valueOrOffset] = size;
    // Padding is written only in new room; in a reused place the next byte may belong to something
    // else.
    return output_.Seek(entry.valueOrOffset, VYKStream::kFromStart) &&
           WriteTagValue(output_, item, machineByteOrder_) && (!isAppended || WritePadding(output_, size));
}

// Compares the bytes as they would be written, so the same number in another byte order counts as
// changed, and so do old bytes that can't be read. The sizes are compared first, which keeps a
// damaged old size from setting the size of the buffer.
bool TiffMetadataWriter::IsUnchanged(const VYKPropertyID& tag, const TiffItemPlacementInfo& old) const
{
    const VYKPropertyItem* item = nullptr;
    VYKMutableStreamBuffer value;
    if (!VYKExif_GetPropertyItemReference(&exif_, tag, &item) || item->size != old.size ||
        !WriteTagValue(value, *item, machineByteOrder_))
        return false;
    std::vector<std::uint8_t> oldValue(old.size);
    return input_.Seek(old.offset, VYKStream::kFromStart) && input_.ReadExactly(oldValue.data(), old.size) &&
           std::memcmp(oldValue.data(), value.GetBuffer(), old.size) == 0;
}

std::uint32_t TiffMetadataWriter::FindNextLink(const VYKPropertyID& directory) const
{
    const VYKPropertyID next = directory.GetParent() + (directory.GetTag() + 1);
    if (const auto table = tables_.find(next); table != tables_.end()) return table->second.position;
    // A thumbnail that was removed leaves the chain to the images behind it, which stayed in their places.
    const bool isRemoved = IsMetadataIfd(next) && placements_.contains(next);
    // If directory 1 was removed, its old link leads directory 0 on to 2.
    const auto old = placements_.find(isRemoved ? next : directory);
    const std::uint32_t link = old == placements_.end() ? 0 : old->second.nextIfdOffset;
    return LeadsAstray(link) ? 0 : link;
}

// True for a link past the end of the old file, and for one to the old position of a directory
// written anew, which may have moved. If the file size can't be found, the link counts as astray
// too.
bool TiffMetadataWriter::LeadsAstray(std::uint32_t link) const
{
    std::uint64_t inputSize = 0;
    if (!input_.Size(inputSize) || link >= inputSize) return true;
    return std::ranges::any_of(tables_, [&](const auto& entry) {
        const auto old = placements_.find(entry.first);
        return old != placements_.end() && old->second.offset == link;
    });
}

bool TiffMetadataWriter::KeepOutside()
{
    std::uint64_t oldSize = 0;
    std::uint64_t newSize = 0;
    if (!input_.Size(oldSize) || !output_.Size(newSize)) return false;
    return std::ranges::all_of(outsideEntries_, [&](const auto& positioned) {
        auto [position, entry] = positioned;
        const std::uint64_t size = GetValueSize(entry);
        // Entries that pointed past the end of the old file must not point into new bytes. If the
        // file grows from 1000 to 1200, an offset of 1050 becomes 1250. If it shrinks to 900, the
        // sum wraps around to 950, again 50 behind the end.
        const std::uint64_t growth = newSize - oldSize;
        // A value that begins inside but ran over the end gets a larger count instead: 150 single
        // bytes at 900 would now end at 1050, within the 1200, so 201 more make them end at 1251.
        if (entry.valueOrOffset >= oldSize)
            entry.valueOrOffset += static_cast<std::uint32_t>(growth);
        else if (size > kInlineSize && entry.valueOrOffset + size <= newSize)
            entry.count += static_cast<std::uint32_t>(growth / VYKPropertyType_GetSize(entry.type) + 1);
        else
            return true;
        return output_.Seek(static_cast<std::int64_t>(position), VYKStream::kFromStart) &&
               WriteTiffEntry(output_, entry, machineByteOrder_);
    });
}

bool TiffMetadataWriter::CutBadLinks()
{
    constexpr std::uint32_t kNoLink = 0;
    // Many cameras leave out the link, and a value begins in its place.
    return std::ranges::all_of(RemoveSharedPlacements(placements_, imageData_), [&](const auto& entry) {
        const auto& [path, old] = entry;
        const bool hasLink = old.size > 0 && path != Vyk::kInteroperabilityDirectory;
        // Directories that are not rewritten still hold their old links, so a bad one is
        // overwritten in place: in a table of 30 bytes at 2000 it lies at 2026. Zero reads the
        // same in either byte order.
        return IsMetadataIfd(path) || !hasLink || !LeadsAstray(old.nextIfdOffset) ||
               (output_.Seek(std::int64_t{old.offset} + old.size - kTiffLinkSize, VYKStream::kFromStart) &&
                output_.WriteExactly(&kNoLink, kTiffLinkSize));
    });
}
