/*
 * Unpacks the samples of compact Nikon cameras. FindPacking derives their layout, first from the
 * size of the data and then from the tags, and OnLoadNativeChannels makes sure that the data holds
 * all samples in this layout before it unpacks them and converts them on request.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/PixelProcessing/Conversion/DepthConversion.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "ImageIO/RawLoaders/PackedSamples.h"
#include "ImageIO/RawLoaders/RawData.h"
#include "ImageIO/RawLoaders/RawLoaders.h"
#include "Metadata/Exif/TagPaths.h"

namespace
{

using Order = Vyk::SamplePacking::Order;

/// Empty, with a logged error, for a form that no camera writes.
std::optional<Vyk::SamplePacking> FindPacking(const VYKExif& exif, const VYKPropertyID& mosaic,
                                              const VYKImage& image, std::uint64_t byteCount)
{
    constexpr unsigned int kMostBits = 16;
    // Some cameras store a sample of 12 bits in the upper part of 16.
    if (byteCount / sizeof(std::uint16_t) >= std::uint64_t(image.GetWidth()) * image.GetHeight())
        return Vyk::SamplePacking{.bits = 12, .order = Order::HighestBitFirst, .unusedBits = 4};
    // Reached with less than two bytes for each pixel: 12,000,000 pixels in 18,000,000 bytes come
    // here, in 24,000,000 bytes they do not. A missing tag becomes 0, which the test below turns
    // down.
    const auto bits = exif.GetTagValueIfPresent<unsigned int>(mosaic + TagNumber::kBitsPerSample).value_or(0);
    const auto compression =
        exif.GetTagValueIfPresent<unsigned int>(mosaic + TagNumber::kCompression).value_or(0);
    if (bits >= 1 && bits <= kMostBits && (compression == 1 || compression == 34713))
        return Vyk::SamplePacking{
            .bits = static_cast<int>(bits),
            .order = compression == 1 ? Order::HighestBitFirstInWords : Order::HighestBitFirst};
    return Vyk::FailFmt<std::nullopt>("{}: Compression {} with {} bits is not supported.", VYK_FUNCTION,
                                      compression, bits);
}

}  // namespace

bool VYKImageLoader_NRW::OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                                              ConvertTo16s convertTo16s, const Testable* cancel)
{
    const auto mosaic = FindMosaic(exif);
    const auto data = mosaic ? Vyk::ReadPixelData(stream, exif, *mosaic, image, cancel) : std::nullopt;
    if (!data) return false;
    const auto bytes = data->GetBytes();
    const auto packing = FindPacking(exif, *mosaic, image, bytes.size());
    // The conversion takes the depth of the layout and not that of the tag, so samples kept in 16
    // bits are still converted as 12.
    return packing && Vyk::HoldsAllSamples(bytes, *packing, image) &&
           Vyk::UnpackSamples(bytes, *packing, image, cancel) &&
           (convertTo16s == ConvertTo16s::No || ConvertBufferFromAnyTo16s(image, packing->bits));
}
