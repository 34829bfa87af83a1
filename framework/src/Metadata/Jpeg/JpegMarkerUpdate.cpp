/*
 * Takes apart the start of a JPEG file up to its first scan, lets segments be replaced or removed
 * by kind, and puts the start together again. Read has to come first: it fills the segment list
 * and notes how far the segments lay from the point where the list ends. Serialize sorts the
 * segments, works out the same distances for the new layout, and uses both sets to correct offsets
 * in the multi-picture index and the EXIF block. What follows the segments is the fixed point of
 * these distances, as it is no part of the result.
 */
#include "Metadata/Jpeg/JpegMarkerUpdate.h"

#include <Vyk/Foundation/Memory/ByteOrder.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Metadata/Jpeg/MultiPicture.h"
#include "Metadata/Jpeg/OffsetsBehindImage.h"

#include <algorithm>
#include <span>

namespace
{

constexpr std::uint16_t kApp0 = 0xFFE0;
constexpr std::uint16_t kStartOfImage = 0xFFD8;
constexpr std::uint16_t kEndOfImage = 0xFFD9;
constexpr std::uint16_t kStartOfScan = 0xFFDA;
constexpr std::size_t kMarkerSize = 2;
constexpr std::size_t kLengthSize = 2;

/// Restart markers and the like, which no data follows.
bool IsBare(std::uint16_t marker)
{
    return marker == 0xFF01 || (marker >= 0xFFD0 && marker <= kStartOfImage);
}

}  // namespace

// APP0 gets 0, EXIF 1, XMP 2, extended XMP 3, Photoshop 4 and the rest 5, so other kinds land
// behind the known ones.
int JpegMarkerUpdate::Segment::GetRank() const
{
    if (marker == kApp0) return 0;
    int rank = 1;
    for (const JpegMarkerId id :
         {JpegMarkerId::Exif, JpegMarkerId::Xmp, JpegMarkerId::ExtendedXmp, JpegMarkerId::Photoshop})
    {
        if (GetJpegSegmentContent(id, marker, GetData())) return rank;
        ++rank;
    }
    return rank;
}

// Collects bytes until one that is neither 0 nor 0xFF follows an 0xFF. Skipped bytes stay in the
// segment, so they are written back: FF FF E1 gives the marker 0xFFE1 and a headerSize of 3. False
// when the stream ends first.
bool JpegMarkerUpdate::ReadMarker(VYKStream& stream, Segment& segment)
{
    char byte = 0;
    bool isMarker = false;
    while (!isMarker && stream.ReadExactly(&byte, 1))
    {
        isMarker = segment.bytes.ends_with('\xFF') && byte != '\0' && byte != '\xFF';
        segment.bytes += byte;
    }
    segment.marker = static_cast<std::uint16_t>(0xFF00 | static_cast<std::uint8_t>(byte));
    segment.headerSize = segment.bytes.size();
    return isMarker;
}

bool JpegMarkerUpdate::ReadData(VYKStream& stream, Segment& segment)
{
    char length[kLengthSize];
    if (!stream.ReadExactly(length, kLengthSize)) return false;
    // The length is big-endian and counts its own two bytes: 00 10 means 14 bytes of data, and a
    // value below 2 is refused.
    const std::size_t size = ReadWithByteOrder<std::uint16_t>(length, false);
    if (size < kLengthSize) return false;
    segment.bytes.append(length, kLengthSize);
    segment.headerSize += kLengthSize;
    segment.bytes.resize(segment.headerSize + size - kLengthSize);
    return stream.ReadExactly(segment.bytes.data() + segment.headerSize, size - kLengthSize);
}

bool JpegMarkerUpdate::Read(VYKStream& stream)
{
    segments_.clear();
    Segment segment;
    // Stray bytes before the start of image make the header longer than two bytes and are refused,
    // though they are tolerated before later markers.
    if (!ReadMarker(stream, segment) || segment.marker != kStartOfImage || segment.headerSize != kMarkerSize)
        return false;
    while (true)
    {
        segment = {};
        if (!ReadMarker(stream, segment)) return false;
        if (segment.marker == kStartOfScan || segment.marker == kEndOfImage) break;
        if (!IsBare(segment.marker) && !ReadData(stream, segment)) return false;
        segments_.push_back(std::move(segment));
    }
    // Counted from the back. With segments of 18 and 104 bytes, both with 4-byte headers, the
    // second gets oldEnd 0 and oldStart 100, the first gets 104 and 118, and oldSize_ becomes 124.
    std::uint64_t distance = 0;
    for (auto read = segments_.rbegin(); read != segments_.rend(); ++read)
    {
        read->oldEnd = distance;
        read->oldStart = distance + read->GetData().size();
        distance += read->bytes.size();
    }
    oldSize_ = kMarkerSize + distance;
    // Kept apart from the segments, as SetMultipleMarkerData passes on just the distances of the
    // first segment it replaces.
    if (const auto exif = FindExif(); !exif.empty()) oldExifEnd_ = exif.back()->oldEnd;
    // Goes back over the marker that ended the loop and the bytes before it, as they belong to the
    // rest of the file.
    return stream.Seek(-static_cast<std::int64_t>(segment.bytes.size()), VYKStream::kFromCurrent);
}

std::vector<std::string_view> JpegMarkerUpdate::GetMultipleMarkerData(JpegMarkerId id) const
{
    std::vector<std::string_view> contents;
    for (const Segment& segment : segments_)
        if (const auto content = GetJpegSegmentContent(id, segment.marker, segment.GetData()))
            contents.push_back(*content);
    return contents;
}

std::vector<const JpegMarkerUpdate::Segment*> JpegMarkerUpdate::FindExif() const
{
    std::vector<const Segment*> found;
    for (const Segment& segment : segments_)
        if (GetJpegSegmentContent(JpegMarkerId::Exif, segment.marker, segment.GetData()))
            found.push_back(&segment);
    // JoinExif tells how many segments make up the first block; a second block with its own TIFF
    // header is cut from the list.
    found.resize(JoinExif(GetMultipleMarkerData(JpegMarkerId::Exif)).segmentCount);
    return found;
}

void JpegMarkerUpdate::RemoveMarker(JpegMarkerId id)
{
    std::erase_if(segments_, [id](const Segment& segment) {
        return GetJpegSegmentContent(id, segment.marker, segment.GetData()).has_value();
    });
}

void JpegMarkerUpdate::SetMultipleMarkerData(JpegMarkerId id, const std::vector<std::string>& segments)
{
    const auto old = std::ranges::find_if(segments_, [id](const Segment& segment) {
        return GetJpegSegmentContent(id, segment.marker, segment.GetData()).has_value();
    });
    // A copy, because RemoveMarker destroys the original. Without an old segment both distances
    // stay 0, which marks the new one as having no earlier place.
    const Segment replaced = old == segments_.end() ? Segment() : *old;
    RemoveMarker(id);
    const std::uint16_t marker = GetJpegMarkerSignature(id).marker;
    for (const std::string& data : segments)
    {
        // The data may have at most 65533 bytes, or the 16-bit length wraps around.
        const auto length = static_cast<std::uint16_t>(data.size() + kLengthSize);
        Segment& segment = segments_.emplace_back();
        segment.marker = marker;
        for (const std::uint16_t number : {marker, length})
        {
            segment.bytes += static_cast<char>(number >> 8);
            segment.bytes += static_cast<char>(number);
        }
        segment.headerSize = segment.bytes.size();
        segment.bytes += data;
        if (&data != &segments.front()) continue;
        segment.oldStart = replaced.oldStart;
        segment.oldEnd = replaced.oldEnd;
    }
}

std::string JpegMarkerUpdate::Serialize() const
{
    std::vector<const Segment*> ordered;
    for (const Segment& segment : segments_)
        ordered.push_back(&segment);
    // A stable sort keeps segments of one rank in file order, on which the parts of a split block
    // depend.
    std::ranges::stable_sort(ordered, {}, &Segment::GetRank);

    std::size_t size = kMarkerSize;
    for (const Segment& segment : segments_)
        size += segment.bytes.size();
    std::string bytes("\xFF\xD8");
    // The spans in exifParts point into this string, so it must not reallocate while segments are
    // appended.
    bytes.reserve(size);
    const std::vector<const Segment*> exif = FindExif();
    std::vector<std::span<char>> exifParts;
    for (const Segment* segment : ordered)
    {
        bytes += segment->bytes;
        const std::span<char> data(bytes.end() - segment->GetData().size(), bytes.end());
        // As size is the final length, this is the distance from the end of the segment to the end
        // of the result. The differences below wrap modulo 2^32 when something has shrunk.
        const std::uint64_t newEnd = size - bytes.size();
        if (IsMultiPictureIndex(segment->marker, segment->GetData()))
            UpdateMultiPictureIndex(data, static_cast<std::uint32_t>(size - oldSize_),
                                    static_cast<std::uint32_t>(newEnd - segment->oldEnd));
        if (exifParts.size() < exif.size() && segment == exif[exifParts.size()])  // the order is the same
            exifParts.push_back(data.subspan(GetJpegMarkerSignature(JpegMarkerId::Exif).signature.size()));
    }
    // Has to wait until the loop has placed the parts.
    if (!exif.empty() && exif.front()->oldStart > 0) CorrectExif(exifParts, exif.front()->oldStart, bytes);
    return bytes;
}

void JpegMarkerUpdate::CorrectExif(const std::vector<std::span<char>>& parts, std::uint64_t oldStart,
                                   const std::string& file) const
{
    // Segment headers can stand between the parts, so the block is joined, corrected as a whole
    // and copied back piece by piece.
    std::string block;
    for (const std::span<char> part : parts)
        block.append(part.data(), part.size());
    const char* const end = file.data() + file.size();
    // The stored distance includes the signature: with 506 bytes of data and an oldEnd of 100,
    // oldStart is 606 and the block itself starts at 600.
    CorrectOffsetsBehindImage(
        block, {.oldStart = oldStart - GetJpegMarkerSignature(JpegMarkerId::Exif).signature.size(),
                .oldEnd = oldExifEnd_,
                .newStart = static_cast<std::uint64_t>(end - parts.front().data()),
                .newEnd = static_cast<std::uint64_t>(end - parts.back().data()) - parts.back().size()});
    std::size_t position = 0;
    for (const std::span<char> part : parts)
        position += block.copy(part.data(), part.size(), position);
}
