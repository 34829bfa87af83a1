/*
 * Loads the mosaic and the previews of Samsung's raw files. OnLoadNativeChannels checks the
 * precision and calls LoadSamples, where the camera body, and for the NX200 also its firmware,
 * selects a Form and with it the reader. Each reader finds its data through the tags of the
 * mosaic's directory and leaves samples of 16 bits in the image, which are then converted if the
 * caller wants that. Both previews go through LoadPreview, which parses the tags it needs from the
 * stream and differs only in the directory.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Memory/ByteOrder.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/ImageIfd.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>
#include <Vyk/PixelProcessing/Conversion/DepthConversion.h>

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Log/FileLog.h"
#include "Foundation/Math/DivideUp.h"
#include "ImageIO/Jpeg/JpegLoader.h"
#include "ImageIO/RawLoaders/LrcDecoder.h"
#include "ImageIO/RawLoaders/PackedSamples.h"
#include "ImageIO/RawLoaders/RawData.h"
#include "ImageIO/RawLoaders/RawLoaders.h"
#include "ImageIO/RawLoaders/RawRows.h"
#include "Metadata/Exif/TagPaths.h"

#include <algorithm>
#include <charconv>

namespace
{

constexpr VYKPropertyID kMosaic = Tags::kSubIfds + 1;
constexpr VYKPropertyID kScreennail = Tags::kSubIfds + 0;
constexpr VYKPropertyID kThumbnail = Tags::kThumbnailSubIfds + 0;

/// How the samples are stored.
enum class Form
{
    // One sample in each word of 16 bits, read directly into the image.
    Words,
    Packed,
    // As Packed, but with the two samples of each pair exchanged, which SwapPairs undoes after
    // unpacking.
    PackedInSwappedPairs,
    // Rows of variable length, which need the table from ReadRowOffsets.
    Compressed,
};

/// The first firmware of the NX200 stored its samples differently.
bool HasFirstFirmware(const VYKExif& exif)
{
    // The length of a prefix such as "NX200_", behind which the version stands. A name shorter
    // than this counts as the first firmware.
    constexpr std::size_t kPrefixSize = 6;
    constexpr double kFirstVersionWithPacking = 1.04;
    const std::vector<signed char> bytes = exif.GetRawTagValue(Tags::Samsung::kFirmwareName);
    const std::string name(bytes.begin(), bytes.end());
    if (name.size() < kPrefixSize || name.starts_with("NX200_011181")) return true;
    double version = 0;
    // Spaces before the number are skipped, and a name with nothing else after the prefix gives an
    // empty range. When no number can be read the version stays 0 and counts as old. "NX200_01.03"
    // gives 1.03 and so true, "NX200_01.04" gives false.
    std::from_chars(name.data() + std::min(name.find_first_not_of(' ', kPrefixSize), name.size()),
                    name.data() + name.size(), version);
    return version < kFirstVersionWithPacking;
}

Form FindForm(const VYKExif& exif, BodyType body)
{
    switch (body)
    {
        case SamsungNX200: return HasFirstFirmware(exif) ? Form::Words : Form::PackedInSwappedPairs;
        case SamsungEX1:
        case SamsungEX2: return Form::Words;
        case SamsungNX20:
        case SamsungNX210:
        case SamsungNX1000:
        case SamsungNX1100: return Form::PackedInSwappedPairs;
        case SamsungNX300:
        case SamsungNX2000:
        case SamsungGalaxyNX:
        case SamsungNX30:
        case SamsungNX1:
        case SamsungNX500: return Form::Compressed;
        // Bodies that are not listed, an unknown one included, are read as plainly packed. A new
        // camera with another form needs a case above.
        default: return Form::Packed;
    }
}

bool LoadWords(VYKImage& image, VYKStream& stream, const VYKExif& exif, int bits, BodyType body,
               const Testable* cancel)
{
    // The NX200 stores fewer bits than it tells.
    const int missingBits = body == SamsungNX200 ? 2 : 0;
    const auto strip = Vyk::ReadJoinedStrips(exif, kMosaic);
    // The bits left after the subtraction must be at least one, or the highest sample below would
    // have no meaning.
    if (!strip || bits <= missingBits) return false;
    // The amount to read follows from the size of the image; of the strip only the offset is used.
    if (!Vyk::ReadRawRows(stream, strip->offset, image, cancel))
        return Vyk::FailFmt("*** VYKImageLoader_SRW::Load : Raw image buffer truncated");
    // Samples are limited before the shift, so that stray high bits cannot run over the range. An
    // NX200 file that tells 12 bits has a highest sample of 1023; a stored 1500 becomes 1023 and
    // then 4092. For other bodies the shift is 0 and only the limit acts.
    const auto highest = static_cast<std::uint16_t>((1 << (bits - missingBits)) - 1);
    for (int y = 0; y < image.GetHeight(); ++y)
        for (std::uint16_t& sample : Vyk::GetRawRow(image, y))
            sample = static_cast<std::uint16_t>(std::min(sample, highest) << missingBits);
    return true;
}

void SwapPairs(VYKImage& image)
{
    for (int y = 0; y < image.GetHeight(); ++y)
    {
        const std::span<std::uint16_t> row = Vyk::GetRawRow(image, y);
        // In a row of odd width the last sample has no partner and stays: 1, 2, 3 becomes 2, 1, 3.
        for (std::size_t x = 0; x + 1 < row.size(); x += 2)
            std::swap(row[x], row[x + 1]);
    }
}

/// The samples lie one behind the other in units of as many bytes as a pixel has samples.
bool LoadPacked(VYKImage& image, VYKStream& stream, const VYKExif& exif, int bits, const Testable* cancel)
{
    const auto strip = Vyk::ReadJoinedStrips(exif, kMosaic);
    const auto unit = exif.GetTagValueIfPresent<unsigned int>(kMosaic + TagNumber::kSamplesPerPixel);
    // The limit comes before any arithmetic, as the unit is a divisor below and 0 would be fatal.
    if (!strip || !unit || *unit < 1 || *unit > 4) return false;
    const Vyk::SamplePacking packing{.bits = bits};
    const std::uint64_t bitCount = Vyk::GetPackedRowSize(packing, image.GetWidth()) * image.GetHeight();
    const std::uint64_t unitBits = 8 * *unit;
    // The size is rounded up to whole units, on which the reversal below depends. With 100 bits
    // and a unit of 4 bytes, four units or 16 bytes are read.
    const auto data = Vyk::ReadRawData(stream, strip->offset, Vyk::DivideUp(bitCount, unitBits) * *unit);
    if (!data) return false;
    // Turns the bytes around inside each unit, in place in the buffer just read: 1, 2, 3, 4
    // becomes 4, 3, 2, 1. Units of one byte need nothing. It has to happen before unpacking,
    // because samples cross the borders of bytes.
    if (*unit > 1)
        for (std::size_t i = 0; i < data->GetBytes().size(); i += *unit)
            std::ranges::reverse(data->GetBytes().subspan(i, *unit));
    return Vyk::UnpackSamples(data->GetBytes(), packing, image, cancel);
}

/// Where in the strip each row begins; empty, with a logged error, when the file does not hold what it tells.
std::optional<std::vector<std::uint32_t>> ReadRowOffsets(VYKStream& stream, const VYKExif& exif, int height)
{
    constexpr const char* kFunction = "VYKImageLoader_SRW::LoadWithLRCDecoder";
    const auto size = exif.GetTagValueIfPresent<std::int32_t>(kMosaic + 40977);
    const auto position = exif.GetTagValueIfPresent<unsigned int>(kMosaic + 40976);
    std::vector<std::uint32_t> offsets;
    if (!size) return Vyk::FailFmt<std::nullopt>("{}: Failed to get line offsets table.", kFunction);
    // A table told to be empty is no error. The empty list goes on to the decoder, unlike the
    // missing tag above, which ends the load.
    if (*size <= 0) return offsets;
    offsets.resize(height);
    const auto data = position && *size >= 2 * std::int64_t{height}
                          ? Vyk::ReadRawData(stream, *position, offsets.size() * sizeof(offsets[0]))
                          : std::nullopt;
    if (!data)
        return Vyk::FailFmt<std::nullopt>("{}: The table of line offsets is too small or out of the file.",
                                          kFunction);
    CopyWithByteOrder<std::uint32_t>(offsets.data(), offsets.size(), data->GetBytes().data(), true);
    return offsets;
}

bool LoadCompressed(VYKImage& image, VYKStream& stream, const VYKExif& exif, const Testable* cancel)
{
    const auto rowOffsets = ReadRowOffsets(stream, exif, image.GetHeight());
    // The samples are read only once the table is there. An empty table still counts as one, since
    // the test asks for the optional and not for its contents.
    const auto data = rowOffsets ? Vyk::ReadPixelData(stream, exif, kMosaic, image, cancel) : std::nullopt;
    // Exceptions of the decoder are logged and end here as false, so callers see damaged data as
    // an ordinary failure.
    return data && Vyk::CallAndLogExceptions("LRCDecoder::Decode", [&] {
                       return Vyk::DecodeLrcSamples(data->GetBytes(), *rowOffsets, image, cancel);
                   }).value_or(false);
}

bool LoadSamples(VYKImage& image, VYKStream& stream, const VYKExif& exif, int bits, const Testable* cancel)
{
    const BodyType body = GetBodyType(&exif);
    const Form form = FindForm(exif, body);
    // Words and compressed data have readers of their own and return at once. The two packed forms
    // share LoadPacked and part only afterwards.
    switch (form)
    {
        case Form::Words: return LoadWords(image, stream, exif, bits, body, cancel);
        case Form::Compressed: return LoadCompressed(image, stream, exif, cancel);
        default: break;
    }
    if (!LoadPacked(image, stream, exif, bits, cancel)) return false;
    // The swap works on whole samples and therefore must follow the unpacking.
    if (form == Form::PackedInSwappedPairs) SwapPairs(image);
    return true;
}

/// Loads the preview that the directory points to.
bool LoadPreview(VYKImage& image, VYKStream& stream, const VYKPropertyID& directory, const char* function,
                 const Testable* cancel)
{
    const std::vector<VYKPropertyID> tags{directory + TagNumber::kJpegOffset,
                                          directory + TagNumber::kJpegSize};
    VYKExifLocal exif;
    BodyType body = UnknownOrUndefined;
    // Unlike the mosaic, a preview does not depend on the body, so unknown cameras are accepted.
    if (!VYKExifLoader::ParseTiffAndDeduceBody(stream, VYKExifLoader::AcceptUnknownBody::Yes, &tags, exif,
                                               body))
        return false;
    const auto offset = exif.GetTagValueIfPresent<unsigned int>(directory + TagNumber::kJpegOffset);
    // The size tag only has to exist; its value is not used, as the JPEG loader reads on from the
    // offset.
    if (!offset || !exif.HasTag(directory + TagNumber::kJpegSize))
        return Vyk::MissFmt("VYKImageLoader_SRW::{}: JPEG data was not found.", function);
    return (stream.Seek(*offset, VYKStream::kFromStart) &&
            VYKImageLoader_LibJpeg::LoadNailImage(image, stream, cancel)) ||
           Vyk::FailFmt("VYKImageLoader_SRW::{}: Failed to load sub image.", function);
}

}  // namespace

bool VYKImageLoader_SRW::LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream)
{
    return Vyk::LoadTiffMosaicInfo(exifLoader, stream, kMosaic, info);
}

bool VYKImageLoader_SRW::OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                                              ConvertTo16s convertTo16s, const Testable* cancel)
{
    constexpr int kMostBits = 16;
    if (!Vyk::HasMosaicDescription(exif, kMosaic)) return false;
    // A missing tag becomes 0 and is refused with the same message as an unsupported precision.
    const int bits = exif.GetTagValueIfPresent<int>(kMosaic + TagNumber::kBitsPerSample).value_or(0);
    // The range also protects the shifts in LoadWords, whose results must fit into 16 bits.
    if (bits < 1 || bits > kMostBits)
        return Vyk::FailFmt("VYKImageLoader_SRW::{}: Samples of {} bits are not supported.", __func__, bits);
    return (LoadSamples(image, stream, exif, bits, cancel) ||
            Vyk::FailFmt("VYKImageLoader_SRW::{}: Failed to load the raw image.", __func__)) &&
           (convertTo16s == ConvertTo16s::No || ConvertBufferFromAnyTo16s(image, bits));
}

bool VYKImageLoader_SRW::LoadScreennail(VYKExifLoader&, VYKImage& image, VYKStream& stream,
                                        const Testable* cancel)
{
    return LoadPreview(image, stream, kScreennail, __func__, cancel);
}

// The Exif data handed in stays unused, as LoadPreview fetches the offset from the stream itself.
bool VYKImageLoader_SRW::OnLoadThumbnail(VYKExifLoader&, VYKImage& image, VYKStream& stream, const VYKExif&,
                                         const Testable* cancel, AdditionalImages*)
{
    return LoadPreview(image, stream, kThumbnail, __func__, cancel);
}
