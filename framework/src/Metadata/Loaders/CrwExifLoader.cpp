/*
 * Reads Canon's older raw files, whose records lie in a CIFF heap, and translates the ones that
 * matter into ordinary Exif tags. The header is read first, since it gives the byte order and the
 * start of the heap that the parsing step relies on. The heap's records then go into the VYKExif,
 * and make, model, time, size and orientation are derived from them before the body is looked up.
 * Last, a look at the image data decides between 10 and 12 bits per sample.
 */
#include "Metadata/Loaders/CrwExifLoader.h"

#include <Vyk/Foundation/Memory/ByteOrder.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Loaders/CiffHeap.h"
#include "Metadata/Streams/Archives.h"

#include <algorithm>
#include <array>
#include <ctime>
#include <string>
#include <string_view>

namespace
{

void SetMakeAndModel(VYKExif& exif)
{
    const std::vector<signed char> bytes = exif.GetRawTagValue(Tags::kCiffMakeAndModel);
    const std::string_view texts(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    // Both names lie in one record, each ended by a zero. For "Canon", a zero and a model, makeEnd
    // is 5 and the model starts at 6. Without a first zero neither tag is set, while a missing
    // second one just lets the model run to the end.
    const std::size_t makeEnd = texts.find('\0');
    if (makeEnd == texts.npos) return;
    const std::string_view model = texts.substr(makeEnd + 1);
    exif.SetTagValue(Tags::kMake, std::string(texts.substr(0, makeEnd)));
    exif.SetTagValue(Tags::kModel, std::string(model.substr(0, model.find('\0'))));
}

/// Seconds since 1970, in the time that the camera showed.
void SetCaptureTime(VYKExif& exif)
{
    std::array<unsigned int, 3> record{};
    // A zero time would otherwise become a date in 1970, so the tag is left out.
    if (!exif.GetTagValueAs(Tags::kCiffCaptureTime, record) || record[0] == 0) return;
    const std::time_t time = record[0];
    std::tm date{};
    // The text takes 19 characters and the closing zero.
    std::array<char, 20> text{};
    // The seconds already stand for the camera's local time, so they are split up as UTC, with no
    // shift by the zone of this computer.
    if (gmtime_r(&time, &date) && std::strftime(text.data(), text.size(), "%Y:%m:%d %H:%M:%S", &date) > 0)
        exif.SetTagValue(Tags::kDateTimeOriginal, text.data());
}

void SetSizeAndOrientation(VYKExif& exif)
{
    std::array<unsigned int, 7> record{};  // width, height, shape of the pixels, degrees of rotation
    if (!exif.GetTagValueAs(Tags::kCiffImageInfo, record)) return;
    exif.SetTagValue(Tags::kPixelWidth, record[0]);
    exif.SetTagValue(Tags::kPixelHeight, record[1]);
    static constexpr std::array kOrientations{1, 6, 3, 8};
    const int degrees = static_cast<int>(record[3]) % 360;
    // The table is indexed by quarter turns. Adding 360 keeps negative angles in range: -90 gives
    // 270 / 90 = 3 and orientation 8, while 90 gives 450 / 90 = 5, then 1 after the remainder, and
    // orientation 6.
    exif.SetTagValue(Tags::kOrientation, kOrientations[(degrees + 360) / 90 % 4]);
}

/// Whether the two lowest bits of the samples are stored, uncompressed, before the others. Compressed data
/// never has anything but a zero behind a byte with all bits set.
bool HasLowBits(VYKStream& stream)
{
    constexpr std::int64_t kStart = 540;
    std::array<std::uint8_t, 16383 - kStart> bytes{};
    std::uint64_t count = 0;
    // If the data cannot be read, the low bits are taken to be there.
    if (!stream.Seek(kStart, VYKStream::kFromStart) || !stream.Read(bytes.data(), bytes.size(), count))
        return true;
    bool isCompressed = false;
    // Stops one short, because each byte is judged together with the next. A set byte at the very
    // end of the window tells nothing.
    for (std::uint64_t i = 0; i + 1 < count; ++i)
        if (bytes[i] == 0xFF)
        {
            if (bytes[i + 1] != 0) return true;
            isCompressed = true;
        }
    // Compression needs proof: at least one set byte followed by zero, and none followed by
    // anything else. Data without any set byte counts as having low bits.
    return !isCompressed;
}

}  // namespace

bool VYKExifLoader_CRW::ReadCIFFHeap(VYKExif& exif, const void* heap, unsigned int size, bool littleEndian,
                                     const VYKPropertyID& path)
{
    VYKStreamBuffer stream(heap, size);
    return ReadCiffHeap(stream, 0, size, littleEndian, path, exif);
}

bool VYKExifLoader_CRW::ReadSpecificFormatHeader(VYKStream& stream)
{
    constexpr std::string_view kSignature = "HEAPCCDR";
    // Two bytes of byte order, four for the start of the heap and eight of signature.
    std::array<char, 14> header{};
    if (!stream.Seek(0, VYKStream::kFromStart) || !stream.ReadExactly(header.data(), header.size()))
        return false;
    littleEndian_ = header[0] == 'I';
    heapStart_ = ReadWithByteOrder<std::uint32_t>(&header[2], littleEndian_);
    return std::string_view(header.data(), header.size()).ends_with(kSignature);
}

bool VYKExifLoader_CRW::ParseTiffAndDeduceBody(VYKStream& stream, VYKExif& exif, BodyType& body,
                                               const std::vector<VYKPropertyID>*)
{
    std::uint64_t size = 0;
    // The start is compared with the size first, as the unsigned subtraction would wrap around for
    // a heap that begins behind the end.
    if (!stream.Size(size) || heapStart_ > size ||
        !ReadCiffHeap(stream, heapStart_, size - heapStart_, littleEndian_, Tags::kCiffRecords, exif))
        return false;
    SetMakeAndModel(exif);
    SetCaptureTime(exif);
    SetSizeAndOrientation(exif);
    return FindBody(exif, body);
}

bool VYKExifLoader_CRW::ParseSpecificFormatBinaryTags(VYKStream& stream, VYKExif&,
                                                      const std::vector<VYKPropertyID>*, BodyType)
{
    // Ten bits are in the compressed data, and the separately stored ones add two.
    facts_ = HasLowBits(stream) ? 12 : 10;
    return true;
}
