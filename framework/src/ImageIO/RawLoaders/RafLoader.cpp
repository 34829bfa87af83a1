/*
 * Takes the mosaic of a raw file from LibRaw, and its screennail and thumbnail from the JPEG file
 * inside. All use of LibRaw goes through WithLibRaw, which turns exceptions into logged errors and
 * restores the position of the stream. For the previews, ReadJpeg copies the embedded file into
 * memory, and the JPEG loader then reads it like a file of its own.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/ImageIO/RawLoaders/LibRawProcessor.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/ExifQueries.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>
#include <Vyk/PixelProcessing/Conversion/DepthConversion.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "ImageIO/Jpeg/JpegLoader.h"
#include "ImageIO/RawLoaders/RawData.h"
#include "ImageIO/RawLoaders/RawLoaders.h"
#include "ImageIO/SizeGuard.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Loaders/JpegExifLoader.h"
#include "Metadata/Loaders/RafExifLoader.h"

namespace
{

/// Runs work(processor). The stream stays where it stands.
template <class Work>
bool WithLibRaw(VYKStream& stream, const char* function, const Work& work)
{
    // It stands before the try block, so it outlives the processor and returns the stream last,
    // also after an exception.
    const StreamOffsetAutoPopper returnHere(stream);
    try
    {
        Vyk::LibRawProcessor processor(stream);
        return work(processor);
    }
    catch (const std::exception& error)
    {
        // The name is handed in by the caller, since __func__ would tell only the name of this
        // helper here.
        return Vyk::FailFmt("VYKImageLoader_RAF::{}: LibRaw exception ({})", function, error.what());
    }
}

/// Whether the samples are all there. LibRaw calls some files decoded that are cut short.
bool HasWholeMosaic(VYKStream& stream, const VYKExif& exif)
{
    const auto header = RAF::ReadHeader(stream);
    const auto offset = exif.GetTagValueIfPresent<std::uint32_t>(Tags::kFujiMosaicOffset);
    const auto size = exif.GetTagValueIfPresent<std::uint32_t>(Tags::kFujiMosaicSize);
    // Without an offset or a size there is nothing to compare, and the mosaic counts as whole. The
    // offset counts from the data offset in the header; the sum is made in 64 bits, because two
    // 32-bit values can exceed 32 bits.
    return header && (!offset || !size ||
                      Vyk::IsInsideStream(stream, std::uint64_t{header->dataOffset} + *offset, *size));
}

/// The JPEG file inside. Empty, with a logged error, when it is not all there.
std::optional<Vyk::RawData> ReadJpeg(VYKStream& stream)
{
    const auto header = RAF::ReadHeader(stream);
    // Without a readable header there is no position to read from, so both failures end in the
    // same error.
    auto jpeg = header ? Vyk::ReadRawData(stream, header->jpegOffset, header->jpegLength) : std::nullopt;
    if (!jpeg)
        Vyk::FailFmt(
            "VYKImageLoader_RAF::LoadNailBufferFromStream: failed to read the JPEG data for "
            "thumbnail/screennail.");
    return jpeg;
}

}  // namespace

bool VYKImageLoader_RAF::LoadImageInfos(VYKExifLoader&, VYKImageInfo& info, VYKStream& stream)
{
    return WithLibRaw(stream, __func__, [&](const Vyk::LibRawProcessor& processor) {
        // The size is that of the raw mosaic, with one channel. No samples are decoded for it.
        info = VYKImageInfo(processor.GetRawSize(), Vyk::kSampleType16s, Vyk::kSampleLayoutY);
        return true;
    });
}

bool VYKImageLoader_RAF::OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                                              ConvertTo16s convertTo16s, const Testable* cancel)
{
    // Both checks need only the metadata, so unsupported files are refused before LibRaw opens
    // them.
    if (!IsRawSupportedForBody(GetBodyType(&exif)))
        return Vyk::FailFmt("{}: the image is not supported.", VYK_FUNCTION);
    if (!exif.HasTag(Tags::kFujiMosaicDirectory))
        return Vyk::FailFmt("{}: Only packed raw images are supported.", VYK_FUNCTION);
    // Within the lambda, __func__ would be the name of its call operator.
    const char* const function = __func__;
    const auto decode = [&](Vyk::LibRawProcessor& processor) {
        // The check for the whole mosaic comes first, so LibRaw does not start to decode a file
        // that is cut short. Either failure logs the same error.
        return (HasWholeMosaic(stream, exif) && processor.LoadBayer(image, cancel)) ||
               Vyk::FailFmt("VYKImageLoader_RAF::{}: decoding failed.", function);
    };
    if (!WithLibRaw(stream, __func__, decode)) return false;
    if (convertTo16s == ConvertTo16s::No) return true;

    // The precision matters only for the conversion, so a file without it can still be loaded
    // unconverted.
    const auto precision = exif.GetTagValueIfPresent<unsigned int>(Tags::kVykPrecision);
    if (!precision) return Vyk::FailFmt("{}: failed to detect the raw native precision.", VYK_FUNCTION);
    return ConvertBufferFromAnyTo16s(image, *precision) ||
           Vyk::FailFmt("{}: failed to convert pixel data to the necessary dynamic range.", VYK_FUNCTION);
}

bool VYKImageLoader_RAF::LoadScreennail(VYKExifLoader&, VYKImage& image, VYKStream& stream,
                                        const Testable* cancel)
{
    const auto jpeg = ReadJpeg(stream);
    if (!jpeg) return false;
    // The bytes belong to jpeg, which lives until the function returns and so outlasts the stream
    // over them.
    VYKStreamBuffer jpegStream(jpeg->GetBytes().data(), jpeg->GetBytes().size());
    return VYKImageLoader_LibJpeg::LoadNailImage(image, jpegStream, cancel);
}

bool VYKImageLoader_RAF::OnLoadThumbnail(VYKExifLoader&, VYKImage& image, VYKStream& stream, const VYKExif&,
                                         const Testable* cancel, AdditionalImages* additionalImages)
{
    const auto jpeg = ReadJpeg(stream);
    if (!jpeg) return false;
    VYKStreamBuffer jpegStream(jpeg->GetBytes().data(), jpeg->GetBytes().size());
    // The stream now holds a plain JPEG file, so the thumbnail is sought with a JPEG metadata
    // loader instead of the one passed in.
    VYKExifLoader_LibJpeg exifLoader;
    return VYKImageLoader_LibJpeg().LoadThumbnail(exifLoader, image, jpegStream, cancel, additionalImages);
}
