/*
 * Works out which bytes of a TIFF file must stay where they are, which may be given up and where
 * new metadata may go. The file is treated as half-open ranges, taken from old tables and values,
 * from image data and from markers at the limits, and sorted for one sweep from front to back.
 * FindFixedEnd gives the lowest limit, ComputeMinEditableOffset and FindUnknownDataEnd can raise
 * it, and FindPadding, FindUnusedPlaces and JoinPlaces describe room below it. The two Select
 * functions take an old place if the new content fits there, and the append position otherwise.
 * Nothing is remembered between calls, but the searches move the position of the input stream.
 */
#include "Metadata/Tiff/TiffSlots.h"

#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Tiff/TiffValues.h"

#include <algorithm>
#include <iterator>
#include <limits>
#include <string>
#include <utility>

namespace
{

/// Answers how many of the ranges share bytes with another one.
class RangeCounter
{
public:
    void Add(const TiffRange& range)
    {
        // An empty range shares no byte, yet CountSharing would count one that lies inside another
        // range, so it is left out here.
        if (range.begin >= range.end) return;
        begins_.push_back(range.begin);
        ends_.push_back(range.end);
    }
    // Must run after the last Add and before the first CountSharing, whose binary searches need
    // both lists in order. Sorting the lists apart from each other is fine, because only the
    // numbers of begins and ends matter, not which belong together.
    void Sort()
    {
        std::ranges::sort(begins_);
        std::ranges::sort(ends_);
    }
    std::ptrdiff_t CountSharing(const TiffRange& range) const
    {
        // Whatever begins before the end of the range and has not ended by its beginning overlaps
        // it. With [0, 8), [8, 20) and [16, 30) added, asking for [16, 30) finds three begins
        // below 30 and one end up to 16, so two ranges: itself and [8, 20). Ranges that merely
        // touch do not count.
        const auto begunBeforeEnd = std::ranges::lower_bound(begins_, range.end) - begins_.begin();
        const auto endedBeforeBegin = std::ranges::upper_bound(ends_, range.begin) - ends_.begin();
        return begunBeforeEnd - endedBeforeBegin;
    }

private:
    std::vector<std::uint64_t> begins_;
    std::vector<std::uint64_t> ends_;
};

/// The place of a table or value.
template <class Placement>
TiffRange RangeOf(const Placement& placement)
{
    // The offset is widened before the addition, because a sum near 4 GiB would wrap in 32 bits
    // and put the end before the beginning.
    return {placement.offset, std::uint64_t{placement.offset} + placement.size};
}

/// Whether the value may hold offsets that count from the start of the file.
bool MayHoldOffsets(const VYKPropertyID& path)
{
    // Compares the last tag number instead of the whole path, so callers may pass the tag of a
    // value in whichever directory it lies. Moving such a value would leave its inner offsets
    // pointing to the wrong bytes.
    return path.GetTag() == Vyk::kMakerNoteDirectory.GetTag() ||
           path.GetTag() == Tags::kDngPrivateData.GetTag();
}

bool PointsToUnknownData(const VYKPropertyItem& item)
{
    const VYKPropertyID& path = item.path;
    switch (path.GetTag())
    {
        // The structure reader follows these pointers at their usual paths, so what they lead to
        // has placements. The same tag number at another path is not followed, and the place of
        // its data stays unknown.
        case TagNumber::kSubIfds: return path.GetDepth() != 2;
        case Vyk::kExifDirectory.GetTag(): return path != Vyk::kExifDirectory;
        case Vyk::kGpsDirectory.GetTag(): return path != Vyk::kGpsDirectory;
        case Vyk::kInteroperabilityDirectory.GetTag(): return path != Vyk::kInteroperabilityDirectory;
        // A value this short fits into the entry itself and is taken for a pointer; a longer one
        // is the data and has a place of its own.
        case Tags::kDngPrivateData.GetTag(): return item.size <= kInlineSize;
        case 400:    // GlobalParametersIFD
        case 519:    // JPEGQTables
        case 520:    // JPEGDCTables
        case 521:    // JPEGACTables
        case 50933:  // ExtraCameraProfiles
            return true;
        default: return false;
    }
}

/// All tables and values, and the other ranges, by their beginnings.
std::vector<TiffRange> SortRanges(const IfdPlacements& placements, std::vector<TiffRange> others)
{
    for (const auto& [path, directory] : placements)
    {
        others.push_back(RangeOf(directory));
        for (const auto& [tag, value] : directory.items)
            others.push_back(RangeOf(value));
    }
    // Sorted by beginning alone, so ranges may still overlap or lie within each other. A caller
    // that sweeps over them has to carry the furthest end so far instead of trusting the end of
    // the previous range.
    std::ranges::sort(others, {}, &TiffRange::begin);
    return others;
}

/// Whether any byte of the range is set. What cannot be read counts as data.
bool HoldsData(VYKStream& input, const TiffRange& range)
{
    constexpr std::uint64_t kBlockSize = 64 * 1024;
    // The range must not end before it begins, or the unsigned difference would wrap.
    std::vector<std::uint8_t> block(std::min(range.end - range.begin, kBlockSize));
    if (!input.Seek(static_cast<std::int64_t>(range.begin), VYKStream::kFromStart)) return true;
    for (std::uint64_t position = range.begin; position < range.end; position += block.size())
    {
        // The last block shrinks to what is left: 150000 bytes are read as 65536, 65536 and 18928.
        // The stream is not sought again, since the blocks follow one another.
        block.resize(std::min<std::uint64_t>(block.size(), range.end - position));
        if (!input.ReadExactly(block.data(), block.size()) ||
            std::ranges::any_of(block, [](std::uint8_t byte) { return byte != 0; }))
            return true;
    }
    return false;
}

/// The end of the last JPEG image in the range. What is cut short or cannot be read ends with the range.
std::optional<std::uint64_t> FindPreviewEnd(VYKStream& input, const TiffRange& range)
{
    // The whole gap is held in memory, as both the first start marker and the last end marker are
    // needed.
    std::string bytes(range.end - range.begin, '\0');
    if (!input.Seek(static_cast<std::int64_t>(range.begin), VYKStream::kFromStart) ||
        !input.ReadExactly(bytes.data(), bytes.size()))
        return range.end;
    // Some cameras overwrite the first byte of their preview.
    const std::size_t start = bytes.find("\xD8\xFF");
    // Without an image nothing here is worth keeping, and the caller leaves its limit as it was.
    if (start == std::string::npos) return std::nullopt;
    const std::size_t end = bytes.rfind("\xFF\xD9");
    // The two bytes of the end marker belong to the image. In a gap at 1000 with the start marker
    // at 1 and the last end marker at 501, the result is 1503, and the bytes behind it are given
    // up.
    return end != std::string::npos && end > start ? range.begin + end + 2 : range.end;
}

}  // namespace

bool IsMetadataIfd(const VYKPropertyID& path)
{
    return std::ranges::find(kMetadataIfds, path) != kMetadataIfds.end();
}

// Looks among the values with a place of their own first, then among those inside the entries. No
// result means that neither map knows the tag.
std::optional<TiffItemPlacementInfo> FindValue(const IfdPlacementInfo& directory, const VYKPropertyID& tag)
{
    for (const auto* items : {&directory.items, &directory.inlineItems})
        if (const auto value = items->find(tag); value != items->end()) return value->second;
    return std::nullopt;
}

bool HasUnknownPointers(const VYKExif& exif, const IfdPlacements& placements)
{
    // The value of a damaged entry may begin in the EXIF block.
    bool hasPointer = std::ranges::any_of(placements, [](const auto& placement) {
        const auto& [path, directory] = placement;
        // A damaged entry counts if its value is too long for the entry, if its offset is low
        // enough for an EXIF block and if no placement tells where the value lies.
        return std::ranges::any_of(directory.unreadEntries, [&](const auto& unread) {
            const TiffField& entry = unread.second;
            return GetValueSize(entry) > kInlineSize && entry.valueOrOffset < kLongestJpegSegment &&
                   !FindValue(directory, path + entry.tag);
        });
    });
    if (hasPointer) return true;
    exif.EnumerateTags(VYKExif::kWithoutMakerNoteTags, [&](const VYKPropertyID& path, const VYKExif& store) {
        const VYKPropertyItem* item = nullptr;
        const bool isEntry = VYKExif_GetPropertyItemReference(&store, path, &item) && !item->isPrivate;
        // Overwritten for each tag visited, so a hit survives because the callback returns false
        // right after it and thereby ends the enumeration.
        hasPointer = isEntry && PointsToUnknownData(*item);
        return !hasPointer;
    });
    return hasPointer;
}

std::uint32_t FindUnknownDataEnd(VYKStream& input, std::uint32_t inputSize, std::uint32_t limit,
                                 const IfdPlacements& placements, KeepUnknownData keep)
{
    // Sweeps over the gaps between known ranges behind the limit. The empty range at the input
    // size closes the last gap. With limit 1000, one table at [1200, 1300) and an input of 2000
    // bytes, the gaps are [1000, 1200) and [1300, 2000). Data in the second raises the limit past
    // the table as well, since what is kept is one piece from the start of the file.
    std::uint64_t position = limit;
    for (const TiffRange& range : SortRanges(placements, {{inputSize, inputSize}}))
    {
        const TiffRange gap{position, range.begin};
        // A range may begin behind the end of a truncated input. Its gap is skipped, which also
        // keeps the cast to 32 bits below lossless.
        if (gap.end > gap.begin && gap.end <= inputSize && HoldsData(input, gap))
        {
            const auto end =
                keep == KeepUnknownData::All ? std::optional(gap.end) : FindPreviewEnd(input, gap);
            limit = static_cast<std::uint32_t>(end.value_or(limit));
        }
        position = std::max(position, range.end);
    }
    return limit;
}

std::vector<TiffRange> FindPadding(VYKStream& input, std::uint32_t limit, const IfdPlacements& placements,
                                   const std::vector<TiffRange>& imageData)
{
    constexpr std::uint64_t kShortestPadding = 256;  // a maker note may have a short value there
    std::vector<TiffRange> known = imageData;
    // Closes the last gap, so that padding right before the limit is found too.
    known.push_back({limit, limit});
    std::vector<TiffRange> padding;
    std::uint64_t position = kTiffHeaderSize;
    for (const TiffRange& range : SortRanges(placements, std::move(known)))
    {
        const std::uint64_t end = std::min<std::uint64_t>(range.begin, limit);
        // Written as a sum because the position may already lie behind the end, where a difference
        // would wrap.
        if (end >= position + kShortestPadding)
        {
            std::vector<std::uint8_t> bytes(end - position);
            const bool isRead = input.Seek(static_cast<std::int64_t>(position), VYKStream::kFromStart) &&
                                input.ReadExactly(bytes.data(), bytes.size());
            // The buffer starts out as zeros, so a failed read would look like padding if isRead
            // were not checked as well. The gap is not empty here, which front() requires.
            const bool isFilled = bytes.front() == 0 || bytes.front() == 0xFF;
            if (isRead && isFilled && std::ranges::count(bytes, bytes.front()) == std::ssize(bytes))
                padding.push_back({position + position % 2, end});
        }
        position = std::max(position, range.end);
    }
    return padding;
}

IfdPlacements RemoveSharedPlacements(IfdPlacements placements, const std::vector<TiffRange>& imageData)
{
    RangeCounter ranges;
    // The header counts as a neighbour, so that a table or value that claims to lie in it is never
    // offered for writing.
    ranges.Add({0, kTiffHeaderSize});
    for (const TiffRange& range : imageData)
        ranges.Add(range);
    for (const auto& [path, directory] : placements)
    {
        ranges.Add(RangeOf(directory));
        for (const auto& [tag, value] : directory.items)
            ranges.Add(RangeOf(value));
    }
    ranges.Sort();
    // A table or value finds itself in the count, so one is normal and two mean company. The
    // counter keeps its own copy of the ranges: the loop below may change the placements, and
    // still both partners of an overlap are dropped.
    const auto isShared = [&](const auto& placement) { return ranges.CountSharing(RangeOf(placement)) > 1; };
    for (auto& [path, directory] : placements)
    {
        // The directory stays in the map for the sake of its values, but an old table of size zero
        // has no room for a new one in SelectIfdPosition.
        if (isShared(directory)) directory.size = 0;
        std::erase_if(directory.items, [&](const auto& entry) { return isShared(entry.second); });
    }
    return placements;
}

std::vector<TiffRange> FindUnusedPlaces(const IfdPlacements& placements, std::vector<TiffRange> written,
                                        std::uint32_t limit)
{
    IfdPlacements old;
    IfdPlacements fixed;
    for (const auto& [path, directory] : placements)
        (IsMetadataIfd(path) ? old : fixed).emplace(path, directory);
    // The header and everything from the limit on count as used, so no place can reach into them.
    written.insert(written.end(), {{0, kTiffHeaderSize}, {limit, std::numeric_limits<std::uint64_t>::max()}});
    const std::vector<TiffRange> used = SortRanges(fixed, std::move(written));
    std::vector<TiffRange> unused;
    auto next = used.begin();
    std::uint64_t usedEnd = 0;
    for (const TiffRange& range : SortRanges(old, {}))
    {
        // Takes in the used ranges that begin no later than the first byte that could be free.
        // With an old range [100, 200) and used ones [90, 120) and [150, 160), usedEnd becomes 120
        // and the place is [120, 150); the bytes from 160 on are not offered. The iterator need
        // not go back, because the old ranges come in order of their beginnings.
        for (; next != used.end() && next->begin <= std::max(range.begin, usedEnd); ++next)
            usedEnd = std::max(usedEnd, next->end);
        const TiffRange rest{std::max(range.begin, usedEnd),
                             next == used.end() ? range.end : std::min(range.end, next->begin)};
        if (rest.begin < rest.end) unused.push_back(rest);
    }
    return unused;
}

IfdPlacements FindMovablePlacements(IfdPlacements placements, std::uint32_t limit)
{
    std::erase_if(placements, [](const auto& entry) { return !IsMetadataIfd(entry.first); });
    for (auto& [path, directory] : placements)
    {
        // What ends behind the limit is not among the bytes that are kept, so its old place cannot
        // be counted on.
        if (RangeOf(directory).end > limit) directory.size = 0;
        std::erase_if(directory.items, [limit](const auto& entry) {
            return MayHoldOffsets(entry.first) || RangeOf(entry.second).end > limit;
        });
    }
    return placements;
}

std::vector<TiffRange> JoinPlaces(const IfdPlacements& placements, std::vector<TiffRange> padding)
{
    std::vector<TiffRange> joined;
    // A single byte between two places is taken in, as it can be mere alignment: [100, 105) and
    // [106, 120) become [100, 120).
    for (const TiffRange& range : SortRanges(placements, std::move(padding)))
    {
        // Values start at even offsets.
        if (!joined.empty() && range.begin <= joined.back().end + 1)
            joined.back().end = std::max(joined.back().end, range.end);
        else if (range.begin < range.end)
            joined.push_back({range.begin + range.begin % 2, range.end});
    }
    // Rounding up can leave nothing, as with [101, 102). Such a place is removed at the end and
    // not at once, because a following range may still extend it.
    std::erase_if(joined, [](const TiffRange& range) { return range.begin >= range.end; });
    return joined;
}

std::optional<std::uint32_t> ComputeMaxFixedOffset(const IfdPlacements& placements, const VYKExif& exif)
{
    const auto imageData = GetAllImageData(exif);
    return imageData ? FindFixedEnd(placements, *imageData) : std::nullopt;
}

std::optional<std::uint32_t> FindFixedEnd(const IfdPlacements& placements,
                                          const std::vector<TiffRange>& imageData)
{
    // Tables of the metadata directories are left out, since they are written anew. All other
    // tables and values count, and so do values with inner offsets wherever they lie. The sum is
    // kept in 64 bits, and an end that a TIFF offset cannot express gives no result.
    std::uint64_t end = kTiffHeaderSize;
    for (const TiffRange& range : imageData)
        end = std::max(end, range.end);
    for (const auto& [path, directory] : placements)
    {
        const bool isFixed = !IsMetadataIfd(path);
        if (isFixed) end = std::max(end, RangeOf(directory).end);
        for (const auto& [tag, value] : directory.items)
            if (isFixed || MayHoldOffsets(tag)) end = std::max(end, RangeOf(value).end);
    }
    if (end > std::numeric_limits<std::uint32_t>::max()) return std::nullopt;
    return static_cast<std::uint32_t>(end);
}

std::optional<std::uint32_t> ComputeMinEditableOffset(std::uint32_t inputSize, std::uint32_t maxFixedOffset,
                                                      const IfdPlacements& placements)
{
    // Finds the first byte from the fixed end on that an old movable table or value occupies. With
    // a fixed end of 5000, an input of 9000 and tables at 3000 and 6000 the result is 6000; the
    // table at 3000 lies among fixed data and is passed over. With no candidate it is the input
    // size.
    std::uint32_t minimum = inputSize;
    const auto consider = [&](std::uint32_t offset) {
        if (offset >= maxFixedOffset) minimum = std::min(minimum, offset);
    };
    for (const auto& [path, directory] : placements)
    {
        if (!IsMetadataIfd(path)) continue;
        consider(directory.offset);
        for (const auto& [tag, value] : directory.items)
            if (!MayHoldOffsets(tag)) consider(value.offset);
    }
    return minimum;
}

std::uint32_t SelectIfdPosition(const VYKPropertyID& directory, std::uint32_t appendPosition,
                                std::uint64_t tableSize, std::uint32_t copyLimit,
                                const IfdPlacements& placements)
{
    const auto found = placements.find(directory);
    // The old table must be large enough and end within the copied bytes. The table size has 64
    // bits, so the sum cannot wrap.
    const bool fits = found != placements.end() && found->second.size >= tableSize &&
                      found->second.offset + tableSize <= copyLimit;
    return fits ? found->second.offset : appendPosition;
}

std::uint32_t SelectTagDataPosition(std::uint32_t valueSize, std::uint32_t appendPosition,
                                    std::uint32_t copyLimit,
                                    const std::optional<TiffItemPlacementInfo>& oldPlacement)
{
    // The same rule as for tables; a tag that had no place before goes to the append position.
    const bool fits =
        oldPlacement && oldPlacement->size >= valueSize && RangeOf(*oldPlacement).end <= copyLimit;
    return fits ? oldPlacement->offset : appendPosition;
}
