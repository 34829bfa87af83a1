/*
 * Walks the chunks of a PNG file once and sorts the metadata in them into the fields of
 * PngMetadata. After the signature, Read takes the length and type of each chunk; ReadData loads
 * and verifies the wanted ones, ReadChunk passes them to the reader for their type, and a seek
 * skips the rest. Everything compressed draws on one allowance, room, handed down by reference.
 * Where several chunks supply the same text or colour profile, the first keeps its place, but an
 * eXIf chunk replaces EXIF data found earlier.
 */
#include "Metadata/Loaders/PngMetadata.h"

#include <Vyk/Foundation/Memory/ByteOrder.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Log/FrameworkLog.h"

#include <algorithm>
#include <charconv>
#include <limits>
#include <string_view>

#include <zlib.h>

using namespace std::string_view_literals;

namespace
{

constexpr std::size_t kWordSize = 4;

// Numbers in PNG are big-endian. The caller makes sure that four bytes follow the offset.
std::uint32_t ReadWord(std::string_view bytes, std::size_t offset)
{
    return ReadWithByteOrder<std::uint32_t>(bytes.data() + offset, false);
}

/// Takes the size of the text from the room that is left for all compressed texts of a file. Empty for
/// damaged data, and for more than that.
std::string Inflate(std::string_view data, std::size_t& room)
{
    z_stream codec{};
    if (room == 0 || inflateInit(&codec) != Z_OK) return {};
    codec.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(data.data()));
    codec.avail_in = static_cast<uInt>(data.size());
    std::string text;
    int status = Z_OK;
    while (status == Z_OK && text.size() < room)
    {
        // The buffer starts at four times the input and doubles, up to room: 100 bytes of input
        // get 400, then 800, then 1600. Resizing may move the text, so the output pointer is set
        // again from total_out in each round.
        text.resize(std::min(std::max(4 * data.size(), 2 * text.size()), room));
        codec.next_out = reinterpret_cast<Bytef*>(text.data() + codec.total_out);
        codec.avail_out = static_cast<uInt>(text.size() - codec.total_out);
        status = inflate(&codec, Z_NO_FLUSH);
    }
    // What was unpacked is charged to room even if the text is dropped below.
    text.resize(codec.total_out);
    room -= text.size();
    inflateEnd(&codec);
    // Only the end of the zlib stream proves the text complete. Input that breaks off ends the
    // loop with an error status, and a text that fills room first leaves it with Z_OK.
    if (status == Z_STREAM_END) return text;
    Vyk::LogWarningFmt("{}: A compressed chunk is damaged or too large.", "PngMetadata");
    return {};
}

/// Takes the text before the next zero byte, and that byte.
std::string_view TakeText(std::string_view& data)
{
    // Without a zero byte the whole rest is the text, and data ends up empty.
    const std::size_t end = std::min(data.find('\0'), data.size());
    const std::string_view text = data.substr(0, end);
    data.remove_prefix(std::min(end + 1, data.size()));
    return text;
}

/// Name, compression method, compressed profile.
std::string ReadColorProfile(std::string_view data, std::size_t& room)
{
    TakeText(data);
    // The byte after the name must be 0, the code for deflate, which is the one method that PNG
    // defines.
    return data.starts_with('\0') ? Inflate(data.substr(1), room) : std::string();
}

/// Null for keywords that are not read.
std::string* FindText(std::string_view keyword, PngMetadata& metadata)
{
    if (keyword == "XML:com.adobe.xmp") return &metadata.xmp;
    if (keyword == "Title") return &metadata.title;
    if (keyword == "Author") return &metadata.author;
    if (keyword == "Description") return &metadata.description;
    if (keyword == "Comment") return &metadata.comment;
    return keyword == "Copyright" ? &metadata.copyright : nullptr;
}

/// Keyword, whether and how the text is compressed, language, translated keyword, text. Of several languages
/// the first counts.
void ReadText(std::string_view data, PngMetadata& metadata, std::size_t& room)
{
    std::string* const text = FindText(TakeText(data), metadata);
    if (!text || !text->empty() || data.size() < 2) return;
    const bool isCompressed = data[0] != 0;
    // Removes the compression flag and the method, then language and translated keyword. The order
    // matters, since only the zero bytes after those two show where the text begins.
    data.remove_prefix(2);
    TakeText(data);
    TakeText(data);
    *text = isCompressed ? Inflate(data, room) : std::string(data);
}

/// Bytes that are written as text: a name, their number, and two digits for each. Empty for damaged ones.
std::string ReadHexBytes(std::string_view text)
{
    const auto takeLine = [&] {
        text.remove_prefix(std::min(text.find_first_not_of(" \n"), text.size()));
        const std::string_view line = text.substr(0, text.find('\n'));
        text.remove_prefix(line.size());
        return line;
    };
    takeLine();
    const std::string_view count = takeLine();
    std::size_t size = 0;
    std::from_chars(count.data(), count.data() + count.size(), size);
    std::string digits(text);
    std::erase(digits, '\n');
    std::string bytes;
    // With a count of 4, the digits 49492a00 become the bytes 49 49 2A 00. A pair counts only if
    // both characters are hexadecimal; a bad pair or too few digits leave fewer bytes than the
    // count.
    for (std::size_t i = 0; i + 1 < digits.size() && bytes.size() < size; i += 2)
    {
        unsigned char byte = 0;
        if (std::from_chars(&digits[i], &digits[i] + 2, byte, 16).ptr != &digits[i] + 2) break;
        bytes += static_cast<char>(byte);
    }
    if (size == bytes.size()) return bytes;
    Vyk::LogWarningFmt("{}: Metadata that is written as text is damaged.", "PngMetadata");
    return {};
}

/// Older programs, and some to this day, write the segments of a JPEG file as text. These are the places
/// where one of the type may belong.
std::array<std::string*, 2> FindProfiles(std::string_view type, PngMetadata& metadata)
{
    if (type == "APP1") return {&metadata.exif, &metadata.xmp};
    if (type == "exif") return {&metadata.exif};
    if (type == "xmp") return {&metadata.xmp};
    if (type == "iptc" || type == "8bim") return {&metadata.photoshopResources, &metadata.iptc};
    return {};
}

/// The chunks that were made for metadata come first.
void ReadRawProfile(std::string_view text, const std::array<std::string*, 2>& places)
{
    constexpr std::string_view kXmp = "http://ns.adobe.com/xap/1.0/\0"sv;
    const std::string profile = ReadHexBytes(text);
    std::string_view bytes = profile;
    // An APP1 profile may be EXIF or XMP, and an iptc or 8bim one either resources or bare IPTC,
    // so the content picks the place: the XMP header, or the byte 1C with which IPTC records
    // start, means the second. This is decided before the header is cut off.
    const bool isSecond = places[1] && (bytes.starts_with(kXmp) || bytes.starts_with('\x1C'));
    for (const std::string_view header : {"Exif\0\0"sv, kXmp, "Photoshop 3.0\0"sv})
        if (bytes.starts_with(header)) bytes.remove_prefix(header.size());
    if (std::string& place = *places[isSecond]; place.empty()) place = bytes;
}

/// Keyword, and for a compressed text its method, text.
void ReadLatinText(std::string_view data, bool isCompressed, PngMetadata& metadata, std::size_t& room)
{
    constexpr std::string_view kRawProfile = "Raw profile type ";
    std::string_view keyword = TakeText(data);
    const bool isRawProfile = keyword.starts_with(kRawProfile);
    if (isRawProfile) keyword.remove_prefix(kRawProfile.size());
    const std::array places = isRawProfile ? FindProfiles(keyword, metadata)
                                           : std::array<std::string*, 2>{FindText(keyword, metadata)};
    // Nothing is unpacked unless one of its places is still empty. This also ensures that
    // places[0] is not null below, as the second place is never set without the first.
    const bool isMissing =
        std::ranges::any_of(places, [](const std::string* text) { return text && text->empty(); });
    if (!isMissing || (isCompressed && !data.starts_with('\0'))) return;
    const std::string text = isCompressed ? Inflate(data.substr(1), room) : std::string(data);
    if (isRawProfile)
        ReadRawProfile(text, places);
    else
        *places[0] = Vyk::ConvertToUTF8IfNeeded(text);
}

void ReadHeader(std::string_view data, PngMetadata& metadata)
{
    // A side beyond 2147483647 does not fit an int; the size then stays unset, and Read gives up.
    constexpr std::uint32_t kLargest = std::numeric_limits<int>::max();
    const std::uint32_t width = ReadWord(data, 0);
    const std::uint32_t height = ReadWord(data, kWordSize);
    if (width <= kLargest && height <= kLargest)
        metadata.size = {static_cast<int>(width), static_cast<int>(height)};
}

/// False for a chunk without metadata.
bool IsWanted(std::string_view type)
{
    return type == "IHDR" || type == "eXIf" || type == "iTXt" || type == "tEXt" || type == "zTXt" ||
           type == "iCCP" || type == "pHYs";
}

// A pHYs chunk counts only with 9 bytes and the unit code 1, the metre. 2835 pixels per metre, for
// instance, are about 72 per inch.
void ReadChunk(std::string_view type, std::string_view data, PngMetadata& metadata, std::size_t& room)
{
    if (type == "IHDR" && data.size() >= 2 * kWordSize)
        ReadHeader(data, metadata);
    else if (type == "eXIf")
        metadata.exif = data;
    else if (type == "iTXt")
        ReadText(data, metadata, room);
    else if (type == "tEXt" || type == "zTXt")
        ReadLatinText(data, type == "zTXt", metadata, room);
    else if (type == "iCCP" && metadata.colorProfile.empty())
        metadata.colorProfile = ReadColorProfile(data, room);
    else if (type == "pHYs" && data.size() == 9 && data[8] == 1)
        metadata.pixelsPerMetre = {ReadWord(data, 0), ReadWord(data, kWordSize)};
}

/// Data and checksum of a chunk. Empty when they are damaged.
std::string ReadData(VYKStream& stream, std::string_view type, std::uint32_t length)
{
    // Data and checksum are read together, so the stream stands at the next chunk even if the
    // checksum is wrong.
    std::string data(length + kWordSize, '\0');
    if (!stream.ReadExactly(data.data(), data.size())) return {};
    const std::uint32_t checksum = ReadWord(data, length);
    data.resize(length);
    const auto bytes = [](std::string_view text) { return reinterpret_cast<const Bytef*>(text.data()); };
    // The checksum covers type and data but not the length, so the CRC of the type is carried on
    // into that of the data.
    const uLong typeSum = crc32(0, bytes(type), static_cast<uInt>(type.size()));
    if (crc32(typeSum, bytes(data), static_cast<uInt>(data.size())) == checksum) return data;
    Vyk::LogWarningFmt("{}: The chunk {} is damaged.", "PngMetadata", type);
    return {};
}

}  // namespace

std::optional<PngMetadata> PngMetadata::Read(VYKStream& stream)
{
    constexpr std::string_view kSignature = "\x89PNG\r\n\x1A\n"sv;
    std::array<char, 2 * kWordSize> head;
    const auto readHead = [&] {
        std::uint64_t count = 0;
        return stream.Read(head.data(), head.size(), count) && count == head.size();
    };
    std::uint64_t streamSize = 0;
    std::uint64_t position = 0;
    if (!stream.Size(streamSize) || !readHead() || std::string_view(head.data(), head.size()) != kSignature)
        return std::nullopt;

    PngMetadata metadata;
    // A file of 3 MB gets 48 MB of room; up to 1 MB it is 16 MB, and from 16 MB on 256 MB.
    constexpr std::uint64_t kMegabyte = 1024 * 1024;
    // Real texts shrink to a tenth.
    std::size_t room = std::clamp(16 * streamSize, 16 * kMegabyte, 256 * kMegabyte);
    while (readHead() && stream.Tell(position))
    {
        const std::uint32_t length = ReadWord({head.data(), head.size()}, 0);
        const std::string type(head.data() + kWordSize, kWordSize);
        // The length is compared with what is left of the file before ReadData allocates it. A
        // file that breaks off later still yields what was read until then.
        if (type == "IEND" || std::uint64_t{length} + kWordSize > streamSize - position) break;
        if (IsWanted(type))
            ReadChunk(type, ReadData(stream, type, length), metadata, room);
        else if (!stream.Seek(std::int64_t{length} + kWordSize, VYKStream::kFromCurrent))
            break;
        // The first chunk has to be an intact IHDR with two positive sides; otherwise the size is
        // still zero here and the file is refused.
        if (metadata.size.Min() == 0) return std::nullopt;
    }
    return metadata;
}
