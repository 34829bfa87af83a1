/*
 * Tells which of a drone's cameras took an image. GetDjiLensType goes by make and model first and
 * by the XMP source name after that, while IsDjiWideLens looks only at the pixel count. The two do
 * not depend on each other and change nothing.
 */
#include "Metadata/MakerNotes/DjiCameras.h"

#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Query/ImageIfd.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"

#include <string>

std::optional<DJILensType> GetDjiLensType(const VYKExif& exif, const Vyk::XmpMeta& xmp)
{
    constexpr Vyk::URI kDrone = "http://www.dji.com/drone-dji/1.0/";
    std::string make;
    std::string model;
    // Both tags are needed, even for an answer that would come from XMP.
    if (!exif.GetTagValueAs(Tags::kMake, &make) || !exif.GetTagValueAs(Tags::kModel, &model))
        return std::nullopt;
    if (make == "Hasselblad" && model == "L2D-20c") return DJILensType::Wide;
    if (make == "DJI" && model == "FC4170") return DJILensType::Zoom;

    Vyk::Value source;
    if (!xmp.GetProperty(kDrone, "ImageSource", Vyk::ValueType::String, source)) return std::nullopt;
    const std::string name = source.AsCStr();
    if (name == "WideCamera") return DJILensType::Wide;
    if (name == "ZoomCamera") return DJILensType::Zoom;
    Vyk::LogInfoFmt("{}: Unexpected ImageSource value {}.", __func__, name);
    return std::nullopt;
}

bool IsDjiWideLens(const VYKExif& exif)
{
    constexpr std::uint64_t kWidePixels = 48'000'000;
    const auto isWide = [&](const VYKPropertyID& width, const VYKPropertyID& height) -> std::optional<bool> {
        const auto columns = exif.GetTagValueIfPresent<unsigned int>(width);
        const auto rows = exif.GetTagValueIfPresent<unsigned int>(height);
        // Multiplied in 64 bits, as 65536 by 65536 would wrap to 0 in 32. An image of 8064 by 6048
        // passes with 48,771,072 pixels, one of 4000 by 3000 does not.
        return columns && rows ? std::optional(std::uint64_t{*columns} * *rows >= kWidePixels) : std::nullopt;
    };
    // The main image's directory is asked only when a size is missing here; with no size there
    // either, the answer is false.
    if (const auto answer = isWide(Tags::kPixelWidth, Tags::kPixelHeight)) return *answer;
    VYKPropertyID directory;
    return GetMainImageIFD(exif, directory) &&
           isWide(directory + TagNumber::kImageWidth, directory + TagNumber::kImageLength).value_or(false);
}
