#include "Metadata/MakerNotes/MovableMakerNote.h"

#include <Vyk/Foundation/Memory/ByteOrder.h>

#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/CurrentMakerNoteParsers.h"
#include "Metadata/MakerNotes/MakerNoteFactory.h"
#include "Metadata/Tiff/TiffValues.h"

#include <algorithm>
#include <set>
#include <utility>

namespace
{

constexpr std::int64_t kCountPosition = 4;  ///< in an entry
constexpr std::int64_t kValuePosition = 8;

constexpr std::uint32_t kLongestHeader = 32;
constexpr std::uint8_t kImageStart[] = {0xFF, 0xD8, 0xFF};
constexpr std::uint8_t kImageEnd[] = {0xFF, 0xD9};

TiffRange MakeRange(std::int64_t position, std::uint64_t size)
{
    const auto begin = static_cast<std::uint64_t>(position);
    return {begin, begin + size};
}

/// Whether the types of all entries exist. The first one of newer Sony cameras is empty. Neighbours of the
/// same number show that it does not begin here.
bool IsTable(const std::vector<TiffField>& entries)
{
    constexpr std::ptrdiff_t kFewestEntries = 3;
    const auto hasType = [](const TiffField& entry) { return VYKPropertyType_GetSize(entry.type) > 0; };
    return std::ranges::count_if(entries, hasType) >= kFewestEntries &&
           std::ranges::adjacent_find(entries, {}, &TiffField::tag) == entries.end() &&
           std::ranges::all_of(entries,
                               [&](const TiffField& entry) { return entry.type == 0 || hasType(entry); });
}

/// The first directory of a maker note, for any brand: the cameras of some were built by others.
std::optional<MakerNoteHeader> FindAnyHeader(std::span<const std::uint8_t> note,
                                             std::uint32_t longest = kLongestHeader)
{
    for (std::uint32_t size = 0; size <= longest; size += 2)
        for (const bool littleEndian : {true, false})
            if (IsTable(ReadTiffTable(note, size, littleEndian)))
                return MakerNoteHeader{size, GetByteOrderMark(littleEndian)};
    return std::nullopt;
}

/// Some maker notes hold a TIFF structure of their own, from whose start their offsets count.
std::optional<MakerNoteHeader> FindInnerTiff(std::span<const std::uint8_t> note)
{
    for (std::uint32_t start = 0; start <= kLongestHeader && start + kTiffHeaderSize <= note.size();
         start += 2)
    {
        VYKStreamBuffer stream(&note[start], kTiffHeaderSize);
        TiffHeader header;
        if (!ReadTiffHeader(stream, header) || !header.IsValid() || header.firstIfdOffset > kLongestHeader)
            continue;
        const std::uint32_t table = start + header.firstIfdOffset;
        std::vector<TiffField> entries = ReadTiffTable(note, table, header.byteOrder == kTiffLittleEndian);
        if (!IsTable(entries)) continue;
        // Programs that move such a note may let them count from the start of the file.
        std::erase_if(entries, [](const TiffField& entry) { return GetValueSize(entry) <= kInlineSize; });
        const bool countsFromHere =
            entries.empty() || std::ranges::any_of(entries, [&](const TiffField& value) {
                return value.valueOrOffset < note.size() - start;
            });
        return MakerNoteHeader{table, header.byteOrder, countsFromHere ? std::optional(start) : std::nullopt};
    }
    return std::nullopt;
}

/// Where the JPEG image ends that begins there. It is empty when other data only begin like one.
std::uint64_t FindImageEnd(std::span<const std::uint8_t> data, std::uint64_t begin)
{
    constexpr std::uint8_t kScan = 0xDA;
    constexpr std::uint64_t kSegmentHeader = 4;
    std::uint64_t position = begin + 2;
    const auto hasSegment = [&] {
        return position + kSegmentHeader <= data.size() && data[position] == 0xFF;
    };
    while (hasSegment() && data[position + 1] != kScan)
        position += 2 + ReadWithByteOrder<std::uint16_t>(&data[position + 2], false);
    if (!hasSegment()) return begin;
    const auto end = std::search(data.begin() + static_cast<std::ptrdiff_t>(position), data.end(),
                                 std::begin(kImageEnd), std::end(kImageEnd));
    return static_cast<std::uint64_t>(end - data.begin()) + (end == data.end() ? 0 : std::size(kImageEnd));
}

/// Whether it can be one in any byte order. The first entry of some is empty. Where a header only looks like
/// the start of one, most of its types do not exist.
bool MayBeginWithTable(std::span<const std::uint8_t> data)
{
    return std::ranges::any_of(std::initializer_list{true, false}, [&](bool littleEndian) {
        const std::vector<TiffField> entries = ReadTiffTable(data, 0, littleEndian);
        const auto mayExist = [](const TiffField& entry) { return entry.type <= kPropertyTypeIfd; };
        return !entries.empty() && mayExist(entries.front()) &&
               2 * std::ranges::count_if(entries, mayExist) > std::ssize(entries);
    });
}

/// What the offsets of the values count from, seen from the first directory, where the data begins. Programs
/// that moved a maker note may have left them as they were. Half of the conditions stand for single cameras,
/// which no test made by hand resembles: change them only with photographs of many brands at hand, and
/// compare what is read and saved.
std::int64_t FindOrigin(const std::vector<TiffField>& values, std::int64_t tableEnd, std::int64_t headerSize,
                        std::span<const std::uint8_t> data, std::optional<std::int64_t> place, bool mayGuess)
{
    const auto size = static_cast<std::int64_t>(data.size());
    const auto getEnd = [](const TiffField& value) {
        return value.valueOrOffset + static_cast<std::int64_t>(GetValueSize(value));
    };
    const std::int64_t first = std::ranges::min(values, {}, &TiffField::valueOrOffset).valueOrOffset;
    std::int64_t last = first;
    std::int64_t sum = 0;
    for (const TiffField& value : values)
        if (value.valueOrOffset < first + size)  // what lies further away is no value of the maker note
        {
            last = std::max(last, getEnd(value));
            sum += static_cast<std::int64_t>(GetValueSize(value));
        }
    // Most cameras put the first value right behind the table, others leave a gap.
    const auto followsTable = [&](std::int64_t origin) {
        const std::int64_t gapEnd = first - origin;
        return gapEnd >= tableEnd && gapEnd < size &&
               std::all_of(data.begin() + tableEnd, data.begin() + gapEnd,
                           [](auto byte) { return byte == 0; });
    };
    const std::int64_t withoutLink = first - tableEnd;
    const std::int64_t behindTable =
        withoutLink - (followsTable(withoutLink - kTiffLinkSize) ? kTiffLinkSize : 0);
    if (!place) return behindTable;
    const std::int64_t fitted = last - size;  // the last value ends the note
    const bool mayLackLink = *place == withoutLink && *place != fitted && *place != behindTable;
    if (followsTable(*place) && *place >= fitted && !(mayGuess && mayLackLink)) return *place;
    // A saved note stays as it was, unless another origin puts more of its values inside it. Some cameras
    // forgot the link when they stated the size.
    const auto countInside = [&](std::int64_t origin) {
        const std::int64_t noteEnd = origin + size + (followsTable(origin) ? kTiffLinkSize : 0);
        return std::ranges::count_if(values, [&](const TiffField& value) {
            return value.valueOrOffset >= origin + tableEnd && getEnd(value) <= noteEnd;
        });
    };
    const auto isBetter = [&](std::int64_t origin) { return countInside(origin) > countInside(*place); };
    const bool isRow = sum <= last - first;
    if (isRow && (fitted == withoutLink || fitted == withoutLink - kTiffLinkSize) &&
        (mayGuess || isBetter(fitted)))
        return fitted;
    if (isRow && mayGuess) return behindTable;
    // Some count from the start of the note. Where a preview follows the values, many offsets lead into it,
    // also wrong ones: those of values that overlap.
    const bool areMostInside = 2 * countInside(*place) >= std::ssize(values);
    return (isRow || !areMostInside) && isBetter(headerSize) ? headerSize : *place;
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
    bool removesImages = false;
    int readTableCount = 0;
    std::set<std::int64_t> directories = {};
    std::map<VYKPropertyID, std::uint64_t> numbers = {};  ///< positions of those that stand in an entry
    std::vector<TiffRange> places = {};                   ///< of its tables and values
    std::vector<TiffRange> images = {};  ///< values that are JPEG images, which it no longer names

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

    /// What stands before the directory that the entry names, if its table shows one. No codec knows those of
    /// all cameras, which may have a name or a byte order of their own.
    std::optional<MakerNoteHeader> FindDirectory(const TiffField& entry)
    {
        constexpr int kMostTables = 1024;
        const bool mayLead = entry.type == kPropertyTypeUndefined || entry.type == kPropertyTypeIfd ||
                             (entry.type == kPropertyTypeLong && entry.count == 1);
        const std::int64_t position = origin + entry.valueOrOffset;
        if (!mayLead || GetValueSize(entry) < kInlineSize || !Contains(position, GetValueSize(entry)) ||
            ++readTableCount > kMostTables)
            return std::nullopt;
        const auto data = std::span<const std::uint8_t>(note).subspan(static_cast<std::size_t>(position));
        // A mere number may happen to lead near one.
        const bool hasMark = IsByteOrderMark(ReadWithByteOrder<std::uint16_t>(data.data(), true));
        const std::uint32_t longest = entry.type == kPropertyTypeUndefined ? kLongestHeader : hasMark ? 2 : 0;
        const std::optional<MakerNoteHeader> header = FindAnyHeader(data, longest);
        if (!header) return std::nullopt;
        const bool areAllInside = std::ranges::all_of(
            ReadTiffTable(data, header->size, header->byteOrder == kTiffLittleEndian),
            [&](const TiffField& value) {
                const std::uint64_t size = GetValueSize(value);
                return size <= kInlineSize || Contains(origin + value.valueOrOffset, size);
            });
        return areAllInside ? header : std::nullopt;
    }
    bool Contains(std::int64_t position, std::uint64_t size) const
    {
        return position >= 0 && size <= note.size() &&
               static_cast<std::uint64_t>(position) <= note.size() - size;
    }
    bool HoldsImage(std::int64_t position) const
    {
        return Contains(position, std::size(kImageStart)) &&
               std::equal(std::begin(kImageStart), std::end(kImageStart), note.begin() + position);
    }
    /// Lists the JPEG images that lie beside all tables and values, as in formats that nobody knows.
    void FindOtherImages()
    {
        constexpr int kMostPlaces = 64;
        std::uint64_t position = 0;
        for (int i = 0; i < kMostPlaces; ++i)
        {
            const auto start = std::search(note.begin() + static_cast<std::ptrdiff_t>(position), note.end(),
                                           std::begin(kImageStart), std::end(kImageStart));
            if (start == note.end()) return;
            const auto begin = static_cast<std::uint64_t>(start - note.begin());
            const TiffRange image{begin, FindImageEnd(note, begin)};
            position = std::max(image.end, begin + 1);
            // Ricoh's first bytes stand in the end of a value.
            if (image.end > begin && !OverlapsValue({begin + std::size(kImageStart), image.end}))
                images.push_back(image);
        }
    }
    /// Also where a number tells the length of one.
    void EmptyImages()
    {
        constexpr std::uint64_t kShortestPreview = 512;  // smaller numbers may tell anything
        std::set<std::uint64_t> lengths;
        std::uint64_t emptyEnd = 0;
        std::ranges::sort(images, {}, &TiffRange::begin);
        for (const TiffRange& image : images)
        {
            if (const std::uint64_t length = image.end - image.begin; length >= kShortestPreview)
                lengths.insert(length);
            for (emptyEnd = std::max(emptyEnd, image.begin); emptyEnd < image.end; ++emptyEnd)
                note[emptyEnd] = 0;
        }
        for (const auto& [tag, number] : numbers)
            if (lengths.contains(Read(number))) Write(number, 0);
    }
    bool OverlapsValue(const TiffRange& part) const
    {
        return std::ranges::any_of(
            places, [&](const TiffRange& value) { return value.begin < part.end && value.end > part.begin; });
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

std::unique_ptr<VYKMakerNoteCodec> GetMakerNoteEncoder(const Vyk::MakerNoteIdentifier& camera, BodyType body,
                                                       VYKExif& exif)
{
    auto codec = GetCurrentMakerNoteParsers().GetCodec(camera, body, Vyk::ChooseMakerNoteCodec(camera), exif);
    return codec ? std::move(codec) : std::make_unique<VYKMakerNoteCodec_Any>(body, exif);
}

std::span<const std::uint8_t> VYKMakerNoteCodec_Movable::GetStoredNote() const
{
    const VYKPropertyItem* item = nullptr;
    const bool isStored = VYKExif_GetPropertyItemReference(&exif_, Vyk::kMakerNoteDirectory, &item);
    return isStored && item->value ? std::span<const std::uint8_t>(item->value, item->size)
                                   : std::span<const std::uint8_t>();
}

std::optional<MakerNoteHeader> VYKMakerNoteCodec_Movable::FindSavedHeader(
    std::span<const std::uint8_t> note) const
{
    const std::optional<MakerNoteHeader> header = FindHeader(note);
    if (header && header->size <= note.size() && MayBeginWithTable(note.subspan(header->size))) return header;
    const std::optional<MakerNoteHeader> inner = FindInnerTiff(note);
    return inner ? inner : FindAnyHeader(note);
}

bool VYKMakerNoteCodec_Movable::NeedsOffsetCorrection() const
{
    const std::optional<MakerNoteHeader> header = FindSavedHeader(GetStoredNote());
    return !header || !header->origin;  // nobody knows what the offsets of an unknown format count from
}

bool VYKMakerNoteCodec_Movable::GetHeader(VYKStream& stream) const
{
    const std::span<const std::uint8_t> note = GetStoredNote();
    const std::optional<MakerNoteHeader> header = FindSavedHeader(note);
    return !header || header->size == 0 || stream.WriteExactly(note.data(), header->size);
}

bool VYKMakerNoteCodec_Movable::ReadAndCheckHeader() { return TakeHeader(FindHeader(GetRest())); }

bool VYKMakerNoteCodec_Movable::ReadLayout()
{
    return TakeHeader(FindSavedHeader(GetRest())) && EstimateByteOrder() && FindAdjustment(false);
}

bool VYKMakerNoteCodec_Movable::TakeHeader(const std::optional<MakerNoteHeader>& header)
{
    if (!header || !MoveCurrent(static_cast<int>(header->size))) return false;
    if (header->byteOrder != 0)
    {
        byteOrder_ = header->byteOrder;
        littleEndian_ = byteOrder_ == kTiffLittleEndian;
        flags_ |= kByteOrderSettled;
    }
    // A mark may tell the order of the file around, or that of the table before a program wrote it anew.
    if (!FindTiffTableEnd(GetRest(), 0, littleEndian_) && FindTiffTableEnd(GetRest(), 0, !littleEndian_))
        flags_ &= ~kByteOrderSettled;
    if (header->origin)
    {
        adjustmentOffset_ = static_cast<std::int32_t>(header->size - *header->origin);
        flags_ |= kAdjustmentSettled;
    }
    return true;
}

bool VYKMakerNoteCodec_Movable::FindAdjustment(bool mayGuess)
{
    if (flags_ & kAdjustmentSettled) return true;
    const std::span<const std::uint8_t> note = GetRest();
    std::vector<TiffField> entries = ReadTiffTable(note, 0, littleEndian_);
    const std::int64_t tableEnd = kTiffCountSize + static_cast<std::int64_t>(entries.size()) * kTiffEntrySize;
    // Unused entries have no offset.
    std::erase_if(entries, [](const TiffField& entry) {
        return GetValueSize(entry) <= kInlineSize || entry.valueOrOffset == 0;
    });

    std::optional<std::int64_t> adjustment;
    if (const auto place = exif_.GetTagValueIfPresent<std::uint32_t>(Tags::kParsedMakerNoteOffset))
        adjustment = std::int64_t{*place} + (current_ - bufferStart_);
    // What the parser took along from behind the note belongs to no value.
    const std::size_t trailing = bufferStart_ == GetStoredNote().data() ? GetTrailingSize() : 0;
    const std::span<const std::uint8_t> stated = note.first(note.size() - std::min(trailing, note.size()));
    if (!entries.empty())
        adjustment = FindOrigin(entries, tableEnd, current_ - bufferStart_, stated, adjustment, mayGuess);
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
    const std::int64_t newAdjustment = adjustmentOffset_;  // 0 where it stays as it was
    adjustmentOffset_ = 0;
    if (!PrepareBufferFromMakerNoteTag() || !ReadLayout()) return false;
    // Some bodies count from the start of the maker note, whatever others of their brand do.
    const bool followsFile =
        newAdjustment != 0 && NeedsOffsetCorrection() && adjustmentOffset_ != current_ - bufferStart_;
    Move move = StartMove({bufferStart_, bufferSize_}, followsFile ? newAdjustment - adjustmentOffset_ : 0);
    for (const Preview& preview : GetPreviews())
        MovePreview(move, preview);
    // Unused ones would become more with each save.
    std::uint64_t end = move.note.size() - std::min<std::uint64_t>(GetTrailingSize(), move.note.size());
    for (const TiffRange& place : move.places)
        end = std::max(end, place.end);
    return stream.WriteExactly(move.note.data(), end);
}

void VYKMakerNoteCodec_Movable::RemovePreviews()
{
    Reset();
    if (!PrepareBufferFromMakerNoteTag()) return;
    const std::span<const std::uint8_t> note(bufferStart_, bufferSize_);
    Move move =
        ReadLayout()
            ? StartMove(note, 0, true)
            : Move{.note = {note.begin(), note.end()}, .littleEndian = true, .origin = 0, .distance = 0};
    for (const Preview& preview : GetPreviews())
    {
        const auto place = move.Find(preview);
        if (!place || !place->isInside) continue;
        // Where a program moved the maker note, its offset may name other values.
        const TiffRange image = MakeRange(move.origin + place->offset, place->size);
        if (move.OverlapsValue(image)) continue;
        move.images.push_back(image);
        move.Write(place->sizePosition, 0);
    }
    move.FindOtherImages();
    move.EmptyImages();
    std::uint64_t end = move.note.size();
    std::uint64_t valuesEnd = 0;
    for (const TiffRange& value : move.places)
        valuesEnd = std::max(valuesEnd, value.end);
    while (!move.images.empty() && end > valuesEnd && move.note[end - 1] == 0)
        --end;
    if (end == 0)
        exif_.RemoveTag(Vyk::kMakerNoteDirectory);
    else
        exif_.SetRawTagValue(Vyk::kMakerNoteDirectory, kPropertyTypeUndefined,
                             {move.note.begin(), move.note.begin() + static_cast<std::ptrdiff_t>(end)});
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
                                                                     std::int64_t distance,
                                                                     bool removesImages) const
{
    const std::int64_t headerSize = current_ - bufferStart_;
    Move move{.note = {note.begin(), note.end()},
              .littleEndian = littleEndian_,
              .origin = headerSize - adjustmentOffset_,
              .distance = distance,
              .removesImages = removesImages};
    MoveDirectory(move, Vyk::kMakerNoteDirectory, headerSize);
    return move;
}

void VYKMakerNoteCodec_Movable::MoveDirectory(Move& move, const VYKPropertyID& directory,
                                              std::int64_t position) const
{
    if (directory.GetDepth() == VYKPropertyID::kMaximumDepth ||
        move.directories.size() >= Move::kMaximumDirectories || !move.directories.insert(position).second)
        return;
    const std::vector<TiffField> entries = ReadTiffTable(move.note, position, move.littleEndian);
    // Of a table that reaches beyond the maker note, the rest stays behind.
    if (const auto count = static_cast<std::uint16_t>(entries.size()); count > 0)
    {
        CopyWithByteOrder<std::uint16_t>(&move.note[position], 1, &count, move.littleEndian);
        move.places.push_back(MakeRange(position, kTiffCountSize + count * kTiffEntrySize));
    }
    std::uint64_t entryPosition = static_cast<std::uint64_t>(position + kTiffCountSize);
    for (const TiffField& entry : entries)
    {
        const std::uint64_t start = std::exchange(entryPosition, entryPosition + kTiffEntrySize);
        const VYKPropertyID path = directory + entry.tag;
        if (entry.type == kPropertyTypeLong && entry.count == 1) move.numbers[path] = start + kValuePosition;

        const std::uint64_t size = GetValueSize(entry);
        const std::int64_t dataPosition = move.origin + entry.valueOrOffset;
        std::optional<MakerNoteHeader> inner;
        if (entry.valueOrOffset != 0)  // else there is none
            inner = IsSubIFD(path) ? MakerNoteHeader{GetSubdirectoryHeaderSize()} : move.FindDirectory(entry);
        if (size <= kInlineSize && !inner) continue;
        const bool isInside = move.Contains(dataPosition, size);
        const bool isImage = isInside && move.removesImages && move.HoldsImage(dataPosition);
        if (isImage) move.images.push_back(MakeRange(dataPosition, size));
        if (!isInside || isImage)
        {
            move.Write(start + kCountPosition, 0);  // else it would name bytes of others
            continue;
        }
        move.Write(start + kValuePosition, static_cast<std::uint32_t>(entry.valueOrOffset + move.distance));
        move.places.push_back(MakeRange(dataPosition, size));
        if (!inner) continue;
        const bool outerOrder = move.littleEndian;
        if (inner->byteOrder != 0) move.littleEndian = inner->byteOrder == kTiffLittleEndian;
        MoveDirectory(move, path, dataPosition + inner->size);
        move.littleEndian = outerOrder;
    }
}

void VYKMakerNoteCodec_Movable::MovePreview(Move& move, const Preview& preview) const
{
    const auto place = move.Find(preview);
    if (!place) return;
    if (place->isInside)
    {
        move.Write(place->offsetPosition, static_cast<std::uint32_t>(place->offset + move.distance));
        move.places.push_back(MakeRange(move.origin + place->offset, place->size));
    }
    else
        move.Write(place->sizePosition, 0);  // it stays behind in the old file
}
