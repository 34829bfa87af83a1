/*
 * Runs the guided filter in a plain way, to compare other versions with. GuidedFilterRef copies
 * the region of interest and its margin to float buffers, has GuidedFilterComputeOutput work on
 * them with the portable tools and copies the result back. Both copies go through PairSamples,
 * which walks over image and buffer together. The parameter checks and the filter step are shared
 * with GuidedFilter.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/PixelProcessing/Guided/GuidedFilter.h>
#include <Vyk/PixelProcessing/Guided/GuidedFilterSteps.h>
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "PixelProcessing/Buffers/Operands.h"
#include "PixelProcessing/Guided/FilterMargin.h"

// A reference must not share the conversions of what it is compared with.

namespace Vyk
{

namespace
{

// The integer sample that stands for 1.0: a byte of 51 becomes 0.2.
template <class T>
constexpr float kOne = sizeof(T) == 1 ? 255 : 32767;

/// Calls operation(sample of the image, float of the buffer) for the rectangle, where the image has pixels.
template <class Operation>
bool PairSamples(const VYKImage& image, const Rect& rect, const SamplePlane<float>& buffer,
                 const Operation& operation)
{
    VYKBuffer part;
    // The rectangle must lie fully inside, since clipping would shift the samples against those of
    // the buffer.
    if (!HasPixels(&image) || !image.GetValidRect().Includes(rect) || !image.GetClippedSubBuffer(&part, rect))
        return false;
    const WorkArea area(part);
    const auto pair = [&]<class T>() {
        return ForEachSample(area.width, area.height, operation, area.Write<T>(part), buffer);
    };
    // Floats are taken apart first, as the switch covers only integers.
    return image.GetSampleType() == kSampleType32f ? pair.template operator()<float>()
                                                   : SwitchOnIntegerType(image, pair);
}

bool CopyImageRectToFloatBuffer(const VYKImage& image, const Rect& rect, std::vector<float>& buffer)
{
    buffer.resize(static_cast<std::size_t>(rect.GetWidth()) * rect.GetHeight());
    return PairSamples(image, rect, {buffer.data(), 0}, []<class T>(T sample, float& value) {
        value = std::is_integral_v<T> ? sample * (1 / kOne<T>) : sample;
    });
}

bool CopyFloatBufferToImageRect(std::vector<float>& buffer, VYKImage& image, const Rect& region,
                                const Rect& roi)
{
    if (roi.IsEmpty()) return false;
    const std::ptrdiff_t width = region.GetWidth();
    // Computed from both rectangles, not from the radius, because the margin is smaller near an
    // edge. For a region at (10, 20) that is 50 wide and a roi at (14, 24), it is 4 * 50 + 4 =
    // 204.
    float* const first = buffer.data() + (roi.GetY() - region.GetY()) * width + (roi.GetX() - region.GetX());
    return PairSamples(image, roi, {first, static_cast<int>(width * sizeof(float))},
                       []<class T>(T& sample, float value) {
                           // Adding 0.5 makes the cast round: 0.5 * 255 + 0.5 gives 128. The
                           // comparison sends NaN to 0, which the cast to an integer could not
                           // take. Floats are neither scaled nor clamped.
                           if constexpr (std::is_integral_v<T>)
                               value = (value > 0 ? std::min(value, 1.0f) : 0) * kOne<T> + 0.5f;
                           sample = static_cast<T>(value);
                       });
}

}  // namespace

bool GuidedFilterRef(const VYKImage& input, const VYKImage& guide, VYKImage& output, const Rect& roi,
                     int radius, float epsilon)
{
    if (!GuidedFilterCheckParameters(input, guide, roi, radius, epsilon, output))
        return FailFmt("{}: Parameters error.", VYK_FUNCTION);
    // The margin ends where either image does; no pixels are mirrored beyond it.
    const Rect region =
        AddFilterMargin(roi, radius, input.GetValidRect().GetIntersection(guide.GetValidRect()));
    std::vector<float> inputBuffer, guideBuffer, result;
    // An empty guideBuffer tells the next step that the input guides itself.
    if (!CopyImageRectToFloatBuffer(input, region, inputBuffer) ||
        !(ShareSameBuffers(input, guide) || CopyImageRectToFloatBuffer(guide, region, guideBuffer)))
        return FailFmt("{}: Could not prepare input for guided filter.", VYK_FUNCTION);
    const std::unique_ptr<const ImageTools> tools(
        ImageTools::Create(ImageTools::ImplementationType::Portable, true));
    return (GuidedFilterComputeOutput(region, radius, epsilon, inputBuffer, guideBuffer, result,
                                      tools.get()) &&
            CopyFloatBufferToImageRect(result, output, region, roi)) ||
           FailFmt("{}: Could not retrieve output from guided filter.", VYK_FUNCTION);
}

}  // namespace Vyk
