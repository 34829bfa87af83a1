/*
 * Turns lists of tags into the bytes of small TIFF and JPEG files. MakeTiff puts the tags into an
 * Exif store and has the dumper write the sub-directories first, then the main directories, which
 * need the positions of the former. MakeJpeg wraps such bytes in an Exif segment.
 */
#include "Metadata/Loaders/RawFiles.h"

#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Tiff/TiffDumper.h>

#include <cstring>

using namespace std::string_literals;

namespace VykTest
{

namespace
{

constexpr VYKPropertyID kSubIfds{0, 330};

/// Writes the directory and returns its position.
std::uint32_t WriteDirectory(TiffDumper& dumper, VYKMutableStreamBuffer& stream, const VYKPropertyID& path)
{
    // The dumper tells the position only by filling in a link.
    std::uint32_t position = 0;
    std::uint64_t link = stream.GetSize();
    // The dumper may change the link that it is given, so its first value is kept to find the
    // position again. The link itself is the four zero bytes appended below.
    const std::uint64_t linkPosition = link;
    stream.Seek(0, VYKStream::kFromEnd);
    stream.WriteExactly(&position, sizeof(position));
    dumper.DumpIFD(path, 0, link, true);
    std::memcpy(&position, static_cast<const char*>(stream.GetBuffer()) + linkPosition, sizeof(position));
    return position;
}

std::string Bytes(std::initializer_list<std::uint16_t> numbers)
{
    return {reinterpret_cast<const char*>(numbers.begin()), numbers.size() * sizeof(std::uint16_t)};
}

}  // namespace

RawTag::RawTag(const char* path, const char* text)
    : RawTag(path, kPropertyTypeAscii, std::string(text, std::strlen(text) + 1))
{
}

RawTag::RawTag(const char* path, std::initializer_list<std::uint16_t> numbers)
    : RawTag(path, kPropertyTypeShort, Bytes(numbers))
{
}

RawTag::RawTag(const char* path, std::uint16_t type, std::string bytes)
    : path(std::string(path)), type(type), bytes(std::move(bytes))
{
}

void SetTags(VYKExif& exif, const std::vector<RawTag>& tags)
{
    for (const RawTag& tag : tags)
        exif.SetRawTagValue(tag.path, tag.type, {tag.bytes.begin(), tag.bytes.end()});
}

std::string MakeTiff(const std::vector<RawTag>& tags)
{
    VYKExifLocal exif;
    SetTags(exif, tags);
    VYKMutableStreamBuffer stream;
    TiffDumper dumper(exif, stream, nullptr, true);
    dumper.DumpHeader();
    std::vector<signed char> subIfds;
    // The search ends at the first missing number, so directories must be numbered from 0 without
    // gaps.
    for (int i = 0; exif.HasTag(kSubIfds + i); ++i)
    {
        const std::uint32_t position = WriteDirectory(dumper, stream, kSubIfds + i);
        const auto* const bytes = reinterpret_cast<const signed char*>(&position);
        subIfds.insert(subIfds.end(), bytes, bytes + sizeof(position));
    }
    // This must happen before directory 0 is written, as that contains the tag with the positions.
    if (!subIfds.empty()) exif.SetRawTagValue(kSubIfds, kPropertyTypeLong, subIfds);
    // A TIFF header has the link to the first directory at byte 4.
    std::uint64_t link = 4;
    stream.Seek(0, VYKStream::kFromEnd);
    for (int i = 0; exif.HasTag({i}); ++i)
        dumper.DumpIFD({i}, 0, link, true);
    return {static_cast<const char*>(stream.GetBuffer()), stream.GetSize()};
}

std::string MakeJpeg(const std::string& tiff)
{
    // The length includes its own two bytes and the six of the Exif mark. It has only 16 bits, so
    // the TIFF data can have 65535 - 8 = 65527 bytes at most.
    const std::size_t length = tiff.size() + 8;
    return "\xFF\xD8\xFF\xE1"s + static_cast<char>(length >> 8) + static_cast<char>(length) + "Exif\0\0"s +
           tiff + "\xFF\xC0\0\x0B\x08\0\x08\0\x08\x01\x01\x11\0"s + "\xFF\xDA\0\x08\x01\x01\0\0\x3F\0"s;
}

}  // namespace VykTest
