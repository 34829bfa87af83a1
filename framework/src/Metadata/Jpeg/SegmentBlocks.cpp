#include "Metadata/Jpeg/SegmentBlocks.h"

#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Iptc/PhotoshopBlocks.h>

#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Jpeg/JpegXmp.h"

namespace
{

bool SetBytes(VYKExif& exif, const VYKPropertyID& tag, const std::string& bytes)
{
    return exif.SetRawTagValue(tag, kPropertyTypeByte, {bytes.begin(), bytes.end()});
}

std::string TakeBytes(VYKExif& exif, const VYKPropertyID& tag)
{
    const std::vector<signed char> bytes = exif.GetRawTagValue(tag);
    exif.RemoveTag(tag);
    return {bytes.begin(), bytes.end()};
}

}  // namespace

bool StoreJpegXmp(const std::vector<std::string_view>& packets,
                  const std::vector<std::string_view>& extensionSegments, VYKExif& exif)
{
    return packets.empty() ||
           SetBytes(exif, Tags::kXmpPacket, JoinJpegXmp(packets.front(), extensionSegments));
}

bool StoreJpegPhotoshopResources(const std::vector<std::string_view>& segments, VYKExif& exif)
{
    std::string resources;
    for (const std::string_view segment : segments)
        resources += segment;
    return resources.empty() || SetBytes(exif, VYKExifTag_Photoshop, resources);
}

SegmentBlocks TakeSegmentBlocks(VYKExif& exif)
{
    return {TakeBytes(exif, Tags::kXmpPacket), TakeBytes(exif, VYKExifTag_Photoshop)};
}
