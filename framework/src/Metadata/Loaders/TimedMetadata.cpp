/*
 * Walks nested data in which each part tells its own length: a sample of the metadata track is a
 * row of records, and some records are a row of TIFF blocks. The tags of maker-note blocks are
 * parsed into a local store and copied to the caller's. All these blocks draw on one parsing
 * budget, set from the size of the stream. A bad length ends the walk and an exception is only
 * logged; tags added before that stay.
 */
#include "Metadata/Loaders/TimedMetadata.h"

#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Loaders/Bmff.h>
#include <Vyk/Metadata/Tiff/TiffParser.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Streams/Archives.h"

#include <memory>

namespace
{

constexpr int kTrack = 3;
constexpr std::uint32_t kRecordHeaderSize = 12;
constexpr std::uint32_t kBlockHeaderSize = 8;

using Budget = std::shared_ptr<TiffBudget>;

void AddMakerNoteTags(const std::vector<signed char>& tiff, const Budget& budget, VYKExif& exif)
{
    VYKStreamBuffer stream(tiff.data(), tiff.size());
    VYKExifLocal tags;
    TiffParser parser(stream, tags);
    parser.SetBudget(budget);
    if (!parser.ParseFirstDirectory(Vyk::kMainDirectory)) return;
    tags.EnumerateTags(VYKExif::kAllTags, [&](const VYKPropertyID& path, const VYKExif&) {
        // The block numbers its tags under its own main directory; here they move, with the same
        // number, type and raw value, under the maker note.
        if (path.isChildOf(Vyk::kMainDirectory, true))
            exif.SetRawTagValue(Vyk::kMakerNoteDirectory + path.GetTag(), tags.GetTagType(path),
                                tags.GetRawTagValue(path));
        return true;
    });
}

/// A record is a row of blocks, each a TIFF structure with the tags of one directory.
void ReadRecord(ReadVYKStreamArchive& archive, std::uint32_t size, const Budget& budget, VYKExif& exif)
{
    // The size of a block includes its header. With 50 bytes left, a block of 30 leaves 20; a rest
    // of 8 or less has no room for content and ends the loop.
    while (size > kBlockHeaderSize)
    {
        std::uint32_t blockSize = 0;
        std::uint32_t directory = 0;
        archive(blockSize, directory);
        // The lower bound keeps the length read below from wrapping and makes each turn use up at
        // least 8 bytes; the upper one keeps the remaining size from wrapping.
        if (blockSize < kBlockHeaderSize || blockSize > size) return;
        // Blocks of other directories are read as well, since this is what moves the archive on to
        // the next block.
        const std::vector<signed char> tiff = archive.ReadBytes(blockSize - kBlockHeaderSize);
        if (directory == static_cast<std::uint32_t>(Vyk::kMakerNoteDirectory.GetTag()))
            AddMakerNoteTags(tiff, budget, exif);
        size -= blockSize;
    }
}

void ReadRecords(VYKStream& stream, VYKExif& exif)
{
    constexpr int kMaximumRecords = 64;
    constexpr std::uint16_t kFirstTiffRecord = 7;
    constexpr std::uint16_t kLastTiffRecord = 9;
    SeekToChunkOffset(stream, kTrack);
    std::uint32_t size = GetSampleSize(stream, kTrack);
    const auto budget = std::make_shared<TiffBudget>();
    if (!stream.Size(budget->bytes)) return;
    ReadVYKStreamArchive archive(stream, true);
    for (int i = 0; i < kMaximumRecords && size >= kRecordHeaderSize; ++i)
    {
        std::uint64_t position = 0;
        std::uint32_t recordSize = 0;
        std::uint16_t type = 0;
        std::uint16_t unknown = 0;
        std::uint32_t alsoUnknown = 0;
        if (!stream.Tell(position)) return;
        archive(recordSize, type, unknown, alsoUnknown);
        // The same two bounds as for blocks. A record of exactly 12 bytes is valid and has no
        // content.
        if (recordSize < kRecordHeaderSize || recordSize > size) return;
        if (type >= kFirstTiffRecord && type <= kLastTiffRecord)
            ReadRecord(archive, recordSize - kRecordHeaderSize, budget, exif);
        // Seeks from the start of the record, so the next one is found however much of this one
        // was read.
        if (!stream.Seek(static_cast<std::int64_t>(position + recordSize), VYKStream::kFromStart)) return;
        size -= recordSize;
    }
}

}  // namespace

void AddTimedMakerNoteTags(VYKStream& stream, VYKExif& exif)
{
    try
    {
        ReadRecords(stream, exif);
    }
    catch (const std::exception& error)
    {
        Vyk::LogWarningFmt("{}: {}", __func__, error.what());
    }
}
