/*
 * Loads the mosaic and the thumbnail of TIFF-structured Hasselblad files. The pixel path checks
 * the body, finds the directory of the mosaic through the base class, accepts only uncompressed
 * data, and reads 16-bit rows straight into the image. For one body the rows are then linearized
 * in place, which has to happen before the optional conversion to 16s because the coefficients
 * apply to the stored unsigned samples.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/ImageIfd.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/PixelProcessing/Conversion/DepthConversion.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/System/Vectorized.h"
#include "ImageIO/RawLoaders/RawData.h"
#include "ImageIO/RawLoaders/RawLoaders.h"
#include "ImageIO/RawLoaders/RawRows.h"
#include "ImageIO/Tiff/TiffLoader.h"
#include "Metadata/Exif/TagPaths.h"

#include <algorithm>
#include <array>

namespace
{

/// A stored sample becomes sample * gain + offset.
struct Line
{
    float gain;
    float offset;
};

/// For red, green and blue.
using Linearization = std::array<Line, 3>;

// The tables are static, so the returned reference stays valid after the call. The limit itself
// belongs to the upper table: ISO 6399 gets kLow, ISO 6400 gets kHigh.
const Linearization& FindLinearization(unsigned int iso)
{
    constexpr unsigned int kHighIso = 6400;
    static constexpr Linearization kLow{{{1.0295F, 764.3897F}, {1.0645F, 755.5332F}, {1.1052F, 745.0229F}}};
    static constexpr Linearization kHigh{{{0.9882F, 775.1242F}, {1.0218F, 766.5174F}, {1.0608F, 756.5594F}}};
    return iso < kHighIso ? kLow : kHigh;
}

// Even and odd columns take separate lines because two colors alternate within a row of the
// mosaic.
VYK_VECTORIZED void LinearizeRow(std::uint16_t* samples, std::size_t count, Line even, Line odd)
{
    constexpr float kHighest = 65535.0F;
    for (std::size_t x = 0; x < count; ++x)
    {
        const Line& line = x % 2 == 0 ? even : odd;
        const float value = static_cast<float>(samples[x]) * line.gain + line.offset;
        // Clamping comes before the cast, since a larger value would wrap in 16 bits; adding 0.5
        // makes the truncation round to nearest. With the low red line, 1000 becomes 1793.89 and
        // is stored as 1794, while samples from 62915 upwards end at 65535.
        samples[x] = static_cast<std::uint16_t>(static_cast<int>(std::min(value, kHighest) + 0.5F));
    }
}

bool DoCustomLinearization(const VYKExif& exif, VYKImage& image)
{
    const auto iso = exif.GetTagValueIfPresent<unsigned int>(Tags::kVykIso).value_or(0);
    // A missing ISO tag was turned into 0 above, so it fails here as well instead of silently
    // picking the low table.
    if (iso == 0) return Vyk::FailFmt("{}: the ISO value is invalid.", __func__);
    const auto& [red, green, blue] = FindLinearization(iso);
    for (int y = 0; y < image.GetHeight(); ++y)
    {
        const auto row = Vyk::GetRawRow(image, y);
        // Even rows hold red and green, odd rows green and blue. The sample at x = 3, y = 2 is
        // therefore green, and the one at x = 3, y = 3 is blue.
        LinearizeRow(row.data(), row.size(), y % 2 == 0 ? red : green, y % 2 == 0 ? green : blue);
    }
    return true;
}

}  // namespace

bool VYKImageLoader_3FR::OnLoadThumbnail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream,
                                         const VYKExif& exif, const Testable* cancel, AdditionalImages*)
{
    // Only a missing directory leads to the screennail; if the directory exists but its image
    // fails to load, that failure is returned.
    if (const auto directory = FindImageIFD(exif, IFDImageType::Thumbnail))
        return VYKImageLoader_LibTiff::LoadNailImage(image, stream, *directory, cancel);
    Vyk::LogDebugFmt("VYKImageLoader_3FR::{}: failed to load the thumbnail. Trying to do the screennail.",
                     __func__);
    return LoadScreennail(exifLoader, image, stream, cancel);
}

bool VYKImageLoader_3FR::OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                                              ConvertTo16s convertTo16s, const Testable* cancel)
{
    constexpr const char* kName = "VYKImageLoader_3FR::OnLoadNativeChannels";
    constexpr unsigned int kUncompressed = 1;
    constexpr unsigned int kBits = 16;
    const BodyType body = GetBodyType(&exif);
    if (body != HasselbladX1D && body != HasselbladX1DMk2 && body != HasselbladX2D100c)
        return Vyk::FailFmt("{}: body not handled {}.", kName, int{body});
    const auto mosaic = FindMosaic(exif);
    if (!mosaic) return false;
    const auto compression = exif.GetTagValueIfPresent<unsigned int>(*mosaic + TagNumber::kCompression);
    // An absent tag compares unequal to 1 too, so it is rejected and reported as compression 0.
    if (compression != kUncompressed)
        return Vyk::FailFmt("{}: unsupported type of compression: {}.", kName, compression.value_or(0));
    const auto strip = Vyk::ReadJoinedStrips(exif, *mosaic);
    if (!strip) return Vyk::FailFmt("{}: failed to find a tag pointing out to the raw data start.", kName);
    if (!Vyk::ReadRawRows(stream, strip->offset, image, cancel))
        return Vyk::FailFmt("{}: failed to read the raw data.", kName);
    if (body == HasselbladX1DMk2 && !DoCustomLinearization(exif, image))
        return Vyk::FailFmt("{}: failed to convert the pixel values.", kName);
    return convertTo16s == ConvertTo16s::No || ConvertBufferFromAnyTo16s(image, kBits);
}
