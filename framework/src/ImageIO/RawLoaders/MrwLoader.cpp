/*
 * Loads Minolta raw files: their size from the header, their mosaic of packed 12-bit samples, and
 * the embedded JPEG preview. The mosaic is expected to fill the rest of the file behind the header
 * exactly, so the image must already have the right size when its samples are loaded. The preview
 * is found through Exif tags instead.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>
#include <Vyk/PixelProcessing/Conversion/DepthConversion.h>

#include "Foundation/Log/FileLog.h"
#include "Foundation/Log/FunctionName.h"
#include "ImageIO/Jpeg/JpegLoader.h"
#include "ImageIO/RawLoaders/PackedSamples.h"
#include "ImageIO/RawLoaders/RawData.h"
#include "ImageIO/RawLoaders/RawLoaders.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Loaders/MinoltaRawHeader.h"
#include "Metadata/Streams/Archives.h"

namespace
{

// Both the width of a packed sample and the range from which samples are converted to 16 bits.
constexpr int kBits = 12;

/// What follows the header.
std::optional<Vyk::RawData> ReadSamples(VYKStream& stream, const Vyk::Size& size)
{
    constexpr std::uint64_t kFixedHeaderSize = 8;
    std::uint32_t headerSize = 0;
    std::uint64_t streamSize = 0;
    // The length of the header stands in its second four bytes and does not count the first eight.
    if (!stream.Size(streamSize) || !stream.Seek(kFixedHeaderSize / 2, VYKStream::kFromStart) ||
        !ReadNumbers(stream, false, headerSize))
        return std::nullopt;
    const std::uint64_t position = kFixedHeaderSize + headerSize;
    // A header that claims to reach beyond the stream gives 0 here; the unsigned subtraction would
    // wrap around.
    const std::uint64_t found = position < streamSize ? 8 * (streamSize - position) : 0;
    const std::uint64_t expected = std::uint64_t{kBits} * size.GetWidth() * size.GetHeight();
    // 3000 x 2000 samples need 72000000 bits, so exactly 9000000 bytes must follow. A size whose
    // bits do not fill whole bytes cannot match.
    if (found == expected) return Vyk::ReadRawData(stream, position, found / 8);
    return Vyk::FailFmt<std::nullopt>("Corrupted image data (expected {} bits but found: {} bits)", expected,
                                      found);
}

}  // namespace

bool VYKImageLoader_MRW::LoadImageInfos(VYKExifLoader&, VYKImageInfo& info, VYKStream& stream)
{
    // Reset first, so that a failure leaves no infos of an earlier file.
    info = VYKImageInfo();
    if (!stream.Seek(0, VYKStream::kFromStart)) return false;
    const auto header = MinoltaRawHeader::Read(stream);
    if (!header || !header->mosaic) return false;
    info =
        VYKImageInfo(header->mosaic->width, header->mosaic->height, Vyk::kSampleType16s, Vyk::kSampleLayoutY);
    return true;
}

bool VYKImageLoader_MRW::OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif&,
                                              ConvertTo16s convertTo16s, const Testable* cancel)
{
    const auto data = ReadSamples(stream, image.GetSize());
    // Without the conversion, samples keep their range from 0 to 4095.
    return data && Vyk::UnpackSamples(data->GetBytes(), {.bits = kBits}, image, cancel) &&
           (convertTo16s == ConvertTo16s::No || ConvertBufferFromAnyTo16s(image, kBits));
}

// OnLoadThumbnail looks for Minolta's own tags, which are kept in the makernote.
LoadMakernote VYKImageLoader_MRW::LoadMakernoteForThumbnail() const { return LoadMakernote::Yes; }

bool VYKImageLoader_MRW::OnLoadThumbnail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream,
                                         const VYKExif& exif, const Testable* cancel, AdditionalImages*)
{
    const auto offset = exif.GetTagValueIfPresent<unsigned int>(Tags::Minolta::kPreviewOffset);
    const auto size = exif.GetTagValueIfPresent<unsigned int>(Tags::Minolta::kPreviewSize);
    if (!offset || !size)
        return Vyk::MissFmt("VYKImageLoader_MRW::{}: Failed to get thumbnail buffer offset or size.",
                            __func__);
    // The offset in the tag counts from the start of the Exif data, not of the file. A size of 0
    // counts as no preview, so there is a first byte to write to below.
    const auto jpeg =
        *size > 0 ? Vyk::ReadRawData(stream, exifLoader.GetExifOffset() + *offset, *size) : std::nullopt;
    if (!jpeg) return false;
    // The cameras write another first byte.
    jpeg->GetBytes()[0] = 0xFF;
    VYKStreamBuffer jpegStream(jpeg->GetBytes().data(), *size);
    return VYKImageLoader_LibJpeg::LoadNailImage(image, jpegStream, cancel) ||
           Vyk::FailFmt("{}: failed to load the thumbnail.", VYK_FUNCTION);
}
