/*
 * Measures average colour, hue and gray level in a rectangle and searches for the position of a
 * given value. Ordinary images are measured by the tile image itself, on the first valid rectangle
 * within the requested one. Raw images take a separate path: the rectangle is moved from JPEG to
 * sensor coordinates, the sites are copied out and averaged by colour with the help of the EXIF
 * data and camera facts. The colour methods return a count, where 0 means that nothing was
 * measured; the others use false or an empty optional.
 */
#include <Vyk/Color/Profiles/ColorSpace.h>
#include <Vyk/Core/CStyle/VYKTileImage.h>
#include <Vyk/Core/Color.h>
#include <Vyk/Core/Regions/Region.h>
#include <Vyk/Core/TileImage.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Query/CfaLayouts.h>
#include <Vyk/Metadata/Query/ExifQueries.h>
#include <Vyk/PixelProcessing/Operations/PixelSearch.h>

#include "Core/CameraFactsHook.h"
#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <algorithm>

namespace Vyk
{

namespace
{

constexpr const char* kGetAverageColor = "Vyk::TileImage::GetAverageColorInRect";

bool HasProfileType(const ColorSpace& colorSpace, ColorSpace::ProfileType type)
{
    // A mismatch is logged at debug level only, and the caller then returns 0.
    if (colorSpace.GetProfileType() == type) return true;
    LogDebugFmt("{}::{} : called on image with color space {}.", kGetAverageColor, __LINE__,
                colorSpace.GetDescription());
    return false;
}

// Hue and gray level are read from images with 8-bit samples in the single-channel Y layout. The
// caller's name goes into the message.
bool IsGray8u(const VYKTileImage& image, const char* caller)
{
    if (image.GetSampleType() != kSampleType8u)
        return FailFmt("{} - expected {}, but got {}", caller, kSampleType8u, image.GetSampleType());
    if (image.GetSampleLayout() != kSampleLayoutY)
        return FailFmt("{} - expected {}, but got {}", caller, kSampleLayoutY, image.GetSampleLayout());
    return true;
}

/// The first rectangle of what is valid inside the given one; empty when nothing is.
std::optional<Rect> GetValidRect(const VYKTileImage& image, const Rect& rect)
{
    Region valid;
    // An area may be valid in several separate pieces. Measurements then cover the first piece
    // alone, and their count refers to it.
    image.GetValidPatch(valid, Region(rect));
    return valid.IsEmpty() ? std::nullopt : std::optional(valid.GetRect(0));
}

/// The colours of the sensor's cell, row by row; empty when the EXIF doesn't tell them.
std::vector<unsigned char> GetCfaPattern(const VYKExif& exif)
{
    if (VYKExif_IsRawXtrans(exif))
    {
        std::array<std::uint8_t, 36> pattern;
        // The tag begins with the last site.
        if (GetXtransPattern(exif, {9, 30}, pattern)) return {pattern.rbegin(), pattern.rend()};
        LogErrorFmt("{}::{} : cannot recover Xtrans pattern from the Exif data", kGetAverageColor, __LINE__);
        return {};
    }
    BayerLayout layout;
    if (!GetBayerLayout(exif, layout))
    {
        LogErrorFmt("{}::{} : cannot recover Bayer layout from Exif data", kGetAverageColor, __LINE__);
        return {};
    }
    std::vector<int> channels;
    std::array<std::vector<int>, 3> positions;
    BayerHelper::GetBayerRGBIndexes(layout, channels, positions);
    return {channels.begin(), channels.end()};
}

/// Averages the colours of a mosaic. The rectangle lies in the JPEG image that the camera would have made.
unsigned int AverageMosaic(const VYKTileImage& image, const std::shared_ptr<const Exif>& exif, Rect rect,
                           std::array<float, 3>& average)
{
    // The line is an argument, because __LINE__ inside the lambda would name the lambda for every
    // failure. The result is 0, which callers read as nothing measured.
    const auto fail = [](const char* format, int line) {
        return FailFmt<0u>(format, kGetAverageColor, line);
    };
    // A mosaic has one sample per site, hence a single-channel layout is required.
    if (image.GetSampleLayout() != kSampleLayoutY)
        return FailFmt<0>("{}::{} : PixelFormat not supported. Received: {}", kGetAverageColor, __LINE__,
                          static_cast<int>(image.GetSampleLayout()));
    const auto getFacts = [&] { return cameraFactsHook ? cameraFactsHook(exif) : std::nullopt; };
    // The outer optional is empty when the hook threw, the inner one when there is no hook or it
    // knows nothing. value_or folds both cases into one.
    const auto facts = CallAndLogExceptions("CameraBodyInfo::Create", getFacts).value_or(std::nullopt);
    if (!facts) return fail("{}::{} : cannot retrieve camera body info.", __LINE__);

    const std::vector<unsigned char> pattern = GetCfaPattern(*exif->GetInternalExif());
    if (pattern.empty()) return 0;
    // The channels 0 to 2 match the three entries of average; a higher one would have no place
    // there.
    if (std::ranges::any_of(pattern, [](unsigned char channel) { return channel > 2; }))
        return fail("{}::{} : CFA Pattern contains unexpected values", __LINE__);

    // With a crop that starts at (12, 8), the point (100, 50) of the JPEG becomes (112, 58) on the
    // sensor. This has to come before the clipping, which works in sensor coordinates.
    rect.Translate(facts->jpegCrop.GetTopLeftPoint());
    if (!rect.Clip(facts->jpegCrop) || !rect.Clip(image.Bounds()))
        return fail("{}::{} : surface is outside jpg-crop valid region, failed to compute color.", __LINE__);
    // GetCfaPattern returns 36 entries for X-Trans, so the size tells the two kinds of sensor
    // apart.
    const bool isXtrans = pattern.size() == 36;
    if (rect.GetSurface() < (isXtrans ? 6 : 4)) return fail("{}::{} : input surface is too small", __LINE__);

    // Declared with the size of the whole image although only rect is created and filled. The
    // rectangle therefore keeps its sensor coordinates, and the same one serves for creating,
    // copying and averaging.
    VYKImageLocal mosaic(image.Size(), image.GetSampleType(), kSampleLayoutY);
    if (!mosaic.Create(&rect, "")) return fail("{}::{} : cannot create subimage.", __LINE__);
    if (!image.CopySubImageSync(nullptr, rect, mosaic))
        return fail("{}::{} : cannot copy subimage.", __LINE__);
    const auto measure = [&] {
        return RGBAverageFromCFAImage_throws(mosaic, rect, pattern, facts->linearizationOffsets, average);
    };
    // An exception from the averaging is logged and leaves count empty, which becomes 0 below.
    const auto count = CallAndLogExceptions("RGBAverageFromCFAImage_throws", measure);
    return count ? *count : fail("{}::{} : error computing the average values.", __LINE__);
}

}  // namespace

std::uint32_t TileImage::GetAverageColorInRect(const Rect& rect, Color& color) const
{
    const ColorSpace& colorSpace = GetColorSpace();
    // Set before the first return, so that every failure leaves black in the image's colour space
    // and not the caller's old value.
    color = Color(colorSpace, 0, 0, 0);
    if (!HasProfileType(colorSpace, ColorSpace::kProfileTypeRGB)) return 0;

    std::array<float, 3> average{};
    std::uint32_t count = 0;
    const std::shared_ptr<const Exif> exif = GetExif();
    // Raw images skip GetValidRect; AverageMosaic does its own clipping after moving the rectangle
    // to the sensor.
    if (exif && exif->GetInternalExif()->IsValid() && VYKExif_IsRaw(exif->GetInternalExif()))
        count = AverageMosaic(*image_, exif, rect, average);
    else if (const std::optional<Rect> valid = GetValidRect(*image_, rect))
        count = image_->GetAverageRGB(*valid, average);
    else
        LogDebugFmt("{}::{} : requested area is outside of the image.", VYK_FUNCTION, __LINE__);
    // With a count of 0 the averages mean nothing, so the black from above stays.
    if (count > 0) color = Color(colorSpace, average[0], average[1], average[2]);
    return count;
}

// Works like the RGB version but has no branch for raw images, as it goes on only when the profile
// is CMYK.
std::uint32_t TileImage::GetAverageColorInRect(const Rect& rect, ColorCMYK& color) const
{
    const ColorSpace& colorSpace = GetColorSpace();
    color = ColorCMYK(colorSpace, 0, 0, 0, 0);
    if (!HasProfileType(colorSpace, ColorSpace::kProfileTypeCMYK)) return 0;

    const std::optional<Rect> valid = GetValidRect(*image_, rect);
    if (!valid)
    {
        LogDebugFmt("{}::{} : requested area is outside of the image.", VYK_FUNCTION, __LINE__);
        return 0;
    }
    std::array<float, 4> average;
    const std::uint32_t count = image_->GetAverageCMYK(*valid, average);
    color = ColorCMYK(colorSpace, average[0], average[1], average[2], average[3]);
    return count;
}

// On a wrong pixel type or an area without valid pixels, the result is false and hue isn't
// touched.
bool TileImage::GetAverageHueInRect(const Rect& rect, float& hue) const
{
    if (!IsGray8u(*image_, "Vyk::TileImage::GetAverageHueInRect")) return false;
    if (const std::optional<Rect> valid = GetValidRect(*image_, rect))
        return image_->GetAverageHue(*valid, hue);
    return FailFmt("{}::{} : requested area is outside of the image.", VYK_FUNCTION, __LINE__);
}

// An empty optional means that there was nothing to measure, which keeps it distinct from a true
// gray level of 0.
std::optional<float> TileImage::GetAverageGrayLevelInRect(const Rect& rect) const
{
    if (!IsGray8u(*image_, "Vyk::TileImage::GetAverageGrayLevelInRect")) return std::nullopt;
    if (const std::optional<Rect> valid = GetValidRect(*image_, rect))
        return image_->GetAverageGrayLevel(*valid);
    return FailFmt<std::nullopt>("{}::{} : requested area is outside of the image.", VYK_FUNCTION, __LINE__);
}

std::optional<Point2D_T<float>> TileImage::GetPositionFromGrayLevel(float grayLevel, Point2D_T<float> point,
                                                                    float tolerance) const
{
    if (!IsGray8u(*image_, "Vyk::TileImage::GetPositionFromGrayLevel")) return std::nullopt;
    // The search runs over the first valid rectangle of the whole image. When nothing is valid the
    // result is empty, without a log entry.
    const std::optional<Rect> valid = GetValidRect(*image_, image_->Bounds());
    return valid ? image_->GetPositionFromGrayLevel(*valid, grayLevel, point, tolerance) : std::nullopt;
}

std::optional<Point2D_T<float>> TileImage::GetPositionFromHueValue(float hue, Point2D_T<float> point,
                                                                   float tolerance) const
{
    if (!IsGray8u(*image_, "Vyk::TileImage::GetPositionFromHueValue")) return std::nullopt;
    const std::optional<Rect> valid = GetValidRect(*image_, image_->Bounds());
    return valid ? image_->GetPositionFromHueValue(*valid, hue, point, tolerance) : std::nullopt;
}

}  // namespace Vyk
