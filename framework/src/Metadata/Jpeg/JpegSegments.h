#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// The kinds of JPEG segments that hold metadata.
enum class JpegMarkerId : std::int32_t
{
    Exif = 0,
    Xmp = 1,
    ExtendedXmp = 2,
    Photoshop = 3,
};

/// How segments of a kind begin.
struct JpegMarkerSignature
{
    std::uint16_t marker = 0;
    std::string_view signature;  ///< with the zero bytes at its end
};

/// Empty for an unknown kind.
JpegMarkerSignature GetJpegMarkerSignature(JpegMarkerId id);

/// The longest content that one segment of the kind can hold.
std::size_t GetMaxJpegContentSize(JpegMarkerId id);

/// The segments, with their signatures, that hold the content.
std::vector<std::string> SplitIntoJpegSegments(JpegMarkerId id, std::string_view content);

/// What follows the signature; empty for a segment of another kind.
std::optional<std::string_view> GetJpegSegmentContent(JpegMarkerId id, std::uint16_t marker,
                                                      std::string_view segment);

/// The EXIF block that begins in the first of these contents.
struct JoinedExif
{
    std::string block;
    std::size_t segmentCount = 0;
};

/// Other programs let a block that is too long for one segment go on in the next, which then has no TIFF
/// header of its own.
JoinedExif JoinExif(const std::vector<std::string_view>& contents);
