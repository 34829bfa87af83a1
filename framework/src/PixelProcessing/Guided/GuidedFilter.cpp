/*
 * Checks the images and settings of the guided filter and runs it, whole or in two halves.
 * GuidedFilterExecuteFull makes the filtered image, GuidedFilterExecuteOnlyMeans stops at the
 * averaged coefficients, and GuidedFilterApplyMeansAndGuide turns such means and a guide into an
 * output. The first two try a version that works by rows when the caller brings no tools;
 * otherwise they read the images with a margin into float buffers, compute there and write the
 * region of interest back. The last needs no margin and works in bands.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Profiling/Profiling.h>
#include <Vyk/PixelProcessing/Guided/GuidedFilter.h>
#include <Vyk/PixelProcessing/Guided/GuidedFilterSteps.h>
#include <Vyk/PixelProcessing/Guided/Normalization.h>

#include "Foundation/Log/FrameworkLog.h"
#include "PixelProcessing/Buffers/Operands.h"
#include "PixelProcessing/Guided/GuidedImageRows.h"
#include "PixelProcessing/Overlap.h"

namespace Vyk
{

namespace
{

bool IsGray(const VYKImage& image) { return image.GetNbColors() == 1; }

// Types that the image tools have no name for cannot be filtered.
bool HasFilteredType(const VYKImage& image) { return GetToolsType(image) != kSampleTypeUnknown; }

/// The other image is one that gets a result; a wrong type there has a message of its own.
bool GuidedFilterCheckParametersCommon(const VYKImage& input, const VYKImage& guide, const Rect& roi,
                                       int radius, float epsilon, const VYKImage& other)
{
    // Epsilon must leave a square above 0 in float: 1e-23f is positive, but its square of 1e-46
    // rounds to 0 and is refused. The negated comparison also stops an epsilon that is NaN, which
    // passes the test before it.
    constexpr const char* name = "Vyk::GuidedFilterCheckParametersCommon";
    // In flat areas the filter divides by the square.
    if (radius < 1 || epsilon <= 0 || !(epsilon * epsilon > 0))
        return FailFmt("{} : Incorrect parameter values", name);
    if (input.GetSize() != other.GetSize() || input.GetSize() != guide.GetSize())
        return FailFmt("{} : Incompatible image sizes", name);
    if (!IsGray(input) || !IsGray(other) || !IsGray(guide))
        return FailFmt("{} : Only 1 channel images are allowed", name);
    if (!HasFilteredType(input) || !HasFilteredType(guide))
        return FailFmt("{} : Only 8, 16 and 32 bits images are allowed", name);
    // The region of interest must have real pixels in both images; only the margin around it may
    // lack them.
    const Rect inputRect = input.GetValidRect(), guideRect = guide.GetValidRect();
    if (!guideRect.Includes(roi))
        return FailFmt("{} : output ROI must be inside valid region of guide", name);
    if (!inputRect.Includes(roi))
        return FailFmt("{} : output ROI must be inside valid region of input", name);
    // Regions that merely overlap are refused, even if both hold the region of interest. Of two
    // nested ones, the intersection is simply the smaller. FailFmt gives false and is reached only
    // when both tests before it fail.
    return inputRect.Includes(guideRect) || guideRect.Includes(inputRect) ||
           FailFmt("{} : valid region of input and valid region of guide: one must be inside the other",
                   name);
}

bool GuidedFilterCheckParametersOutput(const VYKImage& input, const VYKImage& output)
{
    constexpr const char* name = "Vyk::GuidedFilterCheckParametersOutput";
    // Only the widths are compared, so the two sample types may still differ.
    if (input.GetChannelBitCount() != output.GetChannelBitCount())
        return FailFmt(
            "{} : Input and output image must have the same ChannelBitCount - got in={} and out={}", name,
            input.GetChannelBitCount(), output.GetChannelBitCount());
    return HasFilteredType(output) || FailFmt("{} : Only 8, 16 and 32 bits images are allowed", name);
}

bool GuidedFilterCheckParametersMeans(const VYKImage& input, const VYKImage& guide, const Rect& roi,
                                      int radius, float epsilon, const VYKImage& meanA, const VYKImage& meanB)
{
    // The common check takes one result image at a time, so it runs once for each mean.
    if (!GuidedFilterCheckParametersCommon(input, guide, roi, radius, epsilon, meanA) ||
        !GuidedFilterCheckParametersCommon(input, guide, roi, radius, epsilon, meanB))
        return false;
    return (meanA.GetSampleType() == kSampleType32f && meanB.GetSampleType() == kSampleType32f) ||
           FailFmt("{} : mean images must have 32 bits float - got in={} and out={}",
                   "Vyk::GuidedFilterCheckParametersMeans", meanA.GetChannelBitCount(),
                   meanB.GetChannelBitCount());
}

bool HasPixelsIn(const VYKImage& image, const Rect& roi)
{
    // The valid region alone does not tell whether there is memory behind it, so both are asked.
    return HasPixels(&image) && image.GetValidRect().Includes(roi);
}

/// Nothing may be made up here: mirrored means would pass for real ones.
bool ReadWithoutMargin(const VYKImage& image, const Rect& rect, std::vector<float>& buffer)
{
    // The leading size_t keeps the product out of int, which 50000 x 50000 pixels would overflow.
    buffer.resize(std::size_t{1} * rect.GetWidth() * rect.GetHeight());
    return NormalizeGrayscaleImage(image, buffer.data(), rect, 0, nullptr);
}

}  // namespace

bool GuidedFilterCheckParameters(const VYKImage& input, const VYKImage& guide, const Rect& roi, int radius,
                                 float epsilon, VYKImage& output)
{
    return GuidedFilterCheckParametersCommon(input, guide, roi, radius, epsilon, output) &&
           GuidedFilterCheckParametersOutput(input, output);
}

bool GuidedFilterCheckParameters(const VYKImage& input, const VYKImage& guide, const Rect& roi, int radius,
                                 float epsilon, VYKImage& meanA, VYKImage& meanB)
{
    return GuidedFilterCheckParametersMeans(input, guide, roi, radius, epsilon, meanA, meanB);
}

bool GuidedFilter(const VYKImage& input, const VYKImage& guide, VYKImage& output, const Rect& roi, int radius,
                  float epsilon, const ImageTools* tools)
{
    return GuidedFilterExecuteFull(input, guide, roi, radius, epsilon, output, tools);
}

bool GuidedFilterExecuteFull(const VYKImage& input, const VYKImage& guide, const Rect& roi, int radius,
                             float epsilon, VYKImage& output, const ImageTools* tools)
{
    constexpr const char* name = "Vyk::GuidedFilterExecuteFull";
    const ProfilingScope scope({name});
    if (!GuidedFilterCheckParameters(input, guide, roi, radius, epsilon, output))
        return FailFmt("{}: Parameters error.", name);
    // A false here is no error: the way through the buffers below takes over. Tools given by the
    // caller skip this, as the work must then be done with them.
    if (!tools && GuidedFilterByRows(input, guide, roi, radius, epsilon, output)) return true;
    std::vector<float> inputBuffer, guideBuffer, ownResult;
    Rect rect;
    // When input and guide share their buffers, guideBuffer stays empty, which makes the next step
    // filter the input by itself.
    if (!GuidedFilterPrepareInput(input, guide, roi, radius, inputBuffer, guideBuffer, rect))
        return FailFmt("{}: Could not prepare input for guided filter.", name);
    // The shared tools can write over their input, which spares the memory of a result.
    std::vector<float>& result = tools ? ownResult : inputBuffer;
    // The result still covers rect with its margin; only the part for roi is copied to the output.
    // Both steps report their failure with the same message.
    return (GuidedFilterComputeOutput(rect, radius, epsilon, inputBuffer, guideBuffer, result, tools) &&
            GuidedFilterRetrieveOutput(roi, radius, result, rect, output)) ||
           FailFmt("{}: Could not retrieve output from guided filter.", name);
}

bool GuidedFilterExecuteOnlyMeans(const VYKImage& input, const VYKImage& guide, const Rect& roi, int radius,
                                  float epsilon, VYKImage& meanA, VYKImage& meanB, const ImageTools* tools)
{
    constexpr const char* name = "Vyk::GuidedFilterExecuteOnlyMeans";
    const ProfilingScope scope({name});
    if (!GuidedFilterCheckParameters(input, guide, roi, radius, epsilon, meanA, meanB))
        return FailFmt("{}: Parameters error for mean Images.", name);
    // As in GuidedFilterExecuteFull, a false only leads on to the buffers.
    if (!tools && AverageCoefficientsByRows(input, guide, roi, radius, epsilon, meanA, meanB)) return true;
    std::vector<float> inputBuffer, guideBuffer, a, b;
    Rect rect;
    if (!GuidedFilterPrepareInput(input, guide, roi, radius, inputBuffer, guideBuffer, rect) ||
        !GuidedFilterComputeMeans(rect, radius, epsilon, inputBuffer, guideBuffer, a, b, tools))
        return FailFmt("{}: Could not prepare input for guided filter.", name);

    // Both are written, or neither.
    const bool onlyAHasRoom = HasPixelsIn(meanA, roi) && !HasPixelsIn(meanB, roi);
    // If only meanB lacks room, meanA is passed over and the attempt on meanB below reports the
    // error, with meanA left as it was.
    if (!onlyAHasRoom && !GuidedFilterRetrieveOutput(roi, radius, a, rect, meanA))
        return FailFmt("{}: Could not retrieve meanA from guided filter.", name);
    return GuidedFilterRetrieveOutput(roi, radius, b, rect, meanB) ||
           FailFmt("{}: Could not retrieve meanB from guided filter.", name);
}

bool GuidedFilterApplyMeansAndGuide(const VYKImage& meanA, const VYKImage& meanB, const VYKImage& guide,
                                    const Rect& roi, VYKImage& output, const ImageTools* tools)
{
    constexpr const char* name = "Vyk::GuidedFilterApplyMeansAndGuide";
    const ProfilingScope scope({name});
    // The means hold all that radius and epsilon had to do, so two values that pass the check
    // stand in for them. The guide goes in as the input and the output as the guide, which has the
    // sizes, channels, types and valid regions of both checked.
    if (!GuidedFilterCheckParametersMeans(guide, output, roi, 1, 1, meanA, meanB))
        return FailFmt("{}: Parameters error for mean and output Images.", name);
    // An empty region must stop here: as one band its height of 0 would keep the loop below from
    // moving on.
    if (roi.IsEmpty() || !HasPixelsIn(guide, roi) || !HasPixelsIn(meanA, roi))
        return FailFmt("{}: Could not prepare input from meanA and guide for guided filter.", name);
    if (!HasPixelsIn(meanB, roi))
        return FailFmt("{}: Could not prepare input from meanB for guided filter.", name);

    // Bands that stay in the cache, unless the output would change pixels that are still to be read.
    const auto isDisturbed = [&](const VYKImage& read) {
        return HasPixels(&output) && GetPlacement(output, read) > Placement::Exchanged;
    };
    // A single band reads all three images completely before the first pixel is written, so an
    // overlap can do no harm, at the price of larger buffers.
    const bool isOneBand = isDisturbed(guide) || isDisturbed(meanA) || isDisturbed(meanB);
    const int bandHeight = isOneBand ? roi.GetHeight() : 16;
    std::vector<float> guideBuffer, a, b, result;
    // A region of 40 rows gives bands of 16, 16 and 8, the last one cut by the intersection. The
    // vectors are declared outside so that later bands reuse their memory.
    for (int y = roi.GetTop(); y <= roi.GetBottom(); y += bandHeight)
    {
        const Rect band = Rect(roi.GetX(), y, roi.GetWidth(), bandHeight).GetIntersection(roi);
        if (!ReadWithoutMargin(guide, band, guideBuffer) || !ReadWithoutMargin(meanA, band, a) ||
            !ReadWithoutMargin(meanB, band, b))
            return FailFmt("{}: Could not prepare input from means and guide for guided filter.", name);
        // Radius 0, because the means are final and the band has no margin. A failure in a later
        // band leaves the earlier ones written.
        GuidedFilterApplyMeans(band, 0, guideBuffer, a, b, result, tools);
        if (!GuidedFilterRetrieveOutput(band, result, output))
            return FailFmt("{}: Could not retrieve output from guided filter.", name);
    }
    return true;
}

}  // namespace Vyk
