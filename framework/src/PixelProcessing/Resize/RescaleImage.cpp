/*
 * Rescales an image, and can shrink it in two steps: means over blocks bring it to an intermediate
 * size, and an interpolating resize does the rest. PrepareRescaleImageROI settles the sizes once.
 * ComputeRescaleImageInputROI then walks from an output rectangle back to the input it needs, and
 * RescaleImageROI makes that rectangle, so one prepared object can serve many parts of the same
 * image. The images handed in later must have the formats that were prepared.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Core/Pixels/PixelDataWrapping.h>
#include <Vyk/PixelProcessing/Resize/ResizeImage.h>
#include <Vyk/PixelProcessing/Resize/SubSampling.h>

#include "Foundation/Log/FrameworkLog.h"
#include "PixelProcessing/Overlap.h"
#include "PixelProcessing/Resize/PreparedResize.h"

#include <algorithm>
#include <optional>

using namespace Vyk;

// The resize was prepared to start from averaged where that is set, so a caller that skips the
// averaging cannot use it on the input.
struct RescaleImagePreparedData
{
    VYKImageInfo input;
    VYKImageInfo output;
    std::optional<VYKImageInfo> averaged;  ///< what the resize starts from, if not the input
    std::shared_ptr<const ResizeImagePreparedData> resize;
};

namespace
{

/// The size after a reduction by a whole number of pixels, which leaves less than another halving to do.
Size GetAveragedSize(const Size& input, const Size& output)
{
    const auto divide = [](int a, int b) { return static_cast<float>(a) / static_cast<float>(b); };
    // The longer side of the input decides the ratio for both directions. The caller has to rule
    // out an output side of zero before this division.
    const float ratio = input.GetWidth() >= input.GetHeight() ? divide(input.GetWidth(), output.GetWidth())
                                                              : divide(input.GetHeight(), output.GetHeight());
    if (ratio < 2) return input;
    // The whole part of the ratio is left to the means, and a rest from 1 to below 1.5 to the
    // resize. From 1000 x 500 to 300 x 150 the ratio is 3.33 and the rest 1.11, which gives 333 x
    // 167.
    const float rest = ratio / static_cast<float>(static_cast<int>(ratio));
    const auto scale = [rest](int length, int longest) {
        // The limit matters where the sides shrink unequally: from 1000 x 100 to 400 x 100 the
        // rest is 1.25, and a height of 125 would ask the means to enlarge.
        return std::min(static_cast<int>(static_cast<float>(length) * rest + 0.5f), longest);
    };
    return {scale(output.GetWidth(), input.GetWidth()), scale(output.GetHeight(), input.GetHeight())};
}

// Valid rectangles are not compared, so an image that holds just a part of the prepared size still
// fits.
bool HasFormat(const VYKImageInfo& image, const VYKImageInfo& info)
{
    return image.GetSize() == info.GetSize() && image.GetSampleLayout() == info.GetSampleLayout() &&
           image.GetSampleType() == info.GetSampleType();
}

}  // namespace

bool PrepareRescaleImageROI(const ImageTools& tools, const VYKImageInfo& input, const VYKImageInfo& output,
                            ImageTools::InterpolationType interpolation,
                            std::shared_ptr<const RescaleImagePreparedData>& prepared)
{
    // The members without an argument start out empty: no averaged size and no resize.
    auto data = std::make_shared<RescaleImagePreparedData>(input, output);
    if (input.GetWidth() > output.GetWidth())
    {
        if (output.GetSize().Min() < 1)
        {
            Vyk::FailFmt("{}: Invalid image size", "`anonymous-namespace'::ComputeIntermediateSize");
            return Vyk::FailFmt("{}: Failed to compute intermediate size.", __func__);
        }
        const Size averaged = GetAveragedSize(input.GetSize(), output.GetSize());
        // An unchanged size means that the ratio was below 2, and averaged stays empty. Otherwise
        // the intermediate image keeps the type and layout of the input, so the means need no
        // conversion.
        if (averaged != input.GetSize())
            data->averaged.emplace(averaged, input.GetSampleType(), input.GetSampleLayout());
    }
    // With a whole ratio, such as 1200 x 800 to 300 x 200, the averaged size is already that of
    // the output, and the prepared resize comes down to a copy.
    if (!PrepareResizeImageROI(&tools, data->averaged.value_or(input), output, interpolation,
                               ImageTools::AntialiasingType::None, data->resize))
        return false;
    prepared = std::move(data);
    return true;
}

bool ComputeRescaleImageInputROI(const Rect& outputROI, const RescaleImagePreparedData& prepared,
                                 Rect& inputROI)
{
    Rect needed;
    if (!ComputeResizeImageInputROI(outputROI, *prepared.resize, needed))
        return Vyk::FailFmt("{}: Failed to compute resize input ROI.", __func__);
    // The resize is the last step, so its needs come first; they are then the output rectangle of
    // the means.
    if (prepared.averaged)
        return ComputeSubSamplingMeanInputROI(prepared.input.GetSize(), prepared.averaged->GetSize(), needed,
                                              inputROI);
    inputROI = needed;
    return true;
}

bool RescaleImageROI(const VYKImage& input, VYKImage& output, const Rect& outputROI,
                     const RescaleImagePreparedData& prepared)
{
    if (!HasFormat(input, prepared.input))
        return Vyk::FailFmt("{}: Input image info incoherent with prepared data.", __func__);
    if (!HasFormat(output, prepared.output))
        return Vyk::FailFmt("{}: Output image info incoherent with prepared data.", __func__);
    if (!prepared.averaged) return ResizeImageROI(&input, &output, outputROI, *prepared.resize);

    // Nothing is left to resize here, so the means go straight to the output. If the images
    // overlap, the way through the intermediate image below gives the same size without writing
    // over input that is still to be read.
    if (prepared.averaged->GetSize() == output.GetSize() && AreApart(output, input))
        return SubSampling_Mean(&input, &output, outputROI, false) ||
               Vyk::FailFmt("{}: sub-sampling failure.", __func__);
    Rect needed;
    if (!ComputeResizeImageInputROI(outputROI, *prepared.resize, needed))
        return Vyk::FailFmt("{}: Failed to compute resize input ROI.", __func__);
    VYKImageLocal averaged;
    // The intermediate image has the full averaged size, but needed limits it to the pixels that
    // the resize will read for outputROI.
    if (!VYKImage_Create(&averaged, &*prepared.averaged, &needed, ""))
        return Vyk::FailFmt("{}: cannot create intermediate image.", __func__);
    if (!SubSampling_Mean(&input, &averaged, needed, false))
        return Vyk::FailFmt("{}: sub-sampling failure.", __func__);
    return ResizeImageROI(&averaged, &output, outputROI, *prepared.resize);
}

bool RescaleImage(const ImageTools& tools, const VYKImage& input, VYKImage& output,
                  ImageTools::InterpolationType interpolation)
{
    std::shared_ptr<const RescaleImagePreparedData> prepared;
    if (!PrepareRescaleImageROI(tools, input, output, interpolation, prepared))
        return Vyk::FailFmt("{}: Failed to prepare rescaling data.", __func__);
    return RescaleImageROI(input, output, output.GetValidRect(), *prepared);
}

bool RescaleImage(const ImageTools& tools, const PixelData& input, PixelData& output,
                  ImageTools::InterpolationType interpolation)
{
    // The copy lies apart from the output, so the nested call passes this test and goes on to the
    // actual work.
    if (!AreApart(output, input))
        return WithCopy(
            input, [&](const PixelData& copy) { return RescaleImage(tools, copy, output, interpolation); });
    VYKImage target = WrapPixelDataInVYKImage(output);
    return RescaleImage(tools, WrapPixelDataInVYKImage(input), target, interpolation);
}

const Vyk::Resampler* Vyk::FindMixer(const VYKImageInfo& input, const VYKImageInfo& output,
                                     const RescaleImagePreparedData& prepared)
{
    // With an averaging step the resampler alone would not give the result, so there is none to
    // offer. A pointer that is returned belongs to the prepared data and must not outlive it.
    const bool isWhole =
        !prepared.averaged && HasFormat(input, prepared.input) && HasFormat(output, prepared.output);
    return isWhole ? FindMixer(*prepared.resize) : nullptr;
}
