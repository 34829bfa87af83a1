#include "Metadata/MakerNotes/MovableMakerNote.h"

#include <Vyk/Foundation/Memory/ByteOrder.h>

#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/MakerNoteLayout.h"
#include "Metadata/Tiff/TiffValues.h"

#include <algorithm>
#include <functional>
#include <set>
#include <utility>

namespace
{

constexpr std::uint16_t kLittleEndianMark = 0x4949;
constexpr std::size_t kMaximumEntries = 512;
constexpr std::int64_t kCountSize = 2;
constexpr std::int64_t kEntrySize = 12;
constexpr std::int64_t kLinkSize = 4;
constexpr std::int64_t kValuePosition = 8;  ///< in an entry

bool BeginsWithTable(std::span<const std::uint8_t> data, bool littleEndian)
{
    if (data.size() < kCountSize) return false;
    const std::size_t count = ReadWithByteOrder<std::uint16_t>(data.data(), littleEndian);
    return count <= kMaximumEntries && count * kEntrySize <= data.size() - kCountSize;
}

/// What the offsets of the values count from, seen from the first directory. Programs that moved a maker note
/// may have left them as they were, so that its place is only a guess. Most cameras put the first value
/// behind the table, with or without a link of 0 between them, and the last one at the end of the maker note.
std::int64_t FindOrigin(const std::vector<TiffField>& values, std::int64_t tableEnd,
                        std::span<const std::uint8_t> note, std::optional<std::int64_t> place)
{
    const auto size = static_cast<std::int64_t>(note.size());
    const auto hasValue = [&](std::int64_t origin, auto&& isMeant) {
        return std::ranges::any_of(values, [&](const TiffField& value) {
            const std::int64_t start = value.valueOrOffset - origin;
            return isMeant(start, start + static_cast<std::int64_t>(GetValueSize(value)));
        });
    };
    const auto isLast = [=](std::int64_t, std::int64_t end) { return end == size; };
    const auto isCut = [=](std::int64_t start, std::int64_t end) { return start < size && end > size; };
    // What lies further away is no value of the maker note, wherever that is.
    const auto isOutside = [=](std::int64_t start, std::int64_t end) {
        return start < 2 * size && end > size;
    };

    const std::int64_t withoutLink =
        std::ranges::min(values, {}, &TiffField::valueOrOffset).valueOrOffset - tableEnd;
    const std::int64_t withLink = withoutLink - kLinkSize;
    const auto link = note.subspan(tableEnd, std::min(kLinkSize, size - tableEnd));
    const bool hasLink = std::ranges::none_of(link, std::identity());
    for (const std::int64_t origin :
         {place.value_or(withoutLink), hasLink ? withLink : withoutLink, withoutLink})
        if (origin <= withoutLink && hasValue(origin, isLast) && !hasValue(origin, isOutside)) return origin;

    // Others pad the end, or state a size that ends before their last values.
    if (place == withLink || (place == withoutLink && !hasLink)) return *place;
    if (!hasLink && hasValue(withoutLink, isOutside)) return withoutLink;
    if (!hasValue(withLink, isCut)) return withLink;
    return hasValue(withoutLink, isCut) ? place.value_or(withLink) : withoutLink;
}

}  // namespace

/// A copy of the maker note on its way to a new place.
struct VYKMakerNoteCodec_Movable::Move
{
    static constexpr std::size_t kMaximumDirectories = 64;

    std::vector<std::uint8_t> note;
    bool littleEndian;
    std::int64_t origin;    ///< what offsets count from; it may lie before the maker note
    std::int64_t distance;  ///< what is added to them
    std::set<std::int64_t> directories = {};
    std::map<VYKPropertyID, std::uint64_t> numbers = {};  ///< positions of those that stand in an entry
    std::vector<TiffRange> places = {};                   ///< of its tables and values

    struct PreviewPlace
    {
        std::uint64_t offsetPosition;  ///< of the number that tells it
        std::uint64_t sizePosition;
        std::uint32_t offset;
        std::uint32_t size;
        bool isInside;
    };

    std::optional<PreviewPlace> Find(const Preview& preview) const
    {
        const auto offset = numbers.find(preview.offset);
        const auto size = numbers.find(preview.size);
        if (offset == numbers.end() || size == numbers.end()) return std::nullopt;
        const std::uint32_t start = Read(offset->second);
        const std::uint32_t length = Read(size->second);
        return PreviewPlace{offset->second, size->second, start, length, Contains(origin + start, length)};
    }
    bool Contains(std::int64_t position, std::uint64_t size) const
    {
        return position >= 0 && size <= note.size() &&
               static_cast<std::uint64_t>(position) <= note.size() - size;
    }
    void AddPlace(std::int64_t position, std::uint64_t size)
    {
        const auto begin = static_cast<std::uint64_t>(position);
        places.push_back({begin, begin + size});
    }
    std::uint32_t Read(std::uint64_t position) const
    {
        return ReadWithByteOrder<std::uint32_t>(&note[position], littleEndian);
    }
    void Write(std::uint64_t position, std::uint32_t number)
    {
        CopyWithByteOrder<std::uint32_t>(&note[position], 1, &number, littleEndian);
    }
};

std::span<const std::uint8_t> VYKMakerNoteCodec_Movable::GetStoredNote() const
{
    const VYKPropertyItem* item = nullptr;
    const bool isStored = VYKExif_GetPropertyItemReference(&exif_, Vyk::kMakerNoteDirectory, &item);
    return isStored && item->value ? std::span<const std::uint8_t>(item->value, item->size)
                                   : std::span<const std::uint8_t>();
}

bool VYKMakerNoteCodec_Movable::NeedsOffsetCorrection() const
{
    const std::optional<MakerNoteHeader> header = FindHeader(GetStoredNote());
    return header && !header->origin;
}

bool VYKMakerNoteCodec_Movable::GetHeader(VYKStream& stream) const
{
    const std::span<const std::uint8_t> note = GetStoredNote();
    const std::optional<MakerNoteHeader> header = FindHeader(note);
    return !header || header->size == 0 || stream.WriteExactly(note.data(), header->size);
}

bool VYKMakerNoteCodec_Movable::ReadAndCheckHeader()
{
    const std::optional<MakerNoteHeader> header =
        FindHeader({current_, static_cast<std::size_t>(remaining_)});
    if (!header || !MoveCurrent(static_cast<int>(header->size))) return false;
    if (header->byteOrder != 0)
    {
        byteOrder_ = header->byteOrder;
        littleEndian_ = byteOrder_ == kLittleEndianMark;
        flags_ |= kByteOrderSettled;
    }
    // A mark may tell the order of the file around, or that of the table before a program wrote it anew.
    const std::span<const std::uint8_t> data(current_, static_cast<std::size_t>(remaining_));
    if (!BeginsWithTable(data, littleEndian_) && BeginsWithTable(data, !littleEndian_))
        flags_ &= ~kByteOrderSettled;
    if (header->origin)
    {
        adjustmentOffset_ = static_cast<std::int32_t>(header->size - *header->origin);
        flags_ |= kAdjustmentSettled;
    }
    return true;
}

bool VYKMakerNoteCodec_Movable::EstimateAdjustmentOffset()
{
    if (flags_ & kAdjustmentSettled) return true;
    const std::span<const std::uint8_t> note(current_, static_cast<std::size_t>(remaining_));
    std::vector<TiffField> entries = ReadMakerNoteEntries(note, 0, littleEndian_);
    const std::int64_t tableEnd = kCountSize + static_cast<std::int64_t>(entries.size()) * kEntrySize;
    std::erase_if(entries, [](const TiffField& entry) { return GetValueSize(entry) <= kInlineSize; });

    std::optional<std::int64_t> adjustment;
    if (const auto place = exif_.GetTagValueIfPresent<std::uint32_t>(Tags::kParsedMakerNoteOffset))
        adjustment = std::int64_t{*place} + (current_ - bufferStart_);
    if (!entries.empty()) adjustment = FindOrigin(entries, tableEnd, note, adjustment);
    if (!adjustment) return true;
    adjustmentOffset_ = static_cast<std::int32_t>(*adjustment);
    flags_ |= kAdjustmentSettled;
    return true;
}

bool VYKMakerNoteCodec_Movable::IsSubIFD(const VYKPropertyID& tag) const
{
    const std::span<const int> directories = GetDirectories();
    return tag.isChildOf(makerNotePath_, true) &&
           std::ranges::find(directories, tag.GetTag()) != directories.end();
}

int VYKMakerNoteCodec_Movable::EstimateSubtagOffset(int offset, int& first, int& second) const
{
    return VYKMakerNoteCodec_Common::EstimateSubtagOffset(offset, first, second) +
           static_cast<int>(GetSubdirectoryHeaderSize());
}

bool VYKMakerNoteCodec_Movable::Dump(VYKStream& stream)
{
    const std::int64_t newAdjustment = adjustmentOffset_;
    adjustmentOffset_ = 0;
    if (!PrepareBufferFromMakerNoteTag() || !ReadLayout()) return false;
    // Some bodies count from the start of the maker note, whatever others of their brand do.
    const bool followsFile = NeedsOffsetCorrection() && adjustmentOffset_ != current_ - bufferStart_;
    Move move = StartMove({bufferStart_, bufferSize_}, followsFile ? newAdjustment - adjustmentOffset_ : 0);
    for (const Preview& preview : GetPreviews())
        MovePreview(move, preview);
    // Unused ones would become more with each save.
    std::uint64_t end = move.note.size() - std::min<std::uint64_t>(GetTrailingSize(), move.note.size());
    for (const TiffRange& place : move.places)
        end = std::max(end, place.end);
    return stream.WriteExactly(move.note.data(), end);
}

void VYKMakerNoteCodec_Movable::EmptyPreviews()
{
    Reset();
    if (!PrepareBufferFromMakerNoteTag() || !ReadLayout()) return;
    const Move move = StartMove({bufferStart_, bufferSize_}, 0);
    for (const Preview& preview : GetPreviews())
    {
        const auto place = move.Find(preview);
        if (!place || !place->isInside) continue;
        // Where a program moved the maker note, its offset may name other values.
        const auto begin = static_cast<std::uint64_t>(move.origin + place->offset);
        const auto isMeant = [&](const TiffRange& value) {
            return value.begin < begin + place->size && value.end > begin;
        };
        if (std::ranges::any_of(move.places, isMeant)) continue;
        std::fill_n(bufferStart_ + begin, place->size, std::uint8_t{0});
        std::fill_n(bufferStart_ + place->sizePosition, sizeof(place->size), std::uint8_t{0});
    }
}

std::vector<TiffRange> VYKMakerNoteCodec_Movable::FindPlaces(std::span<std::uint8_t> block,
                                                             std::uint32_t size)
{
    SetMakerNoteBufferSource(block.data(), size, 0, 0, 0);
    if (!ReadLayout()) return {};
    Move move = StartMove(block, 0);
    for (const Preview& preview : GetPreviews())
        MovePreview(move, preview);
    return move.places;
}

VYKMakerNoteCodec_Movable::Move VYKMakerNoteCodec_Movable::StartMove(std::span<const std::uint8_t> note,
                                                                     std::int64_t distance) const
{
    const std::int64_t headerSize = current_ - bufferStart_;
    Move move{.note = {note.begin(), note.end()},
              .littleEndian = littleEndian_,
              .origin = headerSize - adjustmentOffset_,
              .distance = distance};
    MoveDirectory(move, Vyk::kMakerNoteDirectory, headerSize);
    return move;
}

void VYKMakerNoteCodec_Movable::MoveDirectory(Move& move, const VYKPropertyID& directory,
                                              std::int64_t position) const
{
    if (move.directories.size() >= Move::kMaximumDirectories || !move.directories.insert(position).second)
        return;
    std::int64_t valuePosition = position + kCountSize + kValuePosition;
    const std::vector<TiffField> entries = ReadMakerNoteEntries(move.note, position, move.littleEndian);
    // Of a table that reaches beyond the maker note, the rest stays behind.
    if (const auto count = static_cast<std::uint16_t>(entries.size()); count > 0)
        CopyWithByteOrder<std::uint16_t>(&move.note[position], 1, &count, move.littleEndian);
    if (!entries.empty()) move.AddPlace(position, kCountSize + entries.size() * kEntrySize);
    for (const TiffField& entry : entries)
    {
        const VYKPropertyID path = directory + entry.tag;
        const auto offsetPosition =
            static_cast<std::uint64_t>(std::exchange(valuePosition, valuePosition + kEntrySize));
        if (entry.type == kPropertyTypeLong && entry.count == 1) move.numbers[path] = offsetPosition;

        const std::uint64_t size = GetValueSize(entry);
        const std::int64_t dataPosition = move.origin + entry.valueOrOffset;
        const bool isDirectory = IsSubIFD(path) && entry.valueOrOffset != 0;  // 0 says that there is none
        if (size <= kInlineSize && !isDirectory) continue;
        if (move.Contains(dataPosition, size))
        {
            move.Write(offsetPosition, static_cast<std::uint32_t>(entry.valueOrOffset + move.distance));
            move.AddPlace(dataPosition, size);
            if (isDirectory) MoveDirectory(move, path, dataPosition + GetSubdirectoryHeaderSize());
        }
        else
            move.Write(offsetPosition - sizeof(entry.count), 0);  // else it would name bytes of another value
    }
}

void VYKMakerNoteCodec_Movable::MovePreview(Move& move, const Preview& preview) const
{
    const auto place = move.Find(preview);
    if (!place) return;
    if (place->isInside)
    {
        move.Write(place->offsetPosition, static_cast<std::uint32_t>(place->offset + move.distance));
        move.AddPlace(move.origin + place->offset, place->size);
    }
    else
        move.Write(place->sizePosition, 0);  // it stays behind in the old file
}
