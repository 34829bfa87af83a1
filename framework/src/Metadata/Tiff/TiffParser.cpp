/*
 * Reads the directories of a TIFF structure into a VYKExif and goes on past damage where it can.
 * ParseDirectory reads a table and hands its entries to ParseEntries, which sends them one by one
 * through ParseEntry to be checked, stored and, for pointers, followed into further directories.
 * Entries that can't be used end up in a list of damaged tags stored in the same exif. A maker
 * note is stored together with what belongs to it behind its stated end. The order of the entries
 * matters, as later steps look up the camera's make and model among the tags stored so far.
 */
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/TypedValues.h>
#include <Vyk/Metadata/MakerNotes/MakerNoteCodec.h>
#include <Vyk/Metadata/MakerNotes/MakerNoteParserProvider.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Tiff/TiffParser.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/MakerNoteLayout.h"
#include "Metadata/MakerNotes/SonyLayout.h"
#include "Metadata/Tiff/PixelTags.h"
#include "Metadata/Tiff/TiffSlots.h"
#include "Metadata/Tiff/TiffTable.h"
#include "Metadata/Tiff/TiffValues.h"

#include <algorithm>
#include <cstring>
#include <set>
#include <span>

namespace
{

constexpr std::uint32_t kDirectoryLimit = 10;
// A value of just this size is still stored. A longer one is left out as TooLarge, and a maker
// note whose stated size is longer is not searched for a rest.
constexpr std::uint64_t kMaximumValueSize = 10 * 1024 * 1024;

// The answer depends on what the exif holds at the time of the call, so the make and model have to
// be stored before a maker note or a SubIFD asks for the body.
BodyType FindBodyByNames(const VYKExif& exif)
{
    const Vyk::MakerNoteIdentifier camera(exif);
    return FindBodyTypeByMakeAndModel(camera.make, camera.model);
}

/// The parts without what others have there. They end where they did.
std::vector<TiffRange> CutOut(const std::vector<TiffRange>& others, const std::vector<TiffRange>& parts)
{
    std::vector<TiffRange> own;
    for (const TiffRange& part : parts)
    {
        // The search needs the others in order and without overlaps. With others at {120, 130} and
        // {150, 160}, the part {100, 200} becomes {100, 120}, {130, 150} and {160, 200}.
        std::uint64_t position = part.begin;
        auto other = std::ranges::upper_bound(others, position, {}, &TiffRange::end);
        for (; other != others.end() && other->begin < part.end; ++other)
        {
            if (other->begin > position) own.push_back({position, other->begin});
            position = std::min(other->end, part.end);
        }
        // This piece may be empty: if another range covers {180, 250}, the part {100, 200} gives
        // {100, 180} and {200, 200}. ParseEntry takes the length of the maker note from the ends,
        // so the empty piece must stay.
        own.push_back({position, part.end});
    }
    return own;
}

/// Entries whose numbers were overwritten may have been of any tag between their neighbours. Wholly blank
/// ones are what some programs leave of a tag that they remove.
void AddTagsWithLostNumbers(const VYKPropertyID& directory, const std::vector<TiffField>& entries,
                            std::vector<VYKPropertyID>& tags)
{
    constexpr int kFirstTiffTag = TagNumber::kNewSubfileType;
    constexpr int kLastRw2Tag = 50;
    const bool isRw2 = std::ranges::any_of(
        entries, [](const TiffField& entry) { return entry.tag > 0 && entry.tag <= kLastRw2Tag; });
    // The first gap begins one behind this number: at 1 if there are RW2 tags, otherwise at the
    // first regular TIFF tag.
    int last = isRw2 ? 0 : kFirstTiffTag - 1;
    bool isLost = false;
    std::vector<std::pair<int, int>> gaps;
    for (const TiffField& entry : entries)
    {
        if (entry.tag == 0 && entry.type == 0 && entry.count == 0) continue;
        if (entry.tag == 0 || entry.tag == 0xFFFF)
        {
            isLost = true;
            continue;
        }
        // With the tags 256, 0 and 262, the lost entry may have been any of 257 to 261, so the gap
        // is {257, 262} with an exclusive end.
        if (isLost) gaps.emplace_back(last + 1, entry.tag);
        last = entry.tag;
        isLost = false;
    }
    // The tags are in any order, so the gaps may overlap.
    std::ranges::sort(gaps);
    // Carried over from gap to gap, so that a number in two of them is listed once: {257, 262} and
    // {259, 270} give 257 to 269. A gap that ends before it begins adds nothing.
    int tag = 0;
    for (const auto& [begin, end] : gaps)
        for (tag = std::max(tag, begin); tag < end; ++tag)
            if (DescribesPixels(directory, tag)) tags.push_back(directory + tag);
}

}  // namespace

// The codec may be null. Then long values in the maker note's directory count as invalid, and no
// pointers in there are followed.
TiffParser::TiffParser(VYKStream& stream, VYKExif& exif, VYKMakerNoteCodec* codec)
    : TiffStructureReader("TiffParser", kDirectoryLimit, stream, exif), codec_(codec)
{
    // What follows would be taken for the framework's own tags.
    chainLimit_ = Vyk::kPrivateDirectory.GetTag();
}

// A directory that fails within the chain is no failure here: what was read before it stays in the
// exif and the byte order is still recorded. TiffParserBase::ParseTiff is stricter and accepts a
// complete chain alone.
bool TiffParser::ParseTiff()
{
    if (ParseChain() == ChainResult::Unreachable) return false;
    if (SetPrivateTag_NativeByteOrder()) return true;
    return Vyk::FailFmt("{}: failed to set native byte order private tag.", VYK_FUNCTION);
}

// The link to the next directory is read but dropped, so the rest of the chain is not followed.
// The private tag for the byte order is not set either.
bool TiffParser::ParseFirstDirectory(const VYKPropertyID& directory)
{
    std::uint32_t offset = 0;
    std::uint32_t nextLink = 0;
    return ReadHeader(offset) && SeekToOffset(offset) && ParseDirectory(directory, &nextLink);
}

// For a directory without a TIFF header: the caller states the byte order, and the offset counts
// from the current position of the stream, not from its start.
bool TiffParser::ParseSpecialTagAsDirectory(const VYKPropertyID& directory, bool machineByteOrder,
                                            std::uint32_t offset)
{
    machineByteOrder_ = machineByteOrder;
    std::uint64_t position = 0;
    if (!stream_.Tell(position) || !Seek(position + offset))
        return Vyk::FailFmt("{}: failed to seek in the stream reading tag {}.", VYK_FUNCTION,
                            directory.ToString());
    // The count starts anew, so that directories from an earlier call do not use up the limit of
    // this one.
    directoryCount_ = 0;
    std::uint32_t nextLink = 0;
    return ParseDirectory(directory, &nextLink);
}

// Without loadsSubIfds_, the value of the SubIFDs tag is still stored, but its directories are not
// entered. Other pointers are followed either way.
bool TiffParser::IsSubIFD(const VYKPropertyID& tag) const
{
    return IsDirectoryPointer(tag) && (loadsSubIfds_ || tag.GetTag() != TagNumber::kSubIfds);
}

bool TiffParser::ParseDirectory(const VYKPropertyID& directory, std::uint32_t* nextLink)
{
    Table table;
    const TableResult result = ReadTable(directory, table);
    // An oversized table in the maker note is passed over as if it were empty, which keeps the
    // directories around it. Anywhere else it is a failure.
    if (result != TableResult::Read)
        return result == TableResult::TooLarge && directory.isChildOf(Vyk::kMakerNoteDirectory);

    std::vector<VYKPropertyID> invalidTags;
    // The result is kept for later, because the damaged tags must be recorded even when the
    // entries were given up halfway.
    const bool isParsed = ParseEntries(directory, table, invalidTags);
    if (!IsInMakerNote(directory))
    {
        AddTagsWithLostNumbers(directory, table.entries, invalidTags);
        // The directory's own path in the list tells that fewer entries were read than the table
        // claims to have.
        if (table.entries.size() < table.count) invalidTags.push_back(directory);
    }
    const bool isRecorded = AddToTagList(exif_, GetListOfDamagedTags(directory), invalidTags);
    return isParsed && isRecorded && ReadNextLink(directory, table, nextLink);
}

bool TiffParser::ParseEntries(const VYKPropertyID& directory, const Table& table,
                              std::vector<VYKPropertyID>& invalidTags)
{
    const bool isMakerNote = IsInMakerNote(directory);
    std::size_t damagedCount = 0;
    std::set<int> pixelTags;
    for (const TiffField& entry : table.entries)
    {
        const VYKPropertyID path = directory + entry.tag;
        const bool describesPixels = DescribesPixels(directory, entry.tag);
        // Marks the current entry and all behind it as lost, as far as they describe pixels. The
        // span starts at the address of the entry, so the loop variable must stay a reference into
        // the table.
        const auto giveUp = [&] {
            for (const TiffField& rest : std::span(&entry, &table.entries.back() + 1))
                if (DescribesPixels(directory, rest.tag)) invalidTags.push_back(directory + rest.tag);
            return false;
        };
        if (table.IsMostlyDamaged(damagedCount) && !isMakerNote)
        {
            Vyk::LogErrorFmt("{}: too many errors ({})! It is probably not a valid directory !",
                             "TiffParser::ParseDirectory", damagedCount);
            return giveUp();
        }
        // The first usable value of a pixel tag wins. A damaged one does not get into the set, so
        // a later duplicate can still replace it.
        if (pixelTags.contains(entry.tag)) continue;
        const EntryResult result = ParseEntry(path, entry, table.position);
        if (result == EntryResult::DirectoryFailed) return giveUp();
        if (result == EntryResult::Done)
        {
            if (describesPixels) pixelTags.insert(entry.tag);
            continue;
        }
        // Values that are too large are not counted: their entries are well formed, and they say
        // nothing against the directory.
        if (result == EntryResult::Invalid && !IsEmptyValue(entry)) ++damagedCount;
        const bool isEmptyList =
            entry.count == 0 && (entry.tag == TagNumber::kExtraSamples || entry.valueOrOffset == 0);
        // In a maker note, invalid entries are listed whatever their tag, but oversized ones are
        // not. Elsewhere both kinds are listed if they describe pixels, except for empty lists,
        // which ValidateTagEntry also reports as invalid because their count is zero.
        if (isMakerNote ? result == EntryResult::Invalid : describesPixels && !isEmptyList)
            invalidTags.push_back(path);
    }
    return true;
}

/// What the maker note has behind its stated end, in order. What a directory of the file has there is not its
/// own: offsets that a program left behind may lead anywhere.
std::vector<TiffRange> TiffParser::FindRestOfMakerNote(const TiffField& entry)
{
    constexpr std::uint64_t kLongestGap = 4;  // the link behind a table
    constexpr std::uint64_t kLongestOverlap = 1024;
    const std::uint64_t size = entry.count;
    if (entry.type != kPropertyTypeUndefined || size <= kInlineSize || size > kMaximumValueSize ||
        GetBudget()->makerNotes == 0 || !SeekToOffset(entry.valueOrOffset))
        return {};
    // The search may parse the whole structure a second time, so the budget bounds how often a
    // file can cause it.
    --GetBudget()->makerNotes;
    const std::uint64_t end = entry.valueOrOffset + size;
    if (SonyMakerNoteHasTrailingData(FindBodyByNames(exif_))) return {{end, end + kSonyTrailingBytes}};
    std::vector<TiffRange> rest = FindValuesBehindMakerNote(stream_, {entry.valueOrOffset, end}, exif_);
    if (rest.empty() || !SeekToOffset(0)) return {};

    // The second parse has its own exif, so that nothing of it mixes with the tags collected so
    // far.
    VYKExifLocal exif;
    TiffParserBase file(stream_, exif, TiffSource::ExifBlock);
    file.ParseTiff();
    IfdPlacements placements = file.GetIfdOffsetsInfo();
    // The maker note's own place must not count as another's, or a part that overlaps its end
    // would seem foreign.
    placements[Vyk::kExifDirectory].items.erase(Vyk::kMakerNoteDirectory);
    const std::vector<TiffRange> thumbnail = GetThumbnailData(exif, kLongestJpegSegment);
    const std::vector<TiffRange> others = JoinPlaces(placements, thumbnail);
    std::ranges::sort(rest, {}, &TiffRange::begin);
    std::uint64_t connectedEnd = end;
    // Needs the parts in order, as each accepted neighbour moves connectedEnd. With the end at
    // 1000, {1004, 1100} is connected, and then {1104, 1200} is too. A part at {1300, 1400} is
    // not, and is foreign if another value has any of its bytes.
    const auto isForeign = [&](const TiffRange& part) {
        // Some cameras write other values over the end.
        if (part.begin <= connectedEnd + kLongestGap && part.end <= end + kLongestOverlap)
        {
            connectedEnd = std::max(connectedEnd, part.end);
            return false;
        }
        const auto other = std::ranges::upper_bound(others, part.begin, {}, &TiffRange::end);
        return other != others.end() && other->begin < part.end;
    };
    // Behind it, the saver could not tell what the note lacks.
    rest.erase(std::ranges::find_if(rest, isForeign), rest.end());
    // Whoever removes a position, a text or the thumbnail must not find it again in there. Cameras that give
    // an EXIF value the place of another one mean the maker note's.
    placements.erase(Vyk::kExifDirectory);
    return CutOut(JoinPlaces(placements, thumbnail), rest);
}

// The entry is a copy because its count grows when a maker note has a rest. Damage is checked
// before the filter, so a damaged entry is reported even if its tag is not wanted.
TiffParser::EntryResult TiffParser::ParseEntry(const VYKPropertyID& path, TiffField entry,
                                               std::uint64_t directoryPosition)
{
    constexpr const char* kOperation = "TiffParser::ParseDirectory";
    if (!ValidateTagEntry(path, entry, directoryPosition)) return EntryResult::Invalid;
    if (!tagFilter_.empty() && !tagFilter_.contains(entry.tag)) return EntryResult::Done;

    std::vector<TiffRange> rest;
    // Must be taken before the count grows: it is the stated end, from which the gaps are cleared
    // below.
    std::uint64_t restPosition = entry.count;
    if (path == Vyk::kMakerNoteDirectory)
    {
        rest = FindRestOfMakerNote(entry);
        for (const TiffRange& part : rest)
            entry.count = std::max(entry.count, static_cast<std::uint32_t>(part.end - entry.valueOrOffset));
        if (!exif_.SetTagValue(Tags::kParsedMakerNoteOffset, Vyk::Value(entry.valueOrOffset)))
        {
            Vyk::LogErrorFmt("{}: failed to set makernote file offset private tag.", kOperation);
            return EntryResult::DirectoryFailed;
        }
    }
    if (GetValueSize(entry) > kMaximumValueSize || !Afford(entry))
    {
        Vyk::LogWarningFmt("{}:: Too much data in tag {} ({} bytes)", kOperation, entry.tag,
                           GetValueSize(entry));
        return EntryResult::TooLarge;
    }
    const VYKPropertyItem* item = nullptr;
    if (!StoreValue(path, entry, item))
    {
        Vyk::LogErrorFmt("{}: failed to process tag {}.", kOperation, path.ToString());
        return EntryResult::DirectoryFailed;
    }
    for (const TiffRange& part : rest)
    {
        const std::uint64_t begin = part.begin - entry.valueOrOffset;
        // Bytes between the parts belong to others and were read along with the value. For a note
        // at 500 with 300 bytes and a part {804, 900}, the count is 400 and the bytes 300 to 303
        // become zero.
        if (begin > restPosition) std::memset(item->value + restPosition, 0, begin - restPosition);
        restPosition = std::max(restPosition, part.end - entry.valueOrOffset);
    }
    if (IsSubIFD(path))
    {
        if (!ParseSubIFD(*item))
            Vyk::LogWarningFmt("{}::{} : Failed to parse SubIFD {}.", kOperation, __LINE__, path.ToString());
        return EntryResult::Done;
    }
    const bool isPointer = codec_ && path.isChildOf(Vyk::kMakerNoteDirectory) && codec_->IsSubIFD(path);
    // Programs that shorten a maker note leave such a directory behind. The rest is still good.
    if (isPointer && !codec_->ParseNewTiffIFD(path, static_cast<int>(entry.valueOrOffset)))
        Vyk::LogInfoFmt("{}: directory {} of the maker note is skipped.", kOperation, path.ToString());
    return EntryResult::Done;
}

// A value that fits into the entry has no offset to check, even in a maker note. Long ones in
// there need the codec's approval.
bool TiffParser::ValidateTagEntry(const VYKPropertyID& path, const TiffField& entry,
                                  std::uint64_t directoryPosition) const
{
    // Offsets in a maker note count from places that only its codec knows.
    if (GetValueSize(entry) > kInlineSize && path.isChildOf(Vyk::kMakerNoteDirectory))
        return codec_ && codec_->ValidateTagEntryData(entry, directoryPosition) ==
                             MakernoteTagDataValidateStatus::Valid;
    // Overwritten offsets often lead into the header of the file.
    const bool hasPossibleOffset =
        GetValueSize(entry) <= kInlineSize || entry.valueOrOffset >= kTiffHeaderSize;
    return ValidateEntry(path, entry) && entry.count > 0 && hasPossibleOffset;
}

/// The tags are in order, so that the first one tells the kind or the width of the image.
bool TiffParser::LeadsToImageDirectory(const VYKPropertyItem& pointer)
{
    // Holds the number of entries and the first tag, the first four bytes of a table. They come
    // straight from the stream and need its byte order, unlike the stored pointer.
    std::array<std::uint16_t, 2> countAndTag;
    if (!pointer.value || pointer.size < sizeof(std::uint32_t) ||
        !SeekToOffset(ReadUInt32WithByteOrder(pointer.value, true)) ||
        !stream_.ReadExactly(countAndTag.data(), sizeof(countAndTag)))
        return false;
    const auto tag = ReadWithByteOrder<std::uint16_t>(&countAndTag[1], machineByteOrder_);
    return tag == TagNumber::kNewSubfileType || tag == TagNumber::kImageWidth;
}

bool TiffParser::ParseSubIFD(const VYKPropertyItem& pointer)
{
    // The raw files of this camera have their pixels there, those made from them may have directories.
    const bool canBePixels =
        pointer.path.GetTag() == TagNumber::kSubIfds && FindBodyByNames(exif_) == SonyA100;
    // Pixels are no failure, so the pointer stays stored and nothing is parsed from them.
    if (canBePixels && !LeadsToImageDirectory(pointer))
    {
        Vyk::LogInfoFmt("{}: SubIFD tag has no tiff structure.", VYK_FUNCTION);
        return true;
    }
    return ParsePointedDirectories(pointer);
}

bool TiffParser::SetPrivateTag_NativeByteOrder() const
{
    if (exif_.SetTagValue(Tags::kParsedByteOrder, Vyk::Value(GetByteOrderMark(machineByteOrder_))))
        return true;
    return Vyk::FailFmt("{}: failed to set tag {}.", VYK_FUNCTION, Tags::kParsedByteOrder.ToString());
}
