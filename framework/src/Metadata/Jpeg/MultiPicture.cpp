/*
 * Recognizes the segment that lists the further images of a JPEG file, and adjusts its sizes and
 * offsets in place. The data after the signature is parsed as a TIFF block to find the entries and
 * their byte order. UpdateMultiPictureIndex relies on the signature being there, so
 * IsMultiPictureIndex has to be asked first.
 */
#include "Metadata/Jpeg/MultiPicture.h"

#include <Vyk/Metadata/Tiff/TiffPlacementParser.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"

namespace
{

// The explicit length keeps the zero byte, which would otherwise end the string.
constexpr std::string_view kSignature("MPF\0", 4);

}  // namespace

bool IsMultiPictureIndex(std::uint16_t marker, std::string_view data)
{
    return marker == 0xFFE2 && data.starts_with(kSignature);
}

void UpdateMultiPictureIndex(std::span<char> data, std::uint32_t imageGrowth, std::uint32_t distanceGrowth)
{
    constexpr std::size_t kEntrySize = 16;
    constexpr std::size_t kSizePosition = 4;
    constexpr std::size_t kOffsetPosition = 8;

    const std::span<char> tiff = data.subspan(kSignature.size());
    VYKStreamBuffer stream(tiff.data(), tiff.size());
    VYKExifLocal index;
    TiffParserBase parser(stream, index);
    if (!parser.ParseTiff() || !parser.GetIfdOffsetsInfo().contains(Vyk::kMainDirectory))
    {
        Vyk::LogWarningFmt("{}: The list of further images is damaged.", __func__);
        return;
    }
    const bool isLittleEndian = parser.GetByteOrder() == ByteOrder::LittleEndian;
    const auto add = [isLittleEndian](char* position, std::uint32_t growth) {
        // The sum wraps at 32 bits, so a decrease of 10 can be passed as 4294967286.
        const std::uint32_t number = ReadWithByteOrder<std::uint32_t>(position, isLittleEndian) + growth;
        CopyWithByteOrder<std::uint32_t>(position, 1, &number, isLittleEndian);
    };
    const auto& items = parser.GetIfdOffsetsInfo().at(Vyk::kMainDirectory).items;
    const auto entries = items.find(Tags::kMultiPictureEntries);
    if (entries == items.end()) return;
    // Only whole entries are changed: 40 bytes hold two, and the last 8 stay as they are. The
    // first entry gets a new size, the others a new offset.
    for (std::size_t i = 0; i + kEntrySize <= entries->second.size; i += kEntrySize)
    {
        char* const entry = tiff.data() + entries->second.offset + i;
        if (i == 0)
            add(entry + kSizePosition, imageGrowth);
        else
            add(entry + kOffsetPosition, distanceGrowth);
    }
}
