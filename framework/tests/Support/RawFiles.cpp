/*
 * Builds raw files in memory from lists of tags. The tags go into a metadata store, which a dumper
 * writes as a TIFF structure; strips of data are put behind it, and the JPEG and Fujifilm wrappers
 * are laid around finished byte strings. The numbers in tags are copied as they lie in memory, so
 * the little-endian files need a little-endian machine.
 */
#include "Support/RawFiles.h"

#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Query/PrivateTags.h>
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
    // DumpIFD gets link itself and may move it on, so the place of the four bytes is kept apart.
    // They stay in the file as a gap before the directory.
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

std::string LittleEndian(std::uint32_t number)
{
    return {reinterpret_cast<const char*>(&number), sizeof(number)};
}

}  // namespace

// In TIFF the closing zero is part of an ASCII value, hence the length plus one.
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

VYKExifLocal MakeDng(const std::vector<RawTag>& tags, RawType type)
{
    VYKExifLocal exif;
    SetTags(exif, {{"0:50706", kPropertyTypeByte, "\1\4\0\0"s},
                   {"0:254", {0}},
                   {"0:256", {6032}},
                   {"0:257", {4024}},
                   {"0:262", {std::uint16_t(type == kLinearDNG ? 34892 : 32803)}}});
    // These come second so that the caller's values can replace the defaults above.
    SetTags(exif, tags);
    SetRawFormatType(exif, type);
    return exif;
}

std::string MakeTiff(const std::vector<RawTag>& tags)
{
    VYKExifLocal exif;
    SetTags(exif, tags);
    VYKMutableStreamBuffer stream;
    TiffDumper dumper(exif, stream, nullptr, true);
    dumper.DumpHeader();
    std::vector<signed char> subIfds;
    // Subdirectories are written first, because directory 0 has to hold their positions in tag
    // 330. This loop and the one below stop at the first missing index, so a gap leaves out the
    // directories behind it.
    for (int i = 0; exif.HasTag(kSubIfds + i); ++i)
    {
        const std::uint32_t position = WriteDirectory(dumper, stream, kSubIfds + i);
        const auto* const bytes = reinterpret_cast<const signed char*>(&position);
        subIfds.insert(subIfds.end(), bytes, bytes + sizeof(position));
    }
    if (!subIfds.empty()) exif.SetRawTagValue(kSubIfds, kPropertyTypeLong, subIfds);
    // Byte 4 of a TIFF header holds the position of the first directory; the calls below share the
    // link, which chains the directories.
    std::uint64_t link = 4;
    stream.Seek(0, VYKStream::kFromEnd);
    for (int i = 0; exif.HasTag({i}); ++i)
        dumper.DumpIFD({i}, 0, link, true);
    return {static_cast<const char*>(stream.GetBuffer()), stream.GetSize()};
}

std::string MakeTiff(std::vector<RawTag> tags, const std::string& directory,
                     const std::vector<std::string>& strips)
{
    std::string offsets(strips.size() * sizeof(std::uint32_t), '\0');
    std::string sizes;
    for (const std::string& strip : strips)
        sizes += LittleEndian(static_cast<std::uint32_t>(strip.size()));
    tags.emplace_back((directory + ":279").c_str(), kPropertyTypeLong, sizes);
    tags.emplace_back((directory + ":273").c_str(), kPropertyTypeLong, offsets);
    // The length of the structure does not depend on the values of the offsets, so a pass with
    // zeros tells where the strips will start. If it takes 300 bytes, strips of 10 and 20 bytes
    // lie at 300 and 310. The offsets must remain the last tag, since they are replaced through
    // back().
    std::size_t offset = MakeTiff(tags).size();
    offsets.clear();
    for (const std::string& strip : strips)
    {
        offsets += LittleEndian(static_cast<std::uint32_t>(offset));
        offset += strip.size();
    }
    tags.back().bytes = offsets;
    std::string file = MakeTiff(tags);
    for (const std::string& strip : strips)
        file += strip;
    return file;
}

std::string MakeJpeg(const std::string& tiff)
{
    return AddExifToJpeg(
        "\xFF\xD8\xFF\xC0\0\x0B\x08\0\x08\0\x08\x01\x01\x11\0\xFF\xDA\0\x08\x01\x01\0\0\x3F\0"s, tiff);
}

std::string AddExifToJpeg(const std::string& jpeg, const std::string& tiff)
{
    // Counts its own two bytes and the six of the Exif mark. It must fit into 16 bits, so tiff can
    // have at most 65527 bytes; 1000 bytes give 1008, written as 0x03 and 0xF0.
    const std::size_t length = tiff.size() + 8;
    return "\xFF\xD8\xFF\xE1"s + static_cast<char>(length >> 8) + static_cast<char>(length) + "Exif\0\0"s +
           tiff + jpeg.substr(2);
}

std::string MakeRaf(const std::string& jpeg, const std::string& records, const std::string& mosaic)
{
    constexpr std::size_t kPartsPosition = 108;
    std::string file = "FUJIFILMCCD-RAW 0201";
    file.resize(kPartsPosition);
    // Three pairs of position and size, each number in four big-endian bytes, fill bytes 84 to
    // 107, right up to the first part. A JPEG file of 500 bytes gets 108 and 500, and the records
    // start at 608.
    std::size_t place = 84;
    for (const std::string& part : {jpeg, records, mosaic})
    {
        for (const std::size_t number : {file.size(), part.size()})
            for (int shift = 24; shift >= 0; shift -= 8)
                file[place++] = static_cast<char>(number >> shift);
        file += part;
    }
    return file;
}

}  // namespace VykTest
