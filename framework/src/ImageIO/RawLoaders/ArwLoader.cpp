/*
 * Loads the size, the mosaic and two JPEG previews of ARW files. For the mosaic,
 * OnLoadNativeChannels settles on a directory, LoadSamples reads the storage type from it and
 * passes the stream or the bytes of the strip to the decoder for that type, and the samples are
 * then converted to 16s on request. The previews are found through offsets in the tags. Nothing is
 * kept between calls: stream, Exif data and directory are handed down as arguments. Failures
 * travel up as false or an empty optional, and exceptions from the mosaic decoders are turned into
 * the same.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/ImageIO/RawLoaders/ArwLosslessTiles.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Exif/TypedValues.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/ExifQueries.h>
#include <Vyk/Metadata/Query/ImageIfd.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>
#include <Vyk/PixelProcessing/Conversion/DepthConversion.h>

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Log/FileLog.h"
#include "Foundation/Log/FunctionName.h"
#include "ImageIO/Jpeg/JpegLoader.h"
#include "ImageIO/RawLoaders/PackedSamples.h"
#include "ImageIO/RawLoaders/RawData.h"
#include "ImageIO/RawLoaders/RawLoaders.h"
#include "ImageIO/RawLoaders/RawRows.h"
#include "ImageIO/RawLoaders/SonyDecoder.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Loaders/ArwExifLoader.h"

#include <algorithm>
#include <array>

namespace
{

constexpr VYKPropertyID kFirstSubIfd = Tags::kSubIfds + 0;

/// The values of the tag that tells how the samples are stored.
enum class RawFile
{
    Words = 0,
    Packed = 1,
    Blocks = 2,
    Columns = 3,
    LosslessJpeg = 4,
};

/// Empty, with a logged error, for an unknown one.
std::optional<RawFile> GetRawFileType(const VYKExif& exif, const VYKPropertyID& directory)
{
    // A missing tag and an unreadable one differ: without the tag the samples count as Columns,
    // but a tag that is there and can't be read as a number is an error, logged as type 0.
    const VYKPropertyID tag = directory + 0x7000;
    if (!exif.HasTag(tag))
    {
        Vyk::LogWarningFmt("{}: failed to find the raw file type. The default one was used.", __func__);
        return RawFile::Columns;
    }
    const auto type = exif.GetTagValueIfPresent<unsigned int>(tag);
    // The enumerators run from 0 to 4 without a gap and the value is unsigned, so this one
    // comparison makes the cast yield a named enumerator. A new type has to keep the row unbroken
    // and move the upper limit.
    if (type && *type <= static_cast<unsigned int>(RawFile::LosslessJpeg)) return static_cast<RawFile>(*type);
    return Vyk::FailFmt<std::nullopt>("{}: failed to interpret raw file type {}. It is unknown.", __func__,
                                      type.value_or(0));
}

/// Empty, with a logged error, when the file does not tell where the samples are.
std::optional<Vyk::StripPosition> FindData(VYKStream& stream, const VYKExif& exif,
                                           const VYKPropertyID& directory)
{
    // Without strip offsets, the value of the SubIFDs tag itself serves as the position of the
    // samples. The size 0 marks the length as unknown.
    const auto strip =
        exif.HasTag(directory + TagNumber::kStripOffsets)
            ? Vyk::ReadJoinedStrips(exif, directory)
            : Vyk::StripPosition{exif.GetTagValueIfPresent<unsigned int>(Tags::kSubIfds).value_or(0), 0};
    std::uint64_t fileSize = 0;
    if (!strip || strip->offset == 0 || !stream.Size(fileSize) || strip->offset >= fileSize)
        return Vyk::FailFmt<std::nullopt>(
            "VYKImageLoader_ARW::FindData: the reference to the raw data start is invalid.");
    // An unknown length becomes the rest of the file: offset 400 in a file of 1000 bytes gives
    // 600. The check above keeps the offset below the file size, so the subtraction can't wrap.
    return Vyk::StripPosition{strip->offset, strip->size > 0 ? strip->size : fileSize - strip->offset};
}

// The four knots from tag 0x7010 shape the curve that the block decoder needs, so nothing is
// decoded when they can't be read.
bool DecodeBlocks(std::span<const std::uint8_t> data, const VYKExif& exif, const VYKPropertyID& directory,
                  VYKImage& image, const Testable* cancel)
{
    std::array<std::uint16_t, 4> knots;
    return (exif.GetTagValueAs(directory + 0x7010, knots) ||
            Vyk::FailFmt("VYKImageLoader_ARW::DecodeBlocks: failed to prepare the LUT data")) &&
           Vyk::DecodeSonyBlocks(data, knots, image, cancel);
}

bool LoadSamples(VYKImage& image, VYKStream& stream, const VYKExif& exif, const VYKPropertyID& directory,
                 const Testable* cancel)
{
    constexpr Vyk::SamplePacking kPacking{.bits = 12, .order = Vyk::SamplePacking::Order::LowestBitFirst};
    const auto type = GetRawFileType(exif, directory);
    if (!type) return false;
    // This type has to branch off before FindData, because DecodeLosslessJpeg finds the samples by
    // parsing the stream itself and takes no strip.
    if (*type == RawFile::LosslessJpeg) return DecodeLosslessJpeg(image, stream);
    const auto strip = FindData(stream, exif, directory);
    if (!strip) return false;
    // Plain words go from the stream into the rows and need just the start of the strip; the types
    // below work on its bytes in memory.
    if (*type == RawFile::Words) return Vyk::ReadRawRows(stream, strip->offset, image, cancel);
    const auto data = Vyk::ReadPixelData(stream, {&*strip, 1}, image, cancel);
    if (!data) return false;
    switch (*type)
    {
        case RawFile::Packed:
            // The length is checked against the image before unpacking starts, so data that is too
            // short fails here.
            return Vyk::HoldsAllSamples(data->GetBytes(), kPacking, image) &&
                   Vyk::UnpackSamples(data->GetBytes(), kPacking, image, cancel);
        case RawFile::Blocks: return DecodeBlocks(data->GetBytes(), exif, directory, image, cancel);
        // Columns is the one type left at this point, as Words and LosslessJpeg have returned
        // above.
        default: return Vyk::DecodeSonyColumns(data->GetBytes(), image, cancel);
    }
}

}  // namespace

bool VYKImageLoader_ARW::LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream)
{
    VYKExifLocal exif;
    if (!exifLoader.LoadExif(exif, stream, LoadMakernote::Yes, nullptr, nullptr))
        return Vyk::FailFmt("{}: failed to load Exif.", VYK_FUNCTION);
    std::array<int, 2> size{};
    // The sensor size tag comes first; width and length of the first sub-directory are read only
    // if it fails, and then both must be there.
    if (!exif.GetTagValueAs(Tags::kMinoltaSensorSize, size) &&
        (!exif.GetTagValueAs(kFirstSubIfd + TagNumber::kImageWidth, &size[0]) ||
         !exif.GetTagValueAs(kFirstSubIfd + TagNumber::kImageLength, &size[1])))
        return false;
    // The sides are signed in the tags, so negative ones are raised to 0 for the size. The info is
    // written even when a zero side makes the result false.
    info = VYKImageInfo(Vyk::Size(std::max(size[0], 0), std::max(size[1], 0)), Vyk::kSampleType16s,
                        Vyk::kSampleLayoutY);
    return size[0] != 0 && size[1] != 0;
}

bool VYKImageLoader_ARW::OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                                              ConvertTo16s convertTo16s, const Testable* cancel)
{
    if (GetRawFormatType(exif) == kRawSonySRaw)
        return Vyk::FailFmt("{}: SonyM and SonyS images are not supported. They contain no CFA data.",
                            VYK_FUNCTION);
    // The first sub-directory is the starting value. The result of GetMainImageIFD is not looked
    // at, so this value holds if the call leaves it alone.
    VYKPropertyID directory = kFirstSubIfd;
    GetMainImageIFD(exif, directory);
    // Runs inside the barrier below, where an exception gives an empty value that counts as false.
    // The mosaic description is tested first, so no samples are read without it.
    const auto load = [&] {
        return Vyk::HasMosaicDescription(exif, directory) &&
               LoadSamples(image, stream, exif, directory, cancel);
    };
    if (!Vyk::CallAndLogExceptions("VYKImageLoader_ARW::OnLoadNativeChannels", load).value_or(false))
        return Vyk::FailFmt("{}: failed to decode the image.", VYK_FUNCTION);
    return convertTo16s == ConvertTo16s::No ||
           ConvertBufferFromAnyTo16s(image, VYKExifLoader_ARW::GetRawPrecision(exif)) ||
           Vyk::FailFmt("{}: failed to convert the pixels to 16s format.", VYK_FUNCTION);
}

bool VYKImageLoader_ARW::LoadScreennail(VYKExifLoader&, VYKImage& image, VYKStream& stream,
                                        const Testable* cancel)
{
    // Built on the first call and never deleted, so no destructor runs for it at program exit.
    static const auto& kTags = *new std::vector<VYKPropertyID>{Vyk::kMainDirectory + TagNumber::kJpegOffset};
    VYKExifLocal exif;
    BodyType body = UnknownOrUndefined;
    if (!VYKExifLoader::ParseTiffAndDeduceBody(stream, VYKExifLoader::AcceptUnknownBody::Yes, &kTags, exif,
                                               body))
        return false;
    const auto offset = exif.GetTagValueIfPresent<unsigned int>(kTags.front());
    if (!offset) return Vyk::MissFmt("VYKImageLoader_ARW::{}: Failed to get thumbnail offset.", __func__);
    return stream.Seek(*offset, VYKStream::kFromStart) &&
           VYKImageLoader_LibJpeg::LoadNailImage(image, stream, cancel);
}

// Tries the stored offset and then every position 65536 bytes further until one starts with FF D8,
// the JPEG start marker. A thumbnail at 0x21234 that is stored as 0x1234 is found on the third
// try, after 0x1234 and 0x11234.
bool VYKImageLoader_ARW::OnLoadThumbnail(VYKExifLoader&, VYKImage& image, VYKStream& stream,
                                         const VYKExif& exif, const Testable* cancel, AdditionalImages*)
{
    constexpr std::int64_t kStep = 65536;
    const auto offset = exif.GetTagValueIfPresent<unsigned int>(Tags::kThumbnailJpegOffset);
    if (!offset) return Vyk::MissFmt("VYKImageLoader_ARW::{}: Failed to get thumbnail offset.", __func__);
    // Some files tell only the lower 16 bits of the position.
    std::array<std::uint8_t, 2> start{};
    // The loop ends when a seek or a read of two bytes fails, as it does past the end of the file.
    // The position has 64 bits, so adding steps to a 32-bit offset doesn't wrap.
    for (std::int64_t position = *offset;
         stream.Seek(position, VYKStream::kFromStart) && stream.ReadExactly(start.data(), start.size());
         position += kStep)
        if (start == std::array<std::uint8_t, 2>{0xFF, 0xD8})
            return stream.Seek(position, VYKStream::kFromStart) &&
                   VYKImageLoader_LibJpeg::LoadNailImage(image, stream, cancel);
    return Vyk::FailFmt("{}: There is no JPEG data where the thumbnail should be.", VYK_FUNCTION);
}
