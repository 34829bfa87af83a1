#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/CStyle/VYKTileImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Operations/PixelSearch.h>

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "PixelProcessing/OpenCVHelpers.h"

namespace
{

/// The pixels of a rectangle in the format that the measurement works on.
struct Measured
{
    explicit operator bool() const { return pixels != nullptr; }

    Vyk::Rect rect;  ///< the part inside the image
    VYKImageLocal copy;
    std::unique_ptr<const Vyk::PixelData> pixels;
};

Measured CopyPixels(const VYKTileImage& image, const Vyk::Rect& rect, Vyk::SampleType type,
                    Vyk::SampleLayout layout, const std::string& caller)
{
    Measured measured{rect, VYKImageLocal(image.Size(), type, layout), nullptr};
    if (!measured.rect.Clip(image.Bounds()))
        Vyk::LogErrorFmt("{}:{} invalid rect", caller, __LINE__);
    else if (!measured.copy.Create(&measured.rect, ""))
        Vyk::LogErrorFmt("{}:{} can't create subimage", caller, __LINE__);
    else if (!image.CopySubImageSync(nullptr, measured.rect, measured.copy))
        Vyk::LogErrorFmt("{}:{} can't copy subimage", caller, __LINE__);
    else if (!(measured.pixels = std::as_const(measured.copy).GetPixelData()))
        Vyk::LogErrorFmt("{}:{} can't get subimage buffer", caller, __LINE__);
    return measured;
}

template <std::size_t N>
std::uint32_t AverageChannels(const Measured& measured, std::array<float, N>& average)
{
    average = {};
    if (!measured) return 0;
    for (int channel = 0; channel < int{N}; ++channel)
    {
        const cv::Mat plane = Vyk::OpenCVHelpers::WrapPlane(*measured.pixels, channel);
        average[channel] = static_cast<float>(cv::mean(plane)[0]);
    }
    return measured.rect.GetSurface();
}

/// Searches positions are relative to the rectangle, ours to the image.
template <class Search>
std::optional<Vyk::Point2D_T<float>> FindPosition(const Measured& measured, Search&& search, float value,
                                                  const Vyk::Point2D_T<float>& point, float tolerance)
{
    if (!measured) return std::nullopt;
    const auto x = static_cast<float>(measured.rect.GetX());
    const auto y = static_cast<float>(measured.rect.GetY());
    auto found = search(*measured.pixels, value, {point.x - x, point.y - y}, tolerance);
    if (found) found = {found->x + x, found->y + y};
    return found;
}

}  // namespace

std::uint32_t VYKTileImage::GetAverageRGB(const Vyk::Rect& rect, std::array<float, 3>& average) const
{
    return AverageChannels(
        CopyPixels(*this, rect, Vyk::kSampleType32f, Vyk::kSampleLayoutRGB_Planar, VYK_FUNCTION), average);
}

std::uint32_t VYKTileImage::GetAverageCMYK(const Vyk::Rect& rect, std::array<float, 4>& average) const
{
    return AverageChannels(
        CopyPixels(*this, rect, Vyk::kSampleType32f, Vyk::kSampleLayoutCMYK_Planar, VYK_FUNCTION), average);
}

std::optional<float> VYKTileImage::GetAverageGrayLevel(const Vyk::Rect& rect) const
{
    const Measured measured = CopyPixels(*this, rect, Vyk::kSampleType8u, Vyk::kSampleLayoutY, VYK_FUNCTION);
    return measured ? Vyk::AverageGrayLevel(*measured.pixels) : std::nullopt;
}

bool VYKTileImage::GetAverageHue(const Vyk::Rect& rect, float& hue) const
{
    const Measured measured = CopyPixels(*this, rect, Vyk::kSampleType8u, Vyk::kSampleLayoutY, VYK_FUNCTION);
    if (!measured) return false;
    const auto average = [&] { return Vyk::AverageHueMap_throws(*measured.pixels); };
    const std::optional<float> result = Vyk::CallAndLogExceptions("AverageHueMap_throws", average);
    if (result) hue = *result;
    return result.has_value();
}

std::optional<Vyk::Point2D_T<float>> VYKTileImage::GetPositionFromGrayLevel(
    const Vyk::Rect& rect, float grayLevel, const Vyk::Point2D_T<float>& point, float tolerance) const
{
    return FindPosition(CopyPixels(*this, rect, Vyk::kSampleType8u, Vyk::kSampleLayoutY, VYK_FUNCTION),
                        Vyk::GetClosestGrayLevel, grayLevel, point, tolerance);
}

std::optional<Vyk::Point2D_T<float>> VYKTileImage::GetPositionFromHueValue(const Vyk::Rect& rect, float hue,
                                                                           const Vyk::Point2D_T<float>& point,
                                                                           float tolerance) const
{
    return FindPosition(CopyPixels(*this, rect, Vyk::kSampleType8u, Vyk::kSampleLayoutY, VYK_FUNCTION),
                        Vyk::GetClosestHueValue, hue, point, tolerance);
}
