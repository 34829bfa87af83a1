/*
 * Loads Olympus raw images, their screennails and their thumbnails. OnLoadNativeChannels reads the
 * pixel data and lets FindPacking judge by its size: a known size goes to UnpackSamples, any other
 * to the Olympus decoder. The screennail is a JPEG in the file, whose place GetScreennailOffset
 * works out, while the thumbnail is a JPEG held in a tag. Both depend on the maker note, so the
 * metadata must be loaded with it.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/ImageIO/RawLoaders/OrfLoader.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>
#include <Vyk/PixelProcessing/Conversion/DepthConversion.h>

#include "Foundation/Log/FileLog.h"
#include "Foundation/Log/FunctionName.h"
#include "ImageIO/Jpeg/JpegLoader.h"
#include "ImageIO/RawLoaders/OlympusDecoder.h"
#include "ImageIO/RawLoaders/PackedSamples.h"
#include "ImageIO/RawLoaders/RawData.h"
#include "ImageIO/RawLoaders/TiffRawLoader.h"
#include "Metadata/Exif/TagPaths.h"

namespace
{

/// Only the size of the data tells that the samples are not compressed.
std::optional<Vyk::SamplePacking> FindPacking(std::uint64_t byteCount, const VYKImage& image,
                                              unsigned int bits)
{
    using Order = Vyk::SamplePacking::Order;
    constexpr int kPackedBits = 12;
    const std::uint64_t pixels = std::uint64_t(image.GetWidth()) * image.GetHeight();
    // The sizes are compared exactly, in whole numbers. For 10,000 pixels, 15,000 bytes mean
    // samples packed without gaps, 16,000 bytes ten samples in each 16 bytes, and 20,000 bytes one
    // sample in each 16 bits.
    if (bits == kPackedBits && byteCount * 2 == pixels * 3)
        return Vyk::SamplePacking{.bits = kPackedBits, .order = Order::HighestBitFirstInWords};
    if (byteCount * 5 == pixels * 8)
        return Vyk::SamplePacking{.bits = kPackedBits, .order = Order::LowestBitFirst, .hasGaps = true};
    if (byteCount == pixels * 2)
        return Vyk::SamplePacking{.bits = kPackedBits, .order = Order::HighestBitFirst, .unusedBits = 4};
    // Not an error: the caller takes an empty result to mean compressed samples.
    return std::nullopt;
}

}  // namespace

bool VYKImageLoader_ORF::LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream)
{
    return Vyk::LoadTiffMosaicInfo(exifLoader, stream, Vyk::kMainDirectory, info);
}

bool VYKImageLoader_ORF::OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                                              ConvertTo16s convertTo16s, const Testable* cancel)
{
    constexpr unsigned int kOtherCompression = 65535;
    const auto compression = exif.GetTagValueIfPresent<unsigned int>(Tags::kCompression);
    // A missing tag is refused like the unsupported value, before any pixel data is read.
    if (!compression || *compression == kOtherCompression)
        return Vyk::FailFmt("{}: The compression is not supported.", VYK_FUNCTION);
    const auto bits = exif.GetTagValueIfPresent<unsigned int>(Tags::kBitsPerSample);
    if (!bits) return Vyk::FailFmt("{}: failed to read/convert tag 0:258.", VYK_FUNCTION);
    const auto data = Vyk::ReadPixelData(stream, exif, Vyk::kMainDirectory, image, cancel);
    if (!data) return false;
    const auto bytes = data->GetBytes();
    const auto packing = FindPacking(bytes.size(), image, *bits);
    // This layout was chosen for exactly two bytes per pixel, so the size is even and i + 1 stays
    // inside. The swap puts the high byte first, as the order HighestBitFirst expects.
    if (packing && packing->unusedBits > 0)  // in little-endian words
        for (std::size_t i = 0; i < bytes.size(); i += 2)
            std::swap(bytes[i], bytes[i + 1]);
    const bool isDecoded = packing ? Vyk::UnpackSamples(bytes, *packing, image, cancel)
                                   : Vyk::DecodeOlympusSamples(bytes, image, cancel);
    // The precision can differ from the bits of the tag, which serve only as a fallback.
    const unsigned int precision =
        exif.GetTagValueIfPresent<unsigned int>(Tags::kVykPrecision).value_or(*bits);
    return isDecoded && (convertTo16s == ConvertTo16s::No || ConvertBufferFromAnyTo16s(image, precision) ||
                         Vyk::FailFmt("{}: Failed to convert image to 16s.", VYK_FUNCTION));
}

std::optional<std::uint32_t> VYKImageLoader_ORF::GetScreennailOffset(const VYKExif& exif)
{
    const auto fail = [](const char* text) {
        Vyk::MissFmt("VYKImageLoader_ORF::GetScreennailOffset: {}", text);
        return std::nullopt;
    };
    // A missing flag counts as 0, so a file without it is treated as one without a preview.
    if (!exif.GetTagValueIfPresent<unsigned int>(Tags::Olympus::kCameraSettings + 256).value_or(0))
        return fail("Preview image is not valid.");
    const auto start = exif.GetTagValueIfPresent<unsigned int>(Tags::Olympus::kCameraSettings + 257);
    if (!start) return fail("failed to get screennail data.");
    const auto makerNote = exif.GetTagValueIfPresent<unsigned int>(Tags::kParsedMakerNoteOffset);
    if (!makerNote) return fail("can't calculate the offset for the screennail.");
    // The stored start counts from the maker note, so a start of 1,000 in a maker note at 3,000
    // means 4,000 in the stream.
    return *start + *makerNote;
}

bool VYKImageLoader_ORF::LoadScreennail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream,
                                        const Testable* cancel)
{
    // Has to be created before LoadExif and Seek move the stream, so that it keeps the offset at
    // which the caller left it.
    const StreamOffsetAutoPopper returnHere(stream);
    if (!returnHere) return Vyk::FailFmt("{}: failed to save current offset.", VYK_FUNCTION);
    VYKExifLocal exif;
    // GetScreennailOffset reads tags of the maker note, so these have to be loaded too.
    if (!exifLoader.LoadExif(exif, stream, LoadMakernote::Yes, nullptr, nullptr))
        return Vyk::FailFmt("{}: Failed to load exif.", VYK_FUNCTION);
    const auto offset = GetScreennailOffset(exif);
    if (!offset) return Vyk::MissFmt("VYKImageLoader_ORF::{}: Failed to get screennail offset.", __func__);
    if (!stream.Seek(*offset, VYKStream::kFromStart))
        return Vyk::FailFmt("{}: failed to seek to the screennail data.", VYK_FUNCTION);
    return VYKImageLoader_LibJpeg::LoadNailImage(image, stream, cancel);
}

// OnLoadThumbnail takes the picture from an Olympus tag, which would be absent without the maker
// note.
LoadMakernote VYKImageLoader_ORF::LoadMakernoteForThumbnail() const { return LoadMakernote::Yes; }

bool VYKImageLoader_ORF::OnLoadThumbnail(VYKExifLoader&, VYKImage& image, VYKStream&, const VYKExif& exif,
                                         const Testable* cancel, AdditionalImages*)
{
    // The bytes come from the metadata, so the file's stream is not needed. The vector has to
    // outlive the stream built on it, which gets only a pointer and a size.
    const std::vector<signed char> jpeg = exif.GetRawTagValue(Tags::Olympus::kThumbnail);
    if (jpeg.empty()) return Vyk::MissFmt("VYKImageLoader_ORF::{}: failed to get thumbnail data.", __func__);
    VYKStreamBuffer stream(jpeg.data(), jpeg.size());
    return VYKImageLoader_LibJpeg::LoadNailImage(image, stream, cancel);
}
