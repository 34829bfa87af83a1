/*
 * Writes changed metadata into a TIFF file or EXIF block while everything else keeps its place.
 * Image data, values behind the maker note and values of unread entries are collected first, and
 * FindCopyLimit derives from them how much of the start of the input must be preserved.
 * UpdateTiffData copies that part to a new output and has the metadata written over and behind it.
 * FindTiffChanges goes the same way without the copy and returns just the pieces that differ. The
 * pointer in the header is written last, when the place of the first table is known.
 */
#include <Vyk/Metadata/Tiff/TiffUpdate.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/PropertyTree.h"
#include "Metadata/MakerNotes/MakerNoteLayout.h"
#include "Metadata/Streams/Archives.h"
#include "Metadata/Tiff/TiffChanges.h"
#include "Metadata/Tiff/TiffMetadataWriter.h"
#include "Metadata/Tiff/TiffSlots.h"
#include "Metadata/Tiff/TiffValues.h"

#include <algorithm>
#include <limits>

namespace
{

// Offsets in a TIFF file have 32 bits, so no stream may be larger, whatever limit the caller
// allows.
constexpr std::uint64_t kLargestOffset = std::numeric_limits<std::uint32_t>::max();
constexpr const char* kOperation = "UpdateTiffData";

// False stands both for an unknown size and for one above the limit; a size equal to the limit
// passes. After success the size fits into 32 bits, which the casts of the callers rely on.
bool CheckStreamSizeLimit(VYKStream& stream, std::uint64_t sizeLimit, std::uint64_t& size)
{
    if (stream.Size(size)) return size <= std::min(sizeLimit, kLargestOffset);
    return Vyk::FailFmt("{}: Failed to get stream size.", VYK_FUNCTION);
}

/// Copies the start of the input; what is missing becomes zeros.
bool CopyFixedData(VYKStream& input, VYKMutableStreamBuffer& output, std::uint64_t size,
                   std::uint64_t outputSize)
{
    constexpr std::uint64_t kBlockSize = 1024 * 1024;
    // Seeking first makes room for everything at once.
    if (!input.Seek(0, VYKStream::kFromStart) ||
        !output.Seek(static_cast<std::int64_t>(outputSize), VYKStream::kFromStart) ||
        !output.Seek(0, VYKStream::kFromStart))
        return Vyk::FailFmt("{}: Failed to seek the stream.", VYK_FUNCTION);
    std::vector<std::uint8_t> block(std::min(size, kBlockSize));
    // The position advances by whole blocks and may pass the size at the end, while the count
    // never does: 2.5 MiB are copied as 1, 1 and 0.5 MiB. With a size of zero the loop does not
    // run, so the empty block cannot stall it.
    for (std::uint64_t position = 0; position < size; position += block.size())
    {
        const std::uint64_t count = std::min<std::uint64_t>(block.size(), size - position);
        if (!input.ReadExactly(block.data(), count))
            return Vyk::FailFmt("{}: Failed to read fixed data.", VYK_FUNCTION);
        if (!output.WriteExactly(block.data(), count))
            return Vyk::FailFmt("{}: Failed to write fixed data.", VYK_FUNCTION);
    }
    return true;
}

/// What the maker note uses behind its end keeps its place, like the data of images.
void AddValuesBehindMakerNote(VYKStream& input, const VYKExif& exif, const IfdPlacements& placements,
                              std::uint32_t inputSize, std::vector<TiffRange>& data)
{
    const auto directory = placements.find(Vyk::kExifDirectory);
    if (directory == placements.end()) return;
    const auto note = directory->second.items.find(Vyk::kMakerNoteDirectory);
    // Without an Exif directory or a maker note there is nothing to add, and the data stays as it
    // was.
    if (note == directory->second.items.end() || !input.Seek(note->second.offset, VYKStream::kFromStart))
        return;
    const std::uint64_t begin = note->second.offset;
    for (const TiffRange& range : FindValuesBehindMakerNote(input, {begin, begin + note->second.size}, exif))
        if (range.end <= inputSize) data.push_back(range);
}

/// The values of entries that are written again as they are keep their places, too.
void AddUnreadValues(const IfdPlacements& placements, std::uint32_t inputSize, std::vector<TiffRange>& data)
{
    for (const auto& [path, directory] : placements)
        for (const auto& [number, entry] : directory.unreadEntries)
        {
            const std::uint64_t end = entry.valueOrOffset + GetValueSize(entry);
            // A value that fits into its entry moves along with it and needs no place. One that
            // reaches beyond the input has no complete data to protect, and keeping it would push
            // the limit past the end of the file.
            if (GetValueSize(entry) > kInlineSize && end <= inputSize)
                data.push_back({entry.valueOrOffset, end});
        }
}

/// The end of what keeps its place.
std::optional<std::uint32_t> FindCopyLimit(VYKStream& input, std::uint32_t inputSize, const VYKExif& exif,
                                           const std::vector<TiffRange>& imageData,
                                           const IfdPlacements& placements, SkipPaddingData skipPadding,
                                           KeepUnknownData keep)
{
    // The limit starts at the end of the known fixed data and is then raised, never lowered, by
    // what the following steps find.
    const std::optional<std::uint32_t> fixedEnd = FindFixedEnd(placements, imageData);
    if (!fixedEnd) return Vyk::FailFmt<std::nullopt>("{}: Failed to compute max fixed offset.", kOperation);
    // An input without bytes has no gaps to search and no padding to skip.
    if (inputSize == 0) return fixedEnd;
    std::uint32_t copyLimit = *fixedEnd;
    if (skipPadding == SkipPaddingData::Yes)
    {
        // New metadata would pass for the missing pixels.
        if (inputSize < *fixedEnd)
            return Vyk::FailFmt<std::nullopt>("{}: Expected original stream size is {}, observed {}.",
                                              kOperation, *fixedEnd, inputSize);
        // Raises the limit to the first movable table or value. With fixed data up to 5000 and
        // such a table at 6000 the bytes between them are kept unseen. The result has a value in
        // every case, and the check above ensures that it does not fall below the fixed end.
        copyLimit = *ComputeMinEditableOffset(inputSize, copyLimit, placements);
    }
    // Has to follow the step above, because it searches from the limit found so far.
    copyLimit = FindUnknownDataEnd(input, inputSize, copyLimit, placements, keep);
    // If a tag points to data of unknown place, no byte of the input can be given up. The limit
    // may already lie behind the input when image data was cut short and padding is not skipped,
    // hence the maximum.
    return HasUnknownPointers(exif, placements) ? std::max(copyLimit, inputSize) : copyLimit;
}

/// Writes all that keeps its place.
bool WriteFixedData(VYKStream& input, std::uint32_t inputSize, VYKMutableStreamBuffer& output,
                    ByteOrder byteOrder, std::uint32_t copyLimit)
{
    // A new file gets a header first; its pointer to the first table is filled in by
    // WriteMetadata.
    if (inputSize == 0)
    {
        if (WriteTiffHeader(output, byteOrder == ByteOrder::LittleEndian)) return true;
        return Vyk::FailFmt("{}: failed to read the Tiff header.", kOperation);
    }
    // The limit can exceed the input: with 60000 bytes of input and a limit of 70000, the last
    // 10000 bytes of the output are zeros, and the offsets of what follows stay right.
    if (CopyFixedData(input, output, std::min(inputSize, copyLimit), copyLimit)) return true;
    return Vyk::FailFmt("{}: Failed to copy fixed data.", kOperation);
}

/// Writes the new metadata over and behind what keeps its place.
bool WriteMetadata(VYKStream& input, VYKStream& output, std::uint64_t sizeLimit, const VYKExif& exif,
                   ByteOrder byteOrder, const std::vector<TiffRange>& imageData,
                   const IfdPlacements& placements, std::uint32_t copyLimit, OldPlaces oldPlaces)
{
    const bool machineByteOrder = IsMachineByteOrder(byteOrder);
    const std::optional<std::uint32_t> firstOffset =
        TiffMetadataWriter(input, output, exif, machineByteOrder, placements, imageData, copyLimit, oldPlaces)
            .Write();
    if (!firstOffset) return Vyk::FailFmt("{}: Failed to update IFD tree.", kOperation);
    // The writer decides where the first table goes, so the pointer can be set only after it has
    // finished.
    if (!output.Seek(kTiffPointerPosition, VYKStream::kFromStart) ||
        !WriteNumbers(output, machineByteOrder, *firstOffset))
        return Vyk::FailFmt("{}: Failed to write offset.", kOperation);
    std::uint64_t size = 0;
    // The size is known only now, so after a failure the output already holds data and must not be
    // used.
    if (CheckStreamSizeLimit(output, sizeLimit, size)) return true;
    return Vyk::FailFmt("{}: Output file is too big.", kOperation);
}

}  // namespace

bool UpdateTiffData(VYKStream& input, VYKMutableStreamBuffer& output, std::uint64_t sizeLimit,
                    const VYKExif& exif, ByteOrder byteOrder, const IfdPlacements& placements,
                    SkipPaddingData skipPadding, KeepUnknownData keep)
{
    std::uint64_t size = 0;
    if (!CheckStreamSizeLimit(input, sizeLimit, size))
        return Vyk::FailFmt("{}: Input file is too big.", VYK_FUNCTION);
    const auto inputSize = static_cast<std::uint32_t>(size);
    // With skipped padding, the data of all images must be known, or the update ends here.
    // Otherwise the thumbnail is the only image data that is taken into account.
    auto imageData = skipPadding == SkipPaddingData::Yes ? GetAllImageData(exif)
                                                         : std::optional(GetThumbnailData(exif, inputSize));
    if (!imageData) return false;
    AddValuesBehindMakerNote(input, exif, placements, inputSize, *imageData);
    AddUnreadValues(placements, inputSize, *imageData);
    const auto copyLimit = FindCopyLimit(input, inputSize, exif, *imageData, placements, skipPadding, keep);
    // Runs of padding are offered as room unless all unknown data is to be kept, since a maker
    // note might count on them.
    OldPlaces oldPlaces = keep == KeepUnknownData::All ? OldPlaces::Reuse : OldPlaces::ReuseWithPadding;
    // Many programs read only the first segment of such an EXIF block.
    if (skipPadding == SkipPaddingData::No && inputSize > kLongestJpegSegment) oldPlaces = OldPlaces::Repack;
    // The order matters: the copy comes first, because the metadata may reuse old places within
    // the copied bytes and would otherwise be overwritten by it.
    return copyLimit && WriteFixedData(input, inputSize, output, byteOrder, *copyLimit) &&
           WriteMetadata(input, output, sizeLimit, exif, byteOrder, *imageData, placements, *copyLimit,
                         oldPlaces);
}

std::optional<TiffChanges> FindTiffChanges(VYKStream& input, const VYKExif& exif, ByteOrder byteOrder,
                                           const IfdPlacements& placements, bool mayAppend)
{
    constexpr std::uint32_t kLargeFile = 8 * 1024 * 1024;
    constexpr std::uint32_t kMostGivenUp = 1024 * 1024;
    std::uint64_t size = 0;
    // An empty input has nothing that could be changed in place.
    if (!CheckStreamSizeLimit(input, kLargestOffset, size) || size == 0) return std::nullopt;
    const auto inputSize = static_cast<std::uint32_t>(size);
    auto imageData = GetAllImageData(exif);
    if (!imageData) return std::nullopt;
    AddValuesBehindMakerNote(input, exif, placements, inputSize, *imageData);
    AddUnreadValues(placements, inputSize, *imageData);
    // Padding is skipped, so an input that ends before its fixed data is refused and the limit
    // cannot exceed the input size. The difference below relies on that.
    const auto copyLimit = FindCopyLimit(input, inputSize, exif, *imageData, placements, SkipPaddingData::Yes,
                                         KeepUnknownData::All);
    if (!copyLimit) return std::nullopt;

    TiffChanges changes;
    // A large file is extended if little would be saved by cutting it: 40 MiB with a limit of 39.5
    // MiB gives up half a MiB and is appended to. With 12 MiB and a limit of 10 MiB, the 2 MiB at
    // the end are reclaimed instead.
    changes.isAppended = mayAppend && inputSize >= kLargeFile && inputSize - *copyLimit <= kMostGivenUp;
    // When appending, the whole input counts as fixed, so the new metadata goes behind its last
    // byte.
    changes.copyLimit = changes.isAppended ? inputSize : *copyLimit;
    // The pieces take the place of the output stream. The fixed data is not copied into them, so
    // they receive the metadata and the pointer in the header.
    if (!WriteMetadata(input, changes.pieces, kLargestOffset, exif, byteOrder, *imageData, placements,
                       changes.copyLimit, changes.isAppended ? OldPlaces::Keep : OldPlaces::Reuse))
        return std::nullopt;
    return changes;
}

std::vector<VYKPropertyID> GetIfdTags(const VYKExif& exif, const VYKPropertyID& directory)
{
    std::vector<VYKPropertyID> tags;
    const VYKExif::Node* node = exif.GetProperties().FindNode(directory.GetPath());
    if (!node || !node->GetChildren()) return tags;
    // A node without an item merely leads to deeper tags, for instance when a directory has
    // contents but its pointer tag is not stored. It gives no entry in the table.
    for (const auto& [tag, child] : *node->GetChildren())
        if (child.GetItem()) tags.push_back(directory + tag);
    return tags;
}

std::uint32_t CalculateTiffTableSize(std::uint16_t entryCount)
{
    // A table is the count, the entries and the link to the next directory: two entries take 2 +
    // 24 + 4 = 30 bytes. Even the largest 16-bit count stays far below the range of the result.
    return kTiffCountSize + entryCount * kTiffEntrySize + kTiffLinkSize;
}
