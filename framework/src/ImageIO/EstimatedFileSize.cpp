/*
 * Estimates how large an image will be as a DNG, JPEG or TIFF file. Each public function
 * multiplies the pixel count by measured bytes per pixel, mostly chosen by the noise removal
 * method, and MakeRange widens the estimate to a lower and an upper bound. An empty image, an
 * unknown method or a JPEG quality out of range gives no value and a logged error.
 */
#include <Vyk/Foundation/Geometry/Size.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/ImageIO/EstimatedFileSize.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>

#include "Foundation/Log/FrameworkLog.h"

#include <algorithm>
#include <cmath>

namespace Vyk
{

namespace
{

/// Measured bytes for each pixel.
struct Method
{
    const char* name;
    double dng;
    // Not the final figure, as it is still divided by a term that depends on the quality.
    double jpeg;
    // For compressed files only. Without compression the bit depth decides.
    double tiff;
};

constexpr Method kMethods[] = {
    {"standard", 4.14314281, 1.83838166, 1.70899107},
    {"ultra", 3.75875594, 1.32497993, 1.42505777},
    {"DeepRaw2RGB", 3.70685027, 1.19974982, 1.32753179},
    {"DeepRaw2RGBv2", 3.7, 0.6, 1.19589},
};

/// Null, with a logged error, without pixels or without a known method.
const Method* FindMethod(double pixelCount, const Dictionary& processingOptions, const char* caller)
{
    if (pixelCount == 0) return FailFmt<nullptr>("{}:: Image can't be empty ", caller);
    const Value& name = processingOptions["NoiseRemovalMethod"];
    const auto isNamed = [&](const Method& method) {
        // The type is tested first, so only strings are read as such. The name must match exactly,
        // including its case.
        return name.Type() == ValueType::String && name.AsString() == method.name;
    };
    const auto* found = std::ranges::find_if(kMethods, isNamed);
    if (found != std::end(kMethods)) return found;
    return FailFmt<nullptr>("{}:: NoiseRemovalMethod incorrect or not present", caller);
}

// The cast makes this a product of doubles, which large sizes cannot overflow as they could an
// int.
double CountPixels(const Size& size) { return static_cast<double>(size.GetWidth()) * size.GetHeight(); }

FileSizeRange MakeRange(double estimate, double lowerFactor, double upperFactor)
{
    return {static_cast<std::uint64_t>(lowerFactor * estimate),
            static_cast<std::uint64_t>(upperFactor * estimate)};
}

}  // namespace

std::optional<FileSizeRange> GetEstimatedFileSizeDNG(Size size, const Dictionary& processingOptions)
{
    const double pixelCount = CountPixels(size);
    const Method* method = FindMethod(pixelCount, processingOptions, "Vyk::GetEstimatedFileSizeDNG");
    if (!method) return std::nullopt;
    // For 1000 by 1000 pixels and "standard" the estimate is 4,143,142.81 bytes, which gives a
    // range from 3,314,514 to 5,386,085.
    return MakeRange(pixelCount * method->dng, 0.8, 1.3);
}

std::optional<FileSizeRange> GetEstimatedFileSizeJpeg(Size size, const Dictionary& processingOptions,
                                                      const Dictionary& saveOptions)
{
    constexpr const char* kName = "Vyk::GetEstimatedFileSizeJpeg";
    const int quality = saveOptions[kImageSaveOptionJPEGQuality].AsInt();
    // The upper limit also keeps the base of the power below positive.
    if (quality < 1 || quality > 100) return FailFmt<std::nullopt>("{}:: Incorrect jpeg save quality", kName);
    const double pixelCount = CountPixels(size);
    const Method* method = FindMethod(pixelCount, processingOptions, kName);
    if (!method) return std::nullopt;
    // The divisor shrinks as the quality rises, from about 34.6 at 1 to about 1.49 at 100, so
    // better quality gives larger files.
    return MakeRange(pixelCount * method->jpeg / std::pow(101.67961893 - quality, 0.76831846), 0.4, 2.0);
}

std::optional<FileSizeRange> GetEstimatedFileSizeTiff(Size size, const Dictionary& processingOptions,
                                                      const Dictionary& saveOptions)
{
    constexpr double kBytesOf8Bits = 3.00731042;
    constexpr double kBytesOf16Bits = 6.00759855;
    const double pixelCount = CountPixels(size);
    const Method* method = FindMethod(pixelCount, processingOptions, "Vyk::GetEstimatedFileSizeTiff");
    // An unknown method fails even for uncompressed files, whose estimate does not use it.
    if (!method) return std::nullopt;
    if (saveOptions[kImageSaveOptionTIFFCompression].AsBool())
        return MakeRange(pixelCount * method->tiff, 0.6, 1.4);
    const bool has8Bits = saveOptions[kImageSaveOptionTIFFForce8bits].AsBool();
    return MakeRange(pixelCount * (has8Bits ? kBytesOf8Bits : kBytesOf16Bits), 0.95, 1.05);
}

}  // namespace Vyk
