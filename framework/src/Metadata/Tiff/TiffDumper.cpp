/*
 * Writes a set of EXIF tags as a new TIFF structure at the stream's current position. Dump writes
 * the header, then directory after directory; DumpIFD leaves a gap for the table, lets DumpSubtag
 * write the values or nested directories behind it, and comes back to fill the table with their
 * offsets. Offsets count from base_, and nextLinkPosition_ remembers where the offset of the next
 * directory in the chain belongs. A maker note whose offsets would break by moving gets its old
 * place reserved first, and MakeRoom steers the other bytes around it.
 */
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/MakerNotes/MakerNoteCodec.h>
#include <Vyk/Metadata/Tiff/TiffDumper.h>
#include <Vyk/Metadata/Tiff/TiffUpdate.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/PropertyTree.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Streams/Archives.h"
#include "Metadata/Tiff/TiffValues.h"

#include <algorithm>

namespace
{

// The entry count of a TIFF directory has 16 bits, and DumpIFD casts to that width after the
// check.
constexpr std::size_t kMaximumEntries = 65535;
// Reaches past the farthest place that ReserveMakerNotePlace can choose, so MakeRoom with this
// size ends up behind it.
constexpr std::uint64_t kEverything = std::numeric_limits<std::uint32_t>::max();

bool LogError(const char* function, const std::string& text)
{
    return Vyk::FailFmt("TiffDumper::{}: {}", function, text);
}

bool IsSubIfdTag(const VYKPropertyID& path)
{
    return path == Tags::kSubIfds || path.isChildOf(Tags::kSubIfds) || path == Tags::kNewSubfileType ||
           path == Tags::kThumbnailSubIfds || path.isChildOf(Tags::kThumbnailSubIfds);
}

/// Whether it stands for a directory that got its first tag before its pointer.
bool IsPlaceholder(const VYKPropertyItem& item) { return item.isPrivate && item.type == 0 && item.size == 0; }

}  // namespace

TiffDumper::TiffDumper(VYKExif& exif, VYKStream& stream, VYKMakerNoteCodec* codec)
    : TiffDumper(exif, stream, codec, IsNaturallyLittleEndian(exif))
{
}

TiffDumper::TiffDumper(VYKExif& exif, VYKStream& stream, VYKMakerNoteCodec* codec, bool littleEndian)
    : exif_(exif), codec_(codec), stream_(stream), littleEndian_(littleEndian)
{
}

// The byte order of the maker note wins over that of the file; with neither recorded, the result
// is little-endian.
bool TiffDumper::IsNaturallyLittleEndian(const VYKExif& exif)
{
    const auto order = exif.GetTagValueIfPresent<int>(exif.HasTag(Tags::kParsedMakerNoteByteOrder)
                                                          ? Tags::kParsedMakerNoteByteOrder
                                                          : Tags::kParsedByteOrder);
    return order.value_or(kTiffLittleEndian) == kTiffLittleEndian;
}

// The header goes first because it sets base_ and nextLinkPosition_, which the reservation and the
// first directory rely on. Directories are taken by index until the first missing one: with 0, 1
// and 3 present, 3 is not written. The final MakeRoom leaves the stream behind the reserved maker
// note, even if the values ended before it.
bool TiffDumper::Dump(bool keepSubIfdTags)
{
    if (!DumpHeader()) return LogError(__func__, "dumping the TIFF header failed.");
    ReserveMakerNotePlace();
    for (int index = 0; exif_.HasTag({index}); ++index)
        if (!DumpIFD({index}, base_, nextLinkPosition_, keepSubIfdTags))
            return LogError(__func__, "dumping IFD " + VYKPropertyID{index}.ToString() + " failed.");
    return MakeRoom(kEverything);
}

bool TiffDumper::SkipMakerNotePlace()
{
    ReserveMakerNotePlace();
    return MakeRoom(kEverything);
}

bool TiffDumper::DumpHeader()
{
    if (!stream_.Tell(base_)) return LogError(__func__, "getting the stream offset failed.");
    if (!WriteTiffHeader(stream_, littleEndian_))
        return LogError(__func__, "failed to serialize the tiff header.");
    std::uint64_t end = 0;
    if (!stream_.Tell(end)) return LogError(__func__, "failed to obtain the stream offset.");
    // The header ends with the offset of the first directory, so the first DumpIFD fills it like
    // the link of a preceding table. With base_ 0 and the 8 bytes of a TIFF header, this is
    // position 4.
    nextLinkPosition_ = end - kTiffLinkSize;
    return true;
}

bool TiffDumper::ShouldDumpTag(const VYKPropertyItem* item, const VYKPropertyID& directory,
                               bool keepSubIfdTags)
{
    if (!item || item->isExcluded || !item->holdsValue || !item->path.isChildOf(directory, true))
        return false;
    // Private items stay out, except in the maker note directory and for placeholders, without
    // which an Exif, GPS or interoperability directory would get no pointer.
    const bool isPlainEntry = !item->isPrivate || directory == Vyk::kMakerNoteDirectory ||
                              (IsIFDPointerTag(item->path) && IsPlaceholder(*item));
    return isPlainEntry && (keepSubIfdTags || !IsSubIfdTag(item->path));
}

bool TiffDumper::IsIFDPointerTag(const VYKPropertyID& path)
{
    return path == Vyk::kExifDirectory || path == Vyk::kInteroperabilityDirectory ||
           path == Vyk::kGpsDirectory;
}

bool TiffDumper::IsWrittenAsDirectory(const VYKPropertyID& path) const
{
    if (IsIFDPointerTag(path)) return true;
    if (!codec_) return false;
    return path == Vyk::kMakerNoteDirectory
               ? codec_->IsStrictTiff()
               : path.isChildOf(Vyk::kMakerNoteDirectory) && codec_->IsSubIFD(path);
}

// DumpSubtag sizes a nested table by this list and DumpIFD builds the table from it, so both must
// pass the same keepSubIfdTags.
std::vector<VYKPropertyItem*> TiffDumper::FindEntries(const VYKPropertyID& directory, bool keepSubIfdTags)
{
    std::vector<VYKPropertyItem*> items;
    VYKExif::Node* node = exif_.GetProperties().FindNode(directory.GetPath());
    if (!node || !node->GetChildren()) return items;
    for (auto& [tag, child] : *node->GetChildren())
    {
        VYKPropertyItem* item = child.GetItem();
        if (!ShouldDumpTag(item, directory, keepSubIfdTags)) continue;
        // A pointer to an empty directory would point to whatever comes next.
        const bool isPointer = IsWrittenAsDirectory(item->path) && item->path != Vyk::kMakerNoteDirectory;
        // Because of the recursion, a directory that holds nothing but an empty directory counts
        // as empty itself.
        if (!isPointer || !FindEntries(item->path, keepSubIfdTags).empty()) items.push_back(item);
    }
    return items;
}

bool TiffDumper::DumpIFD(const VYKPropertyID& directory, const std::uint64_t& base,
                         std::uint64_t& nextLinkPosition, bool keepSubIfdTags)
{
    base_ = base;
    const std::vector<VYKPropertyItem*> items = FindEntries(directory, keepSubIfdTags);
    if (items.size() > kMaximumEntries)
        return Vyk::FailFmt("{}: number of tag {} entries exceeded max possible ({}).",
                            "TiffDumper::CountNumberOfEntries", directory.ToString(),
                            static_cast<unsigned int>(kMaximumEntries));
    // An empty nested directory is left out, while an empty top-level one is still written as a
    // table without entries, which keeps the chain going.
    if (items.empty() && directory.GetDepth() > 1) return true;
    const std::uint64_t tableSize = CalculateTiffTableSize(static_cast<std::uint16_t>(items.size()));
    // The order matters: FillLink records the current position as the start of this directory, so
    // a jump over the maker note has to come first.
    if (!MakeRoom(tableSize) || !FillLink(directory, nextLinkPosition)) return false;

    std::uint64_t start = 0;
    if (!stream_.Tell(start))
        return LogError(__func__, "failed to obtain the stream offset, IFD: " + directory.ToString());
    int extra = 0;
    const bool isInMakerNote =
        directory == Vyk::kMakerNoteDirectory || directory.isChildOf(Vyk::kMakerNoteDirectory);
    if (isInMakerNote && codec_ && codec_->MustBeReencoded() && !codec_->AdjustDataBlockOffset(extra))
        return LogError(__func__, "failed to Dump IFD " + directory.ToString() +
                                      " due to problems of AdjustDataBlockOffset.");

    // The values come first: they tell the table where they lie.
    if (!stream_.Seek(static_cast<std::int64_t>(tableSize) + extra, VYKStream::kFromCurrent))
        return LogError(__func__, "failed to change the stream offset, IFD: " + directory.ToString());
    std::vector<TiffField> entries;
    for (VYKPropertyItem* item : items)
        if (!DumpSubtag(*item, entries.emplace_back(), keepSubIfdTags))
            return LogError(__func__, "failed to dump the sub-tags of IFD " + directory.ToString());

    // Goes back to the gap and, when the function ends, returns behind the values, where the next
    // directory or value begins.
    const StreamOffsetAutoPopper returnToEnd(stream_, static_cast<std::int64_t>(start),
                                             VYKStream::kFromStart);
    if (!returnToEnd) return LogError(__func__, "failed to push entry offset.");
    // The link is the last field of the table: with 2 entries the table has 2 + 2 * 12 + 4 = 30
    // bytes, so one that starts at 100 has its link at 126. It is written as 0, which ends the
    // chain unless a later DumpIFD fills it in.
    nextLinkPosition = start + tableSize - kTiffLinkSize;
    return WriteTiffTable(stream_, entries, 0, littleEndian_) ||
           LogError(__func__, "failed to dump IFD " + directory.ToString() + " children entries.");
}

// kNoLink marks a directory outside the chain. A filled link is reset to kNoLink, and DumpIFD then
// stores the position of its own table's link in the same variable.
bool TiffDumper::FillLink(const VYKPropertyID& directory, std::uint64_t& linkPosition)
{
    if (linkPosition == kNoLink) return true;
    std::uint32_t offset = 0;
    if (!directory.isChildOf(Vyk::kMakerNoteDirectory) && !GetCurrentRelativeOffset(offset))
        return LogError(
            "DumpIFD", "failed to get current relative offset (during dumping " + directory.ToString() + ")");
    const StreamOffsetAutoPopper returnHere(stream_, static_cast<std::int64_t>(linkPosition),
                                            VYKStream::kFromStart);
    if (!returnHere || !WriteNumbers(stream_, littleEndian_, offset))
        return LogError("DumpIFD", "failed to write a value to the stream, IFD: " + directory.ToString());
    linkPosition = kNoLink;
    return true;
}

bool TiffDumper::DumpSubtag(VYKPropertyItem& item, TiffField& entry, bool keepSubIfdTags)
{
    const bool isMakerNote = item.path == Vyk::kMakerNoteDirectory;
    // Re-encoding comes before anything is measured, because it replaces the value and the size
    // that the room below is computed from.
    if (isMakerNote && codec_ && codec_->MustBeReencoded() && !ReEncodeMakerNote(item))
        return LogError(__func__, "failed to re-encode the Makernote.");

    // A maker note that was never decoded has only its bytes.
    const std::vector<VYKPropertyItem*> children = IsWrittenAsDirectory(item.path)
                                                       ? FindEntries(item.path, keepSubIfdTags)
                                                       : std::vector<VYKPropertyItem*>();
    const bool isDirectory = IsWrittenAsDirectory(item.path) && (!isMakerNote || !children.empty());
    std::uint32_t offset = 0;
    // A directory asks for the same room as DumpIFD will, so its table begins exactly at offset.
    // For a value, the extra byte leaves space for the padding of an odd size.
    if (!MakeRoom(isDirectory ? CalculateTiffTableSize(static_cast<std::uint16_t>(children.size()))
                              : item.size + 1) ||
        !GetCurrentRelativeOffset(offset))
        return LogError(__func__,
                        "failed to obtain current relative offset (tag " + item.path.ToString() + ")");
    entry = TiffField(item, offset);
    if (isMakerNote && makerNoteEnd_ > 0) return DumpMakerNoteInPlace(item, entry);
    if (!isDirectory)
    {
        if (!DumpTagValue(item, entry))
            return LogError(__func__, "failed to dump tag " + item.path.ToString() + " value.");
        // The item holds the bytes of the JPEG thumbnail itself, while TIFF wants the tag to hold
        // their position. The bytes were written as the value, so the entry becomes a single LONG
        // with the offset they got.
        const bool isThumbnail = item.path.GetDepth() == 2 && item.path.GetTag() == TagNumber::kJpegOffset;
        if (isThumbnail) entry = TiffField(entry.tag, kPropertyTypeLong, 1, entry.valueOrOffset);
        return true;
    }
    // Nested directories are not part of the chain, so no link is filled for them and their own
    // stays 0.
    std::uint64_t noLink = kNoLink;
    if (!DumpIFD(item.path, base_, noLink, keepSubIfdTags))
        return LogError(__func__, "failed to dump " + item.path.ToString() + ".");
    std::uint32_t end = 0;
    if (!GetCurrentRelativeOffset(end)) return false;
    // The maker note is listed as one value of plain bytes, so its count covers the table and what
    // follows it: from 500 to 820 it is 320.
    if (isMakerNote) entry = TiffField(entry.tag, kPropertyTypeUndefined, end - offset, offset);
    if (IsIFDPointerTag(item.path)) entry = TiffField(entry.tag, kPropertyTypeLong, 1, offset);
    return true;
}

bool TiffDumper::DumpTagValue(const VYKPropertyItem& item, TiffField& entry)
{
    if (!item.value)
        return LogError(__func__, "failed to dump the value of tag " + item.path.ToString() +
                                      " as the pointer to the data is null");
    const std::uint64_t size = GetValueSize(entry);
    if (size <= kInlineSize) return SetInlineValue(entry, item, littleEndian_);
    return WriteTagValue(stream_, item, littleEndian_) && WritePadding(stream_, size);
}

/// Many maker notes hold offsets that count from the start of the file's TIFF structure. They stay true when
/// the note stays where it was.
void TiffDumper::ReserveMakerNotePlace()
{
    constexpr std::uint32_t kFarthestEnd = 0xFFFF;  // beyond, there might be a large gap before it
    // Those that count from the note itself need no place, which might leave a gap before it.
    const bool canMove =
        codec_ && (codec_->IsStrictTiff() || (codec_->MustBeReencoded() && !codec_->NeedsOffsetCorrection()));
    const std::uint32_t size = exif_.GetTagBytesCount(Vyk::kMakerNoteDirectory);
    const auto begin = exif_.GetTagValueIfPresent<std::uint32_t>(Tags::kParsedMakerNoteOffset);
    // A note that fits into its entry has no place to keep. The subtraction stands in for begin +
    // size, which a damaged offset could make overflow; it can't go below 0, as size was compared
    // with kFarthestEnd before.
    if (canMove || size <= kInlineSize || size > kFarthestEnd || !begin || *begin > kFarthestEnd - size)
        return;
    std::uint32_t headerEnd = 0;
    if (!GetCurrentRelativeOffset(headerEnd) || *begin < headerEnd) return;
    makerNoteBegin_ = *begin;
    // Rounded up to an even position: begin 1000 and size 501 give 1502. An end above 0 is also
    // the sign that a place is reserved.
    makerNoteEnd_ = *begin + size + (*begin + size) % 2;
}

/// Moves on where the next bytes would touch the place that the maker note keeps.
bool TiffDumper::MakeRoom(std::uint64_t size)
{
    std::uint32_t offset = 0;
    if (!GetCurrentRelativeOffset(offset)) return false;
    // With the place from 1000 to 1502, 80 bytes at 900 fit before it, while 200 would reach 1100,
    // so the stream goes on at 1502 and the bytes from 900 to 1000 stay unused. Without a
    // reservation the end is 0 and the first test holds.
    return offset >= makerNoteEnd_ || offset + size <= makerNoteBegin_ ||
           stream_.Seek(static_cast<std::int64_t>(base_ + makerNoteEnd_), VYKStream::kFromStart);
}

bool TiffDumper::DumpMakerNoteInPlace(const VYKPropertyItem& makerNote, TiffField& entry)
{
    entry.valueOrOffset = makerNoteBegin_;
    // The stream returns to where it was, so the values that follow go on as though the note took
    // no space there.
    const StreamOffsetAutoPopper returnHere(stream_, static_cast<std::int64_t>(base_ + makerNoteBegin_),
                                            VYKStream::kFromStart);
    return !!returnHere && makerNote.value && WriteTagValue(stream_, makerNote, littleEndian_);
}

bool TiffDumper::ReEncodeMakerNote(VYKPropertyItem& makerNote)
{
    std::uint32_t offset = 0;
    if (!GetCurrentRelativeOffset(offset)) return false;
    // Either way this is where the note will lie, since MakeRoom moves nothing without a
    // reservation.
    if (makerNoteEnd_ > 0) offset = makerNoteBegin_;
    // Its offsets count from the start of the file, those of the framework from its first directory.
    const bool isMoved = codec_->NeedsOffsetCorrection();
    if (isMoved && !exif_.SetTagValue(Tags::kParsedMakerNoteDataOffset,
                                      Vyk::Value(static_cast<int>(offset) + codec_->ComputeHeaderSize())))
        return LogError(__func__, "failed to correct Makernote offset private tag.");
    char* data = nullptr;
    unsigned int size = 0;
    // A note that the codec can't encode keeps its old bytes, and the dump goes on.
    if (!codec_->Reencode(&data, &size) || !data || size == 0) return true;
    // The item takes over the buffer that the codec handed out, in exchange for its former one.
    delete[] makerNote.value;
    makerNote.value = reinterpret_cast<std::uint8_t*>(data);
    makerNote.size = size;
    makerNote.type = kPropertyTypeUndefined;
    makerNote.isPrivate = false;
    return !isMoved || exif_.SetTagValue(Tags::kParsedMakerNoteOffset, Vyk::Value(offset));
}

bool TiffDumper::GetCurrentRelativeOffset(std::uint32_t& offset)
{
    std::uint64_t position = 0;
    if (!stream_.Tell(position)) return LogError(__func__, "failed to obtain the stream offset.");
    // TIFF offsets have 32 bits. The subtraction is unsigned, so a position before base_ wraps to
    // a huge number and is refused here too.
    if (position - base_ > std::numeric_limits<std::uint32_t>::max())
        return LogError(__func__, "invalid offset value.");
    offset = static_cast<std::uint32_t>(position - base_);
    return true;
}
