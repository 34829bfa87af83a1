/*
 * Gets metadata out of a libjpeg decompressor: the contents of saved segments, the colour profile,
 * the image size and the embedded thumbnail. Apart from ExtractImageInfo, which opens and closes a
 * decompressor of its own, the functions work on one that the caller has opened and whose header
 * is read. The segments come from libjpeg's list of saved markers, and JpegSegments decides which
 * kind they are.
 */
#include "Metadata/Jpeg/JpegMetadataReader.h"

#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"

#include <cstdlib>

std::vector<std::string_view> ExifIO_LibJpeg::GetSegmentContents(const jpeg_decompress_struct& decompressor,
                                                                 JpegMarkerId id)
{
    std::vector<std::string_view> contents;
    for (jpeg_saved_marker_ptr segment = decompressor.marker_list; segment; segment = segment->next)
    {
        const std::string_view data(reinterpret_cast<const char*>(segment->data), segment->data_length);
        // libjpeg saves just the low byte of a marker, while the signatures hold all 16 bits: 0xE1
        // becomes 0xFFE1.
        if (const auto content = GetJpegSegmentContent(id, 0xFF00 | segment->marker, data))
            contents.push_back(*content);
    }
    return contents;
}

OtherJpegSegments ExifIO_LibJpeg::GetOtherSegments(const jpeg_decompress_struct& decompressor)
{
    constexpr std::size_t kMost = 1000;  // a hostile file has millions
    OtherJpegSegments segments;
    for (jpeg_saved_marker_ptr saved = decompressor.marker_list; saved && segments.size() < kMost;
         saved = saved->next)
    {
        const auto marker = static_cast<char>(saved->marker);
        const std::string_view content(reinterpret_cast<const char*>(saved->data), saved->data_length);
        // The marker byte goes in front of the content, which is the layout that SaveMetaData
        // takes apart again.
        if (IsKeptInNewFiles(marker, content)) segments.push_back(marker + std::string(content));
    }
    return segments;
}

bool ExifIO_LibJpeg::LoadICCProfile(jpeg_decompress_struct& decompressor, VYKExif& exif)
{
    JOCTET* data = nullptr;
    unsigned int size = 0;
    boolean isFound = FALSE;
    if (!RunGuarded(decompressor, [&] { isFound = jpeg_read_icc_profile(&decompressor, &data, &size); }) ||
        !isFound)
        return false;
    // libjpeg allocates the profile with malloc and leaves it to the caller, so it is freed here
    // whether or not the store accepts it.
    const std::unique_ptr<JOCTET, decltype(&std::free)> owner(data, &std::free);
    return exif.SetRawTagValue(Tags::kIccProfile, kPropertyTypeUndefined, {data, data + size});
}

bool ExifIO_LibJpeg::ExtractImageInfo(VYKStream& stream, Vyk::Size& size, int& componentCount,
                                      J_COLOR_SPACE& colorSpace)
{
    jpeg_decompress_struct decompressor;
    if (!Open(decompressor, stream)) return false;
    // From here on the decompressor is open, so both outcomes must pass through Close. The output
    // arguments stay untouched when the header can't be read.
    const bool isRead = ReadHeader(decompressor, LoadType::ExifOnly);
    if (isRead)
    {
        size = {static_cast<int>(decompressor.image_width), static_cast<int>(decompressor.image_height)};
        componentCount = decompressor.num_components;
        colorSpace = decompressor.out_color_space;
    }
    Close(decompressor);
    return isRead;
}

std::unique_ptr<VYKStreamBuffer> ExifIO_LibJpeg::ExtractThumbnailStreamBuffer(
    jpeg_decompress_struct& decompressor, std::uint32_t offset, std::uint32_t length, VYKExif& exif)
{
    const std::string tiff = JoinExif(GetSegmentContents(decompressor, JpegMarkerId::Exif)).block;
    if (tiff.empty()) return nullptr;
    LoadICCProfile(decompressor, exif);  // most files have none
    // Comparing the offset first keeps the subtraction from wrapping. In a block of 1000 bytes,
    // offset 900 allows a length of 100 but not 101.
    if (offset > tiff.size() || length > tiff.size() - offset) return nullptr;
    const std::string_view thumbnail = std::string_view(tiff).substr(offset, length);
    if (!thumbnail.starts_with("\xFF\xD8")) return nullptr;
    auto stream = std::make_unique<VYKMutableStreamBuffer>();
    // Writing leaves the position at the end, so the stream is rewound for the caller. The bytes
    // are written out because the view ends with the local block.
    const bool isCopied =
        stream->WriteExactly(thumbnail.data(), thumbnail.size()) && stream->Seek(0, VYKStream::kFromStart);
    return isCopied ? std::move(stream) : nullptr;
}
