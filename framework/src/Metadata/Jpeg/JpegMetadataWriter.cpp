/*
 * Writes the metadata segments of a new JPEG file through a libjpeg compressor. SaveMetaData runs
 * the steps in file order, JFIF, EXIF, colour profile, XMP, Photoshop and the others, and stops at
 * the first failure, so earlier segments may already be written when it returns false. The EXIF
 * block is dumped to memory first, because it has to fit into one segment; while it is too long,
 * WriteExif takes things out of the store and dumps it again. These removals stay in the caller's
 * store.
 */
#include "Metadata/Jpeg/JpegMetadataWriter.h"

#include <Vyk/Foundation/Math/Rational.h>
#include <Vyk/Metadata/MakerNotes/MakerNoteCodec.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>
#include <Vyk/Metadata/Tiff/TiffDumper.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Jpeg/JpegSegments.h"
#include "Metadata/Jpeg/JpegXmp.h"
#include "Metadata/MakerNotes/MovableMakerNote.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

namespace
{

bool WriteSegment(jpeg_compress_struct& compressor, int marker, const std::string& data)
{
    return ExifIO_LibJpeg::RunGuarded(compressor, [&] {
        // The mask lets callers pass a 16-bit marker such as 0xFFE1 or a char, which may be
        // negative: 0xE2 as a signed char is -30 and becomes 0xE2 again. libjpeg adds the marker
        // and the length itself.
        jpeg_write_marker(&compressor, marker & 0xFF, reinterpret_cast<const JOCTET*>(data.data()),
                          static_cast<unsigned int>(data.size()));
    });
}

bool WriteSegments(jpeg_compress_struct& compressor, JpegMarkerId id,
                   const std::vector<std::string>& segments)
{
    const int marker = GetJpegMarkerSignature(id).marker;
    return std::ranges::all_of(
        segments, [&](const std::string& data) { return WriteSegment(compressor, marker, data); });
}

/// The resolution as a 16-bit number; 1 for an absent or senseless one, as the format wants.
std::uint16_t ReadDensity(const VYKExif& exif, int tag)
{
    const auto resolution = exif.GetTagValueIfPresent<double>(Vyk::kMainDirectory + tag).value_or(1);
    // Limited before the cast, as a double beyond the range of the integer type must not be
    // converted: 299.6 gives 300 and 70000 gives 65535. The comparison also turns NaN into 1.
    return resolution > 1 ? static_cast<std::uint16_t>(std::min(std::round(resolution), 65535.0)) : 1;
}

bool WriteJfif(const VYKExif& exif, jpeg_compress_struct& compressor)
{
    // EXIF counts: no unit, inch, centimetre from 1; JFIF from 0.
    const int unit = std::clamp(exif.GetTagValueIfPresent<int>(Tags::kResolutionUnit).value_or(1), 1, 3) - 1;
    // The explicit length is needed, since the text would otherwise end at its first zero.
    std::string data("JFIF\0\1\2", 7);
    data += static_cast<char>(unit);
    for (const int tag : {282, 283})
    {
        const std::uint16_t density = ReadDensity(exif, tag);
        // High byte first: 300 is 0x012C and becomes 01 2C.
        data += static_cast<char>(density >> 8);
        data += static_cast<char>(density);
    }
    data.append(2, '\0');  // no thumbnail
    return WriteSegment(compressor, JPEG_APP0, data);
}

/// The EXIF block; empty after a failure.
std::string Dump(VYKExif& exif, BodyType body)
{
    VYKMutableStreamBuffer stream;
    // Made anew for each dump, since the store may have changed since the last one.
    const auto codec = GetMakerNoteEncoder(Vyk::MakerNoteIdentifier(exif), body, exif);
    if (!TiffDumper(exif, stream, codec.get()).Dump(false)) return {};
    return {static_cast<const char*>(stream.GetBuffer()), stream.GetSize()};
}

/// Some raw files have maker notes that are longer than all that a JPEG file can hold. Only some codecs can
/// do without the values at the end.
bool ShortenMakerNote(std::size_t byteCount, BodyType body, VYKExif& exif)
{
    // The note has to lose this much on top of byteCount. A shorter note is refused below, which
    // also keeps the later subtraction from wrapping.
    constexpr std::size_t kRoomForUpdates = 8192;
    const auto codec = GetMakerNoteEncoder(Vyk::MakerNoteIdentifier(exif), body, exif);
    auto* const movable = dynamic_cast<VYKMakerNoteCodec_Movable*>(codec.get());
    std::vector<signed char> note = exif.GetRawTagValue(Vyk::kMakerNoteDirectory);
    if (!movable || note.size() < byteCount + kRoomForUpdates) return false;
    const auto size = static_cast<std::uint32_t>(note.size());
    std::uint64_t end = 0;
    // Looks for the last place that ends early enough, so that the cut falls on the end of a
    // place. With a note of 70000 bytes and a byteCount of 10000 the bound is 51808; of places
    // ending at 20000, 50000 and 60000, the one at 50000 wins.
    for (const TiffRange& place :
         movable->FindPlaces({reinterpret_cast<std::uint8_t*>(note.data()), size}, size))
        if (place.end <= size - byteCount - kRoomForUpdates) end = std::max(end, place.end);
    // No place ends before the bound, so the note stays whole.
    if (end == 0) return false;
    Vyk::LogWarningFmt("{}: The end of the maker note is left out, as the Exif is too long for a JPEG file.",
                       "ExifIO_LibJpeg::SaveMetaData");
    note.resize(end);
    return exif.SetRawTagValue(Vyk::kMakerNoteDirectory, kPropertyTypeUndefined, note);
}

/// Removes the largest tags, as many as have that many bytes.
void RemoveLargestTags(std::size_t byteCount, VYKExif& exif)
{
    // Sorted by size, largest first; a multimap, as tags may have equal sizes. Tags are collected
    // before the first removal, so the store doesn't change while it is enumerated.
    std::multimap<std::size_t, VYKPropertyID, std::greater<>> tags;
    exif.EnumerateTags(VYKExif::kWithoutMakerNoteTags, [&](const VYKPropertyID& tag, const VYKExif&) {
        for (const VYKPropertyID& directory : {Vyk::kMainDirectory, Vyk::kExifDirectory, Vyk::kGpsDirectory})
            if (tag.isChildOf(directory, true)) tags.emplace(exif.GetTagBytesCount(tag), tag);
        return true;
    });
    for (auto tag = tags.begin(); tag != tags.end() && byteCount > 0; ++tag)
    {
        Vyk::LogWarningFmt("{}: {} is left out, as the Exif is too long for a JPEG file.",
                           "ExifIO_LibJpeg::SaveMetaData", tag->second.ToString());
        exif.RemoveTag(tag->second);
        // The minimum stops the unsigned count at 0. With 5000 bytes to save and tags of 4000,
        // 3000 and 200, the first leaves 1000, the second 0, and the third stays.
        byteCount -= std::min(byteCount, tag->first);
    }
}

bool WriteExif(VYKExif& exif, BodyType body, jpeg_compress_struct& compressor)
{
    const std::size_t limit = GetMaxJpegContentSize(JpegMarkerId::Exif);
    // A failed dump is empty, passes the size checks below without any removal and is refused at
    // the end. The limit is 65527 bytes: with a thumbnail of 10000, a block of 70000 leaves the
    // maker note alone, while one of 80000 asks for it to be shortened by 14473.
    std::string block = Dump(exif, body);
    // Unless it is enough to do without the thumbnail.
    if (block.size() > limit + exif.GetTagBytesCount(Tags::kThumbnailJpegOffset) &&
        ShortenMakerNote(block.size() - limit, body, exif))
        block = Dump(exif, body);
    if (block.size() > limit)
    {
        Vyk::LogWarningFmt("{}: The thumbnail is left out, as the Exif is too long for a JPEG file.",
                           "ExifIO_LibJpeg::SaveMetaData");
        exif.RemoveTag(Vyk::kThumbnailDirectory);
        block = Dump(exif, body);
    }
    // The last resort. The block is measured once more afterwards, and nothing is written if it is
    // still too long.
    if (block.size() > limit)
    {
        RemoveLargestTags(block.size() - limit, exif);
        block = Dump(exif, body);
    }
    return !block.empty() && block.size() <= limit &&
           WriteSegments(compressor, JpegMarkerId::Exif, SplitIntoJpegSegments(JpegMarkerId::Exif, block));
}

bool WriteXmp(std::string_view packet, jpeg_compress_struct& compressor)
{
    if (packet.empty()) return true;
    const std::vector<std::string> segments = SplitJpegXmp(packet);
    // No segments for a packet that isn't empty count as a failure. Extended XMP shares the APP1
    // marker and differs in its signature, so one marker serves both kinds.
    return !segments.empty() && WriteSegments(compressor, JpegMarkerId::Xmp, segments);
}

}  // namespace

bool ExifIO_LibJpeg::SaveICCProfile(const std::vector<signed char>& profile, jpeg_compress_struct& compressor)
{
    // libjpeg splits a long profile into several segments itself.
    return profile.empty() || RunGuarded(compressor, [&] {
               jpeg_write_icc_profile(&compressor, reinterpret_cast<const JOCTET*>(profile.data()),
                                      static_cast<unsigned int>(profile.size()));
           });
}

bool ExifIO_LibJpeg::SaveMetaData(VYKExif& exif, const BinaryBuffers& buffers, BodyType body,
                                  jpeg_compress_struct& compressor)
{
    return WriteJfif(exif, compressor) && WriteExif(exif, body, compressor) &&
           SaveICCProfile(buffers.colorProfile, compressor) && WriteXmp(buffers.xmp, compressor) &&
           WriteSegments(compressor, JpegMarkerId::Photoshop,
                         SplitIntoJpegSegments(JpegMarkerId::Photoshop, buffers.photoshop)) &&
           std::ranges::all_of(buffers.others, [&](const std::string& segment) {
               // The first byte is the marker and the rest the content, as GetOtherSegments builds
               // them.
               return WriteSegment(compressor, segment[0], segment.substr(1));
           });
}
