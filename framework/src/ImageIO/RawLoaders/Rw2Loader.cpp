/*
 * Loads the size, the mosaic and the embedded JPEG of Panasonic's raw files. For the mosaic,
 * OnLoadNativeChannels hands over to LoadSamples, which picks the FlexDiff decoder for format 8
 * and otherwise the block decoder, with FindForm describing the storage. One JPEG tag serves both
 * previews: the screennail is that image, the thumbnail is taken from inside it. LoadImageInfos
 * and LoadScreennail parse the few tags they need from the stream, whereas the other two methods
 * rely on the Exif data handed to them.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/ImageIO/RawLoaders/FlexDiffDecoder.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/ImageIfd.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>
#include <Vyk/PixelProcessing/Conversion/DepthConversion.h>

#include "Foundation/Log/FileLog.h"
#include "Foundation/Log/FunctionName.h"
#include "ImageIO/Jpeg/JpegLoader.h"
#include "ImageIO/RawLoaders/PanasonicBlocks.h"
#include "ImageIO/RawLoaders/RawData.h"
#include "ImageIO/RawLoaders/RawLoaders.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Loaders/JpegExifLoader.h"
#include "Metadata/MakerNotes/PanasonicMakerNote.h"

#include <algorithm>

namespace
{

Vyk::PanasonicForm FindForm(const VYKExif& exif, int bits)
{
    constexpr std::size_t kSplitSize = 8200;
    constexpr int kCompressionOf14Bits = 34316;
    const BodyType body = GetBodyType(&exif);
    const int format = GetPanasonicRawFormat(exif).value_or(0);
    const bool isCompressed = !IsPanasonicUncompressedRaw(exif, body);
    // This needs the precision as the caller passed it, so it must come before the bits are
    // replaced below. An uncompressed file of format 6 with 14 bits can thus count as whole and
    // still end with 12 bits. The comparison of bodies depends on the order of the enumerators.
    const bool isWhole = body >= PanasonicS1 && (isCompressed || bits != 12) && (format == 6 || format == 7);
    // The precision need not be that of packed samples.
    if (!isCompressed)
        bits = bits == 14 && exif.GetTagValueIfPresent<int>(Tags::kRw2Compression) == kCompressionOf14Bits
                   ? 14
                   : 12;
    return {.bits = bits, .isCompressed = isCompressed, .splitSize = isWhole ? 0 : kSplitSize};
}

// Every failure here logs a message of its own, so the caller only passes the result on.
bool LoadSamples(VYKImage& image, VYKStream& stream, const VYKExif& exif, int bits, const Testable* cancel)
{
    constexpr const char* kFunction = "VYKImageLoader_RW2::OnLoadNativeChannels";
    constexpr int kFlexDiff = 8;
    // FlexDiff comes first because its decoder gets the Exif data itself and must not depend on
    // the offset tag below. A file without a format compares unequal and takes the path of the
    // blocks.
    if (GetPanasonicRawFormat(exif) == kFlexDiff)
        return DecodeFlexDiffRawData(image, stream, exif, cancel) ||
               Vyk::FailFmt("{}: Failed to decode FlexDiff raw data.", kFunction);
    const auto offset = exif.GetTagValueIfPresent<unsigned int>(Tags::kRw2DataOffset);
    // An offset of 0 is treated like a missing tag.
    if (!offset || *offset == 0) return Vyk::FailFmt("{}: failed to get the raw data offset.", kFunction);
    return Vyk::LoadPanasonicSamples(stream, *offset, FindForm(exif, bits), image, cancel) ||
           Vyk::FailFmt("{}: Failed to decode raw data.", kFunction);
}

}  // namespace

bool VYKImageLoader_RW2::LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream)
{
    // The list is built on the first call and never destroyed, so it stays valid even while the
    // program shuts down.
    static const auto& kTags =
        *new std::vector<VYKPropertyID>{Tags::kMake, Tags::kModel, Tags::kRw2Width, Tags::kRw2Height};
    VYKExifLocal exif;
    BodyType body = UnknownOrUndefined;
    bool hasMakerNote = false;
    if (!exifLoader.LoadBasicExif(exif, stream, LoadMakernote::No, body, &kTags, nullptr, hasMakerNote))
        return Vyk::FailFmt("{}: failed to parse Exif data.", VYK_FUNCTION);
    const auto width = exif.GetTagValueIfPresent<int>(Tags::kRw2Width);
    const auto height = exif.GetTagValueIfPresent<int>(Tags::kRw2Height);
    if (!height)
        return Vyk::FailFmt("{}: failed to find sensor height tag for the camera body.", VYK_FUNCTION);
    if (!width) return Vyk::FailFmt("{}: failed to find sensor width tag for the camera body.", VYK_FUNCTION);
    // Negative values become 0, so -5 x 3000 is reported as 0 x 3000.
    info = VYKImageInfo(Vyk::Size(std::max(*width, 0), std::max(*height, 0)), Vyk::kSampleType16s,
                        Vyk::kSampleLayoutY);
    return true;
}

bool VYKImageLoader_RW2::OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                                              ConvertTo16s convertTo16s, const Testable* cancel)
{
    if (!Vyk::HasMosaicDescription(exif, Vyk::kMainDirectory)) return false;
    const auto bits = exif.GetTagValueIfPresent<int>(Tags::kVykPrecision);
    if (!bits) return Vyk::FailFmt("{}: failed to obtain the image bit depth.", VYK_FUNCTION);
    // The conversion runs only on samples that were loaded, and it uses the precision of the tag,
    // also where FindForm settled on another one for packed samples.
    return LoadSamples(image, stream, exif, *bits, cancel) &&
           (convertTo16s == ConvertTo16s::No || ConvertBufferFromAnyTo16s(image, *bits) ||
            Vyk::FailFmt("{}: Failed to convert image to 16s.", VYK_FUNCTION));
}

bool VYKImageLoader_RW2::LoadScreennail(VYKExifLoader&, VYKImage& image, VYKStream& stream,
                                        const Testable* cancel)
{
    static const auto& kTags = *new std::vector<VYKPropertyID>{Tags::kMake, Tags::kModel, Tags::kRw2Jpeg};
    // This has to stand before the parser, which moves the stream, so that the position to come
    // back to is the caller's.
    const StreamOffsetAutoPopper returnHere(stream);
    if (!returnHere) return Vyk::FailFmt("{}: failed to save current offset.", VYK_FUNCTION);
    VYKExifLocal exif;
    BodyType body = UnknownOrUndefined;
    if (!VYKExifLoader::ParseTiffAndDeduceBody(stream, VYKExifLoader::AcceptUnknownBody::No, &kTags, exif,
                                               body))
        return false;
    const std::vector<signed char> jpeg = exif.GetRawTagValue(Tags::kRw2Jpeg);
    if (jpeg.empty())
        return Vyk::MissFmt("VYKImageLoader_RW2::{}: no tag to read the screennail from.", __func__);
    // The bytes are declared before the stream over them and therefore outlive it.
    VYKStreamBuffer jpegStream(jpeg.data(), jpeg.size());
    return VYKImageLoader_LibJpeg::LoadNailImage(image, jpegStream, cancel);
}

// The stream of the file is not touched, as the JPEG bytes come from the Exif data. They are
// opened as a file of their own, with their own Exif loader, and the thumbnail is that of the
// embedded JPEG.
bool VYKImageLoader_RW2::OnLoadThumbnail(VYKExifLoader&, VYKImage& image, VYKStream&, const VYKExif& exif,
                                         const Testable* cancel, AdditionalImages* additionalImages)
{
    const std::vector<signed char> jpeg = exif.GetRawTagValue(Tags::kRw2Jpeg);
    if (jpeg.empty())
        return Vyk::MissFmt("VYKImageLoader_RW2::{}: no tag to read the thumbnail from.", __func__);
    VYKStreamBuffer jpegStream(jpeg.data(), jpeg.size());
    VYKExifLoader_LibJpeg exifLoader;
    return VYKImageLoader_LibJpeg().LoadThumbnail(exifLoader, image, jpegStream, cancel, additionalImages);
}

// The order of the tests decides between the cases. Without a loaded maker note a GH5S gets 1, but
// a loaded note that lacks the precision gives 2. With the tag present, 12 gives 0 and 14 gives 1.
int GetGH5SOffsetCase(const VYKExif& exif)
{
    constexpr int kUnknown = 2;
    if (GetBodyType(&exif) != PanasonicGH5S) return kUnknown;
    if (!exif.HasTag(Tags::kParsedIsMakerNoteLoaded)) return 1;
    const auto bits = exif.GetTagValueIfPresent<std::uint16_t>(Tags::Panasonic::kPrecisionOfGH5S);
    if (!bits) return kUnknown;
    return *bits == 12 ? 0 : 1;
}
