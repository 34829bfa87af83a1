/*
 * Changes the metadata of a JPEG file by writing changed marker segments, followed by data from
 * the input, to the output path. UpdateSegments gathers the EXIF, XMP and Photoshop segments in
 * one store, applies the changes to a copy, and compares both to replace just the kinds of
 * segments that differ. Until it has succeeded, the work happens in the JpegMarkerUpdate in
 * memory, so an error up to then leaves the output untouched. An EXIF block that grows too long is
 * tried again in smaller forms before the update gives up.
 */
#include "Metadata/Jpeg/JpegFileUpdate.h"

#include <Vyk/Foundation/Math/Rational.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Iptc/PhotoshopBlocks.h>
#include <Vyk/Metadata/Tiff/TiffUpdate.h>

#include "Foundation/Files/SafeFileWriter.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/RequiredTags.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Jpeg/JpegMarkerUpdate.h"
#include "Metadata/Jpeg/JpegMetadataReader.h"
#include "Metadata/Jpeg/JpegXmp.h"
#include "Metadata/Jpeg/LibJpeg.h"
#include "Metadata/Jpeg/SegmentBlocks.h"

#include <algorithm>
#include <limits>
#include <span>
#include <utility>

using Vyk::Metadata::IsNewDirectory;
using Vyk::Metadata::Location;
using Vyk::Metadata::MetadataUpdateStatus;

namespace
{

/// Replaces the segments that count. Further ones, which no program should write, stay.
void ReplaceFirst(JpegMarkerId id, std::vector<std::string> segments, JpegMarkerUpdate& markers,
                  std::size_t count = 1)
{
    // The old data comes without its signature, which has to be put in front again. With three old
    // segments and a count of 1, the second and third follow behind the new ones. They are copied
    // before the markers change, as old holds only views.
    const std::vector<std::string_view> old = markers.GetMultipleMarkerData(id);
    for (std::size_t i = count; i < old.size(); ++i)
        segments.emplace_back(GetJpegMarkerSignature(id).signature).append(old[i]);
    markers.SetMultipleMarkerData(id, segments);
}

bool ReplaceXmp(const std::string& old, const std::string& packet, JpegMarkerUpdate& markers)
{
    std::vector<std::string> segments = SplitJpegXmp(packet);
    // No segments for a packet with content means that it cannot be split to fit; the markers are
    // still unchanged then. An empty packet is no error and takes the first XMP segment away.
    if (segments.empty() && !packet.empty()) return false;
    const std::vector<std::string_view> packets = markers.GetMultipleMarkerData(JpegMarkerId::Xmp);
    // The old packet was put together from the main and the extended segments. If it differs from
    // the first segment, the extended ones took part in it, and they must go because the new
    // packet replaces their content as well.
    const bool hadExtension = !packets.empty() && packets.front() != old;
    if (hadExtension) markers.RemoveMarker(JpegMarkerId::ExtendedXmp);
    ReplaceFirst(JpegMarkerId::Xmp, std::move(segments), markers);
    return true;
}

/// For the programs that read no further one.
bool HasTablesInFirstSegment(const std::string& block)
{
    VYKStreamBuffer stream(block.data(), block.size());
    VYKExifLocal exif;
    TiffParserBase parser(stream, exif, TiffSource::ExifBlock);
    if (!parser.ParseTiff()) return false;
    const auto& tables = parser.GetIfdOffsetsInfo();
    // A directory that the block does not have is no obstacle. One at offset 65000 with 1000 bytes
    // would end at 66000, beyond any JPEG segment, whose length field has 16 bits.
    return std::ranges::all_of(
        std::initializer_list{Vyk::kMainDirectory, Vyk::kExifDirectory, Vyk::kGpsDirectory},
        [&](const VYKPropertyID& path) {
            const auto table = tables.find(path);
            return table == tables.end() ||
                   table->second.offset + table->second.size <= GetMaxJpegContentSize(JpegMarkerId::Exif);
        });
}

MetadataUpdateStatus ReplaceExif(VYKStreamBuffer& oldBlock, const VYKExif& exif, const TiffParserBase& parser,
                                 std::size_t segmentCount, JpegMarkerUpdate& markers)
{
    std::string block;
    // Replaces block only on success. Each call starts again from the old block, so the second
    // attempt does not build on the first.
    const auto write = [&](KeepUnknownData keep) {
        VYKMutableStreamBuffer output;
        if (!UpdateTiffData(oldBlock, output, std::numeric_limits<std::uint32_t>::max(), exif,
                            parser.GetByteOrder(), parser.GetIfdOffsetsInfo(), SkipPaddingData::No, keep))
            return false;
        block.assign(static_cast<const char*>(output.GetBuffer()), output.GetSize());
        return true;
    };
    // A block over the limit is accepted only if the file already spread its EXIF over several
    // segments.
    const auto fits = [&] {
        return block.size() <= GetMaxJpegContentSize(JpegMarkerId::Exif) ||
               (segmentCount > 1 && HasTablesInFirstSegment(block));
    };
    // Without tags in the main directory nothing is written, and block stays empty.
    if (!GetIfdTags(exif, Vyk::kMainDirectory).empty() && !write(KeepUnknownData::All))
        return MetadataUpdateStatus::Error;
    // Some cameras fill the segment to its limit.
    if (!fits() && !write(KeepUnknownData::Previews)) return MetadataUpdateStatus::Error;
    // Returns before the markers are touched, so the caller can drop some tags and try again.
    if (!fits()) return MetadataUpdateStatus::JpegSizeLimitError;
    // All segments that were joined into the old block are replaced, since their content is now in
    // the new one.
    ReplaceFirst(JpegMarkerId::Exif, SplitIntoJpegSegments(JpegMarkerId::Exif, block), markers, segmentCount);
    return MetadataUpdateStatus::Success;
}

/// What EXIF wants of the main directory. A JFIF header has told the resolution so far.
bool AddRequiredMainTags(const jpeg_decompress_struct& header, VYKExif& exif)
{
    using Rational = Vyk::Rational_T<unsigned int>;
    constexpr int kInch = 2;
    constexpr int kCentred = 1;
    constexpr unsigned int kScreen = 72;
    // A JFIF unit of 0 gives only the shape of the pixels and no resolution, so the default
    // applies to it too.
    const bool isKnown = header.saw_JFIF_marker && header.density_unit > 0;
    // JFIF counts inches as 1 and centimetres as 2, EXIF as 2 and 3, hence the added 1. A header
    // with unit 2 and a density of 28 gives 28/1 and the unit 3.
    return exif.SetTagValue(Tags::kXResolution, Rational(isKnown ? header.X_density : kScreen, 1)) &&
           exif.SetTagValue(Tags::kYResolution, Rational(isKnown ? header.Y_density : kScreen, 1)) &&
           exif.SetTagValue(Tags::kResolutionUnit, isKnown ? header.density_unit + 1 : kInch) &&
           exif.SetTagValue(Tags::kYCbCrPositioning, kCentred);
}

/// Completes the directories that the changes have made.
bool AddRequiredTags(VYKStream& file, const VYKExif& old, VYKExif& exif)
{
    const bool hasNewMain = IsNewDirectory(Vyk::kMainDirectory, old, exif);
    const bool hasNewExif = IsNewDirectory(Vyk::kExifDirectory, old, exif);
    if (!hasNewMain && !hasNewExif) return true;

    // Reading the header moves the stream, which UpdateJpegMetadata still needs for copying. This
    // puts the position back on every way out.
    const StreamOffsetAutoPopper returnHere(file, 0, VYKStream::kFromStart);
    jpeg_decompress_struct header;
    if (!returnHere || !ExifIO_LibJpeg::Open(header, file)) return false;
    // From here on, failures are kept in isDone and do not return, so that the header is always
    // closed.
    bool isDone = ExifIO_LibJpeg::ReadHeader(header, ExifIO_LibJpeg::LoadType::AllMetadata);
    if (isDone && hasNewMain) isDone = AddRequiredMainTags(header, exif);
    if (isDone && hasNewExif)
        isDone = AddRequiredJpegExifTags(exif) && exif.SetTagValue(Tags::kPixelWidth, header.image_width) &&
                 exif.SetTagValue(Tags::kPixelHeight, header.image_height);
    VYKExifLocal profile;
    // Comes after AddRequiredJpegExifTags, so for an image with its own colour profile this value
    // is the one that stands.
    if (isDone && hasNewExif && ExifIO_LibJpeg::LoadICCProfile(header, profile))
        isDone = exif.SetTagValue(Tags::kColorSpace, kUncalibratedColorSpace);
    ExifIO_LibJpeg::Close(header);
    return isDone;
}

/// Leaves what has changed to XMP, which counts before EXIF. Answers whether there was any.
bool RemoveChangesInXmp(std::span<const Location> locations, const VYKExif& old, VYKExif& exif)
{
    constexpr std::pair<VYKPropertyID, Location> kTags[] = {
        {Tags::kImageDescription, Location::XMPIPTC}, {Tags::kArtist, Location::XMPIPTC},
        {Tags::kCopyright, Location::XMPIPTC},        {Tags::kRating, Location::XMP},
        {Tags::kRatingPercent, Location::XMP},
    };
    bool isRemoved = false;
    for (const auto& [tag, location] : kTags)
    {
        const bool isChanged = exif.HasTag(tag) && exif.GetRawTagValue(tag) != old.GetRawTagValue(tag);
        if (!isChanged || std::ranges::find(locations, location) == locations.end()) continue;
        exif.RemoveTag(tag);
        isRemoved = true;
    }
    return isRemoved;
}

MetadataUpdateStatus UpdateSegments(VYKStream& file, const Vyk::Metadata::MetadataChanges& changes,
                                    JpegMarkerUpdate& markers)
{
    const auto [exifBlock, segmentCount] = JoinExif(markers.GetMultipleMarkerData(JpegMarkerId::Exif));
    // The TIFF header has 8 bytes, the number of entries 2 and one entry 12, which makes 22.
    // Anything shorter is treated as no EXIF at all, and the parser is not run.
    constexpr std::size_t kShortestExif = 22;  // the header and a table with one entry
    const bool hasExif = exifBlock.size() >= kShortestExif;
    VYKStreamBuffer input(exifBlock.data(), hasExif ? exifBlock.size() : 0);
    VYKExifLocal exif;
    TiffParserBase parser(input, exif, TiffSource::ExifBlock);
    if (hasExif && !parser.ParseTiff()) return MetadataUpdateStatus::Error;

    // Some programs write into the EXIF block what belongs into other segments.
    const bool isMisplaced = exif.HasTag(Tags::kXmpPacket) || exif.HasTag(VYKExifTag_Photoshop);
    // From here on exif also receives the packet and the resources of the other segments, so
    // isMisplaced has to be settled before.
    StoreJpegXmp(markers.GetMultipleMarkerData(JpegMarkerId::Xmp),
                 markers.GetMultipleMarkerData(JpegMarkerId::ExtendedXmp), exif);
    StoreJpegPhotoshopResources(markers.GetMultipleMarkerData(JpegMarkerId::Photoshop), exif);
    std::optional<VYKExif> updated = ApplyChanges(changes, exif);
    if (!updated) return MetadataUpdateStatus::Error;

    // XMP and Photoshop data are compared as blocks of their own, so a change in one kind leaves
    // the segments of the others as they are. Misplaced data forces all kinds to be written, even
    // without a change.
    const SegmentBlocks old = TakeSegmentBlocks(exif);
    const SegmentBlocks blocks = TakeSegmentBlocks(*updated);
    if (!AddRequiredTags(file, exif, *updated)) return MetadataUpdateStatus::Error;
    if (isMisplaced || blocks.photoshop != old.photoshop)
        markers.SetMultipleMarkerData(JpegMarkerId::Photoshop,
                                      SplitIntoJpegSegments(JpegMarkerId::Photoshop, blocks.photoshop));
    if ((isMisplaced || blocks.xmp != old.xmp) && !ReplaceXmp(old.xmp, blocks.xmp, markers))
        return MetadataUpdateStatus::JpegSizeLimitError;
    if (!isMisplaced && *updated == exif) return MetadataUpdateStatus::Success;
    // If the block is too long, changed tags that XMP holds as well are taken out of EXIF. When
    // that leaves EXIF as it was, no new block is needed; otherwise one more attempt follows with
    // the shorter set.
    MetadataUpdateStatus status = ReplaceExif(input, *updated, parser, segmentCount, markers);
    if (status == MetadataUpdateStatus::JpegSizeLimitError &&
        RemoveChangesInXmp(changes.locations, exif, *updated))
        status = *updated == exif ? MetadataUpdateStatus::Success
                                  : ReplaceExif(input, *updated, parser, segmentCount, markers);
    if (status == MetadataUpdateStatus::JpegSizeLimitError)
        Vyk::LogErrorFmt("{}: The Exif is too long for a JPEG file.", "UpdateJpegMetadata");
    return status;
}

}  // namespace

MetadataUpdateStatus UpdateJpegMetadata(const std::string& inputPath, const std::string& outputPath,
                                        const Vyk::Metadata::MetadataChanges& changes)
{
    VYKStreamFile input(Vyk::FromFileSystem(inputPath), VYKStreamFile::kRead);
    if (!input.IsReady()) return MetadataUpdateStatus::FileIOError;
    JpegMarkerUpdate markers;
    if (!markers.Read(input))
        return Vyk::FailFmt<MetadataUpdateStatus::Error>("{}: {} is no complete JPEG file.", __func__,
                                                         inputPath);
    const MetadataUpdateStatus status = UpdateSegments(input, changes, markers);
    if (status != MetadataUpdateStatus::Success) return status;

    const std::string start = markers.Serialize();
    // Opened only after all segments are ready. Commit runs last and only if both writes
    // succeeded, so a failed copy is never committed.
    Vyk::SafeFileWriter output(outputPath);
    return output.Write(start.data(), start.size()) && output.WriteFrom(input) && output.Commit()
               ? MetadataUpdateStatus::Success
               : MetadataUpdateStatus::FileIOError;
}
