#include "Metadata/Jpeg/JpegSegments.h"

using namespace std::string_view_literals;

JpegMarkerSignature GetJpegMarkerSignature(JpegMarkerId id)
{
    constexpr std::uint16_t kApp1 = 0xFFE1;
    constexpr std::uint16_t kApp13 = 0xFFED;
    switch (id)
    {
        case JpegMarkerId::Exif: return {kApp1, "Exif\0\0"sv};
        case JpegMarkerId::Xmp: return {kApp1, "http://ns.adobe.com/xap/1.0/\0"sv};
        case JpegMarkerId::ExtendedXmp: return {kApp1, "http://ns.adobe.com/xmp/extension/\0"sv};
        case JpegMarkerId::Photoshop: return {kApp13, "Photoshop 3.0\0"sv};
    }
    return {};
}

std::optional<std::string_view> GetJpegSegmentContent(JpegMarkerId id, std::uint16_t marker,
                                                      std::string_view segment)
{
    const JpegMarkerSignature kind = GetJpegMarkerSignature(id);
    if (kind.signature.empty() || marker != kind.marker || !segment.starts_with(kind.signature))
        return std::nullopt;
    return segment.substr(kind.signature.size());
}
