/*
 * Knows how the kinds of metadata are marked in JPEG segments, and splits and joins their contents
 * accordingly. The marker and signature of a kind come from one table, on which the size limit,
 * the splitting and the recognition rest. JoinExif takes contents whose signatures are already
 * stripped.
 */
#include "Metadata/Jpeg/JpegSegments.h"

using namespace std::string_view_literals;

JpegMarkerSignature GetJpegMarkerSignature(JpegMarkerId id)
{
    constexpr std::uint16_t kApp1 = 0xFFE1;
    constexpr std::uint16_t kApp13 = 0xFFED;
    switch (id)
    {
        // The sv suffix keeps the zeros inside the signature, so this one has 6 characters.
        case JpegMarkerId::Exif: return {kApp1, "Exif\0\0"sv};
        case JpegMarkerId::Xmp: return {kApp1, "http://ns.adobe.com/xap/1.0/\0"sv};
        case JpegMarkerId::ExtendedXmp: return {kApp1, "http://ns.adobe.com/xmp/extension/\0"sv};
        case JpegMarkerId::Photoshop: return {kApp13, "Photoshop 3.0\0"sv};
    }
    // An unknown kind gets an empty signature, which GetJpegSegmentContent matches with nothing.
    return {};
}

std::size_t GetMaxJpegContentSize(JpegMarkerId id)
{
    constexpr std::size_t kLongestSegment = 0xFFFF - 2;  // its length counts itself
    // 65533 less the signature: 65527 bytes for EXIF.
    return kLongestSegment - GetJpegMarkerSignature(id).signature.size();
}

std::vector<std::string> SplitIntoJpegSegments(JpegMarkerId id, std::string_view content)
{
    // An EXIF content of 150000 bytes gives pieces of 65527, 65527 and 18946; an empty one gives
    // no segments.
    const std::size_t step = GetMaxJpegContentSize(id);
    std::vector<std::string> segments;
    for (std::size_t position = 0; position < content.size(); position += step)
    {
        std::string& segment = segments.emplace_back(GetJpegMarkerSignature(id).signature);
        segment += content.substr(position, step);
    }
    return segments;
}

std::optional<std::string_view> GetJpegSegmentContent(JpegMarkerId id, std::uint16_t marker,
                                                      std::string_view segment)
{
    const JpegMarkerSignature kind = GetJpegMarkerSignature(id);
    // Some cameras leave the padding behind "Exif" and its zero uninitialised.
    std::string_view start = kind.signature.substr(0, id == JpegMarkerId::Exif ? 5 : SIZE_MAX);
    // The pictures of a large agency have "XMP" and a zero in place of "http".
    constexpr std::string_view kOddXmp = "XMP\0://ns.adobe.com/xap/1.0/\0"sv;
    if (id == JpegMarkerId::Xmp && segment.starts_with(kOddXmp)) start = kOddXmp;
    if (start.empty() || marker != kind.marker || segment.size() < kind.signature.size() ||
        !segment.starts_with(start))
        return std::nullopt;
    // Cuts the full signature even where a shorter or odd start matched: EXIF is compared by 5
    // characters but loses 6, and the odd XMP start is as long as the usual one.
    return segment.substr(kind.signature.size());
}

JoinedExif JoinExif(const std::vector<std::string_view>& contents)
{
    JoinedExif joined;
    for (const std::string_view content : contents)
    {
        const bool hasHeader = content.starts_with("II*\0"sv) || content.starts_with("MM\0*"sv);
        // A new TIFF header starts another block, which is left out. The first content is taken
        // whatever it starts with, and later ones without a header continue it.
        if (joined.segmentCount > 0 && (hasHeader || content.empty())) break;
        joined.block += content;
        ++joined.segmentCount;
    }
    return joined;
}
