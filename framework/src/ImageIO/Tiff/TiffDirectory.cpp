/*
 * Reads the tags that describe the pixels in one directory of an Exif, and builds from them a
 * small TIFF header that can stand in front of the file they came from. TiffImageTags turns the
 * raw numbers into sample types and layouts. CopyExifValuesToTiff checks the tags, copies those
 * needed for decoding into an empty Exif, and dumps it twice: once to learn its length, and again
 * with the strip offsets moved by that length. The other functions answer questions about the
 * strips, which may also be tiles.
 */
#include "ImageIO/Tiff/TiffDirectory.h"

#include <Vyk/Foundation/Memory/ByteOrder.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Tiff/TiffDumper.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Math/DivideUp.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Tiff/PixelTags.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <iterator>
#include <limits>
#include <numeric>
#include <vector>

namespace
{

using namespace TagNumber;

/// What libtiff needs besides the places of the strips.
constexpr int kDecodingTags[] = {
    kImageWidth, kImageLength, kBitsPerSample, kCompression, kPhotometricInterpretation, kSamplesPerPixel,
    kRowsPerStrip, kPlanarConfiguration, kTileWidth, kTileLength, kExtraSamples, kSampleFormat, kJpegTables,
    // fill order, options of fax compression, predictor, colour map, subsampling
    266, 292, 293, 317, 320, 530};

template <class Number>
std::vector<std::uint32_t> Widen(const VYKPropertyItem& item, std::size_t most)
{
    // Bytes at the end that do not make up a whole number are dropped: 7 bytes of 16-bit values
    // give 3 numbers.
    std::vector<std::uint32_t> numbers(std::min<std::size_t>(item.size / sizeof(Number), most));
    for (std::size_t i = 0; i < numbers.size(); ++i)
        numbers[i] = ReadWithByteOrder<Number>(item.value + i * sizeof(Number), true);
    return numbers;
}

/// Whole numbers of any size. Empty for an absent tag.
std::vector<std::uint32_t> ReadNumbers(const VYKExif& exif, const VYKPropertyID& tag,
                                       std::size_t most = std::numeric_limits<std::size_t>::max())
{
    const VYKPropertyItem* item = nullptr;
    if (!VYKExif_GetPropertyItemReference(&exif, tag, &item) || !item->value) return {};
    // Signed values are read as their bit patterns, so a 16-bit -1 gives 65535. Other types, such
    // as text or fractions, give nothing.
    switch (item->type)
    {
        case kPropertyTypeByte:
        case kPropertyTypeSByte: return Widen<std::uint8_t>(*item, most);
        case kPropertyTypeShort:
        case kPropertyTypeSShort: return Widen<std::uint16_t>(*item, most);
        case kPropertyTypeLong:
        case kPropertyTypeSLong: return Widen<std::uint32_t>(*item, most);
        default: return {};
    }
}

/// The first value, since some tags have one for each sample.
std::optional<std::uint32_t> ReadNumber(const VYKExif& exif, const VYKPropertyID& tag)
{
    const std::vector<std::uint32_t> numbers = ReadNumbers(exif, tag, 1);
    return numbers.empty() ? std::nullopt : std::optional(numbers.front());
}

/// Tiled files use either pair of tags.
std::vector<std::uint32_t> ReadStrips(const VYKExif& exif, const VYKPropertyID& directory, int stripTag,
                                      int tileTag)
{
    const VYKPropertyID tileNumbers = directory + tileTag;
    return ReadNumbers(exif, exif.HasTag(tileNumbers) ? tileNumbers : directory + stripTag);
}

std::uint64_t CountParts(std::uint64_t whole, std::uint64_t part)
{
    // A part of 0 gives 0 instead of a division by zero, and CopyExifValuesToTiff refuses a count
    // of 0. 1000 rows in parts of 64 give 16.
    return part == 0 ? 0 : Vyk::DivideUp(whole, part);
}

/// Strips or tiles, of all planes.
std::uint64_t CountStrips(const VYKExif& exif, const VYKPropertyID& directory)
{
    const TiffImageTags image(exif, directory);
    const auto tileWidth = ReadNumber(exif, directory + kTileWidth);
    const auto tileLength = ReadNumber(exif, directory + kTileLength);
    // Separate planes have strips of their own: 1000 rows at 300 per strip make 4 strips, and with
    // three planes 12.
    const std::uint64_t planes = image.hasSeparatePlanes ? image.samplesPerPixel : 1;
    // Without RowsPerStrip the whole height is one strip. A directory with one of the two tile
    // tags counts 0 for the other side and so has no strips.
    if (!tileWidth && !tileLength)
        return planes *
               CountParts(image.height, ReadNumber(exif, directory + kRowsPerStrip).value_or(image.height));
    return planes * CountParts(image.width, tileWidth.value_or(0)) *
           CountParts(image.height, tileLength.value_or(0));
}

void CopyTag(const VYKExif& source, const VYKPropertyID& directory, int tag, VYKExif& target)
{
    const VYKPropertyItem* item = nullptr;
    if (!VYKExif_GetPropertyItemReference(&source, directory + tag, &item) || !item->value) return;
    VYKPropertyItem entry = *item;
    // The new header has a single directory, so the tag moves to the main one wherever it came
    // from.
    entry.path = Vyk::kMainDirectory + tag;
    entry.isPrivate = false;
    VYKExif_SetPropertyItem(&target, &entry);
}

void SetNumbers(VYKExif& exif, int tag, const std::vector<std::uint32_t>& numbers)
{
    const VYKPropertyItem* item = nullptr;
    // Written as 32-bit numbers whatever type the source had, so the space depends on the count
    // alone. The length of the header relies on this.
    if (VYKExif_AddNewPropertyItem(&exif, Vyk::kMainDirectory + tag, kPropertyTypeLong,
                                   static_cast<std::uint32_t>(numbers.size()), &item))
        std::memcpy(item->value, numbers.data(), item->size);
}

/// Empty on failure.
std::string Dump(VYKExif& exif, ByteOrder byteOrder)
{
    // The byte order has to be that of the file with the pixels, since libtiff reads samples of
    // several bytes in the order of the header.
    VYKMutableStreamBuffer stream;
    if (!TiffDumper(exif, stream, nullptr, IsMachineByteOrder(byteOrder)).Dump(true)) return {};
    return {static_cast<const char*>(stream.GetBuffer()), stream.GetSize()};
}

}  // namespace

TiffImageTags::TiffImageTags(const VYKExif& exif, const VYKPropertyID& directory)
{
    const auto read = [&](int tag, std::uint32_t absent) {
        return ReadNumber(exif, directory + tag).value_or(absent);
    };
    // Absent tags get the defaults of TIFF: one sample of one bit, unsigned and uncompressed. The
    // photometric interpretation has no default and stays optional.
    width = read(kImageWidth, 0);
    height = read(kImageLength, 0);
    bitsPerSample = read(kBitsPerSample, 1);
    sampleFormat = read(kSampleFormat, 1);
    samplesPerPixel = read(kSamplesPerPixel, 1);
    extraSamples = exif.GetTagValuesCount(directory + kExtraSamples);
    compression = read(kCompression, 1);
    photometric = ReadNumber(exif, directory + kPhotometricInterpretation);
    hasSeparatePlanes = samplesPerPixel > 1 && read(kPlanarConfiguration, 1) != 1;
}

bool TiffImageTags::IsYCbCrJpeg() const
{
    constexpr std::uint32_t kJpeg = 7;
    return photometric == Photometric::kYCbCr && compression == kJpeg;
}

bool TiffImageTags::HasUnknownPalette() const
{
    // A palette is looked up with one index of at most 8 bits.
    return photometric == Photometric::kPalette && (bitsPerSample > 8 || GetColorChannels() != 1);
}

std::uint32_t TiffImageTags::GetColorChannels() const
{
    // RGB does without the count of extra samples, so four samples give 3 even if that tag is
    // missing. For the rest it is subtracted: five samples with one extra give 4. A count above
    // the number of samples would wrap and is ignored.
    if (photometric == Photometric::kRgb) return std::min(samplesPerPixel, 3u);
    return extraSamples > samplesPerPixel ? samplesPerPixel : samplesPerPixel - extraSamples;
}

Vyk::SampleType TiffImageTags::GetFileSampleType() const
{
    constexpr std::uint32_t kUnsigned = 1;
    constexpr std::uint32_t kSigned = 2;
    constexpr std::uint32_t kFloat = 3;
    const auto is = [&](std::uint32_t format, std::uint32_t bits) {
        return sampleFormat == format && bitsPerSample == bits;
    };
    // Some programs call their bytes signed, though they use the whole range.
    if (bitsPerSample <= 8 && sampleFormat != kFloat) return Vyk::kSampleType8u;
    // Sizes without a match, such as 12 bits or unsigned 32 bits, end as unknown.
    if (is(kUnsigned, 16)) return Vyk::kSampleType16u;
    if (is(kSigned, 16)) return Vyk::kSampleType16s;
    if (is(kSigned, 32)) return Vyk::kSampleType32s;
    if (is(kFloat, 16)) return Vyk::kSampleType16f;
    return is(kFloat, 32) ? Vyk::kSampleType32f : Vyk::kSampleTypeUnknown;
}

Vyk::SampleLayout TiffImageTags::GetSampleLayout() const
{
    const std::uint32_t channels = GetColorChannels();
    if (HasUnknownPalette()) return Vyk::kSampleLayoutUnknown;
    if (photometric == Photometric::kPalette) return Vyk::kSampleLayoutRGB_Planar;
    // Four channels alone do not mean CMYK, the photometric interpretation must say so.
    if (photometric == Photometric::kSeparated && channels == 4) return Vyk::kSampleLayoutCMYK_Planar;
    return channels <= 4 ? Vyk::GetDefaultSampleLayout(static_cast<int>(channels))
                         : Vyk::kSampleLayoutUnknown;
}

bool HasSeparateJpegStrips(const VYKExif& exif, const VYKPropertyID& directory, VYKStream& stream)
{
    const std::vector<std::uint32_t> offsets = ReadStrips(exif, directory, kStripOffsets, kTileOffsets);
    if (offsets.size() < 2) return false;
    const std::uint32_t start = ReadNumber(exif, directory + kJpegOffset).value_or(0);
    const std::uint32_t size = ReadNumber(exif, directory + kJpegSize).value_or(0);
    std::uint64_t fileSize = 0;
    const bool isInFile = stream.Size(fileSize) && std::uint64_t{start} + size <= fileSize;
    // A second strip that begins within the described JPEG data belongs to one common stream. With
    // a start of 1000 and a size of 5000, a strip at 3000 does.
    if (isInFile && offsets[1] > start && offsets[1] - start < size) return false;

    // Some files count the header alone, and join their strips by restart markers.
    const StreamOffsetAutoPopper returnHere(stream, std::int64_t{offsets[1]} - 2, VYKStream::kFromStart);
    // Holds the two bytes before the second strip and its first two, as the first restart marker,
    // FF D0, may stand on either side. If the seam cannot be read, the strips count as separate.
    std::array<std::uint8_t, 4> seam;
    const auto isRestart = [&seam](std::size_t i) { return seam[i] == 0xFF && seam[i + 1] == 0xD0; };
    return !returnHere || !stream.ReadExactly(seam.data(), seam.size()) || !(isRestart(0) || isRestart(2));
}

std::uint64_t CountStripBytes(const VYKExif& exif, const VYKPropertyID& directory)
{
    const std::vector<std::uint32_t> sizes = ReadStrips(exif, directory, kStripByteCounts, kTileByteCounts);
    // The 64-bit start value keeps the sum from wrapping at 4 GB.
    return std::accumulate(sizes.begin(), sizes.end(), std::uint64_t{0});
}

bool HasDamagedTags(const VYKExif& exif, const VYKPropertyID& directory)
{
    if (HasDamagedTags(exif, directory, kDecodingTags)) return true;
    const auto isUnreadable = [&](int tag) {
        // JPEG tables are raw bytes, for which ReadNumber has no value, so they are excepted. An
        // absent tag is not damage.
        return tag != kJpegTables && exif.HasTag(directory + tag) && !ReadNumber(exif, directory + tag);
    };
    const auto unreadable = std::ranges::find_if(kDecodingTags, isUnreadable);
    if (unreadable == std::end(kDecodingTags)) return false;
    Vyk::LogErrorFmt("{}: The value of tag {} is damaged.", __func__, *unreadable);
    return true;
}

std::string CopyExifValuesToTiff(const VYKExif& exif, const VYKPropertyID& directory, ByteOrder byteOrder)
{
    const auto fail = [](const char* text, const auto&... arguments) {
        Vyk::LogErrorFmt(text, "CopyExifValuesToTiff", arguments...);
        return std::string();
    };
    if (HasDamagedTags(exif, directory)) return {};
    const std::uint64_t stripCount = CountStrips(exif, directory);
    if (stripCount == 0) return fail("{}: Number of strips is 0.");
    std::vector<std::uint32_t> offsets = ReadStrips(exif, directory, kStripOffsets, kTileOffsets);
    const std::vector<std::uint32_t> sizes = ReadStrips(exif, directory, kStripByteCounts, kTileByteCounts);
    if (offsets.empty() || sizes.empty()) return fail("{}: No strip data information found.");
    // Both lists must match the count that the dimensions demand, or there would be strips without
    // a place or a size.
    if (offsets.size() != stripCount)
        return fail("{}: Failed to read strip info from tag {}.", kStripOffsets);
    if (sizes.size() != stripCount)
        return fail("{}: Failed to read strip info from tag {}.", kStripByteCounts);

    VYKExifLocal copy;
    for (const int tag : kDecodingTags)
        CopyTag(exif, directory, tag, copy);
    // The places of tiles are stored under the strip tags as well, whichever pair they were read
    // from.
    SetNumbers(copy, kStripOffsets, offsets);
    SetNumbers(copy, kStripByteCounts, sizes);

    // The size does not depend on the offsets.
    const std::uint64_t headSize = Dump(copy, byteOrder).size();
    // Offsets in this header have 32 bits, so the farthest strip must still be reachable after the
    // move.
    if (headSize + std::ranges::max(offsets) > std::numeric_limits<std::uint32_t>::max())
        return fail("{}: The file is too large.");
    // Offsets count from the start of the header: with 400 bytes of header, a strip at 8 moves to
    // 408.
    for (std::uint32_t& offset : offsets)
        offset += static_cast<std::uint32_t>(headSize);
    SetNumbers(copy, kStripOffsets, offsets);
    return Dump(copy, byteOrder);
}
