/*
 * Moves metadata between JPEG segments and the EXIF store, where each block is kept as the raw
 * bytes of a tag. The Store functions put XMP, Photoshop resources and other segments in;
 * TakeSegmentBlocks removes the first two again, while GetOtherJpegSegments only copies.
 */
#include "Metadata/Jpeg/SegmentBlocks.h"

#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Iptc/PhotoshopBlocks.h>

#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Iptc/UnreadIptc.h"
#include "Metadata/Jpeg/JpegXmp.h"

#include <algorithm>

using namespace std::string_view_literals;

namespace
{

bool SetBytes(VYKExif& exif, const VYKPropertyID& tag, const std::string& bytes)
{
    return exif.SetRawTagValue(tag, kPropertyTypeByte, {bytes.begin(), bytes.end()});
}

// The bytes must be read before the tag is removed. Afterwards the store no longer has them, so a
// second call does not find them.
std::string TakeBytes(VYKExif& exif, const VYKPropertyID& tag)
{
    const std::vector<signed char> bytes = exif.GetRawTagValue(tag);
    exif.RemoveTag(tag);
    return {bytes.begin(), bytes.end()};
}

}  // namespace

// Only the first packet counts; further ones are ignored.
bool StoreJpegXmp(const std::vector<std::string_view>& packets,
                  const std::vector<std::string_view>& extensionSegments, VYKExif& exif)
{
    return packets.empty() ||
           SetBytes(exif, Tags::kXmpPacket, JoinJpegXmp(packets.front(), extensionSegments));
}

bool StoreJpegPhotoshopResources(const std::vector<std::string_view>& segments, VYKExif& exif)
{
    // All segments are joined before anything is merged, since a resource may begin in one and end
    // in the next.
    std::vector<signed char> resources;
    for (const std::string_view segment : segments)
        resources.insert(resources.end(), segment.begin(), segment.end());
    return resources.empty() ||
           exif.SetRawTagValue(VYKExifTag_Photoshop, kPropertyTypeByte,
                               AddMissingResources(resources, exif.GetRawTagValue(VYKExifTag_Photoshop)));
}

SegmentBlocks TakeSegmentBlocks(VYKExif& exif)
{
    return {TakeBytes(exif, Tags::kXmpPacket), TakeBytes(exif, VYKExifTag_Photoshop)};
}

bool IsKeptInNewFiles(char marker, std::string_view content)
{
    switch (marker)
    {
        case kJpegComment: return true;
        case '\xE5': return content.starts_with("RMETA\0"sv);  // fields that the photographer has filled in
        case '\xE6': return content.starts_with("GoPro\0"sv);
        default: return false;
    }
}

// The segments get consecutive tags: three of them use the base tag plus 0, 1 and 2. Storing stops
// at the first failure.
bool StoreOtherJpegSegments(const OtherJpegSegments& segments, VYKExif& exif)
{
    int number = 0;
    return std::ranges::all_of(segments, [&](const std::string& segment) {
        return SetBytes(exif, Tags::kOtherJpegSegments + number++, segment);
    });
}

OtherJpegSegments GetOtherJpegSegments(const VYKExif& exif)
{
    OtherJpegSegments segments;
    // The first missing number ends the list, so the tags must be stored without gaps.
    for (int number = 0; exif.HasTag(Tags::kOtherJpegSegments + number); ++number)
    {
        const std::vector<signed char> bytes = exif.GetRawTagValue(Tags::kOtherJpegSegments + number);
        segments.emplace_back(bytes.begin(), bytes.end());
    }
    return segments;
}
