/*
 * Holds the stages that the guided filter is put together from, all working on float buffers.
 * GuidedFilterPrepareInput reads the region of interest with a margin of twice the radius and
 * gives the rectangle that the buffers cover. That rectangle goes to the compute stages, which
 * hand the work to the image tools, and to GuidedFilterRetrieveOutput, which finds the region
 * inside the margin again and converts it to the output. An empty guide buffer means that the
 * input is its own guide.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Profiling/Profiling.h>
#include <Vyk/PixelProcessing/Guided/GuidedFilterSteps.h>
#include <Vyk/PixelProcessing/Guided/ImageEdgeHandler.h>
#include <Vyk/PixelProcessing/Guided/Normalization.h>
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "Foundation/Errors/Checks.h"
#include "PixelProcessing/Guided/FilterMargin.h"

namespace Vyk
{

namespace
{

constexpr const char* kRetrieve = "Vyk::GuidedFilterRetrieveOutput";

std::size_t CountSamples(const Rect& rect)
{
    // Widened before the multiplication, so that large areas do not overflow int.
    return static_cast<std::size_t>(rect.GetWidth()) * rect.GetHeight();
}

bool Holds(const std::vector<float>& buffer, const Rect& rect) { return buffer.size() >= CountSamples(rect); }

// Without tools from the caller, the shared instance does the work.
const ImageTools& Choose(const ImageTools* tools) { return tools ? *tools : *GetImageToolsInstance(); }

bool ReadWithMargin(const VYKImage& image, const Rect& roi, int radius, std::vector<float>& buffer,
                    Rect& bufferRect)
{
    VYKImage padded;
    // The radius is tested first, since the cast would turn a margin of -2 into 4294967294. Pixels
    // that the image lacks around roi are mirrored.
    if (radius < 0 ||
        !ImageEdgeHandler().AddMissingBorders(roi, image, static_cast<unsigned int>(GetFilterMargin(radius)),
                                              BordersManagementMode::mirrorBorder, padded))
        return false;
    // Taken from the padded image, so it includes the margin and sets the size of the buffer.
    bufferRect = padded.GetValidRect();
    buffer.resize(CountSamples(bufferRect));
    return NormalizeGrayscaleImage(padded, buffer.data(), bufferRect, 0, nullptr);
}

bool FailToRetrieve(int line, const char* what)
{
    // The line number tells which of the checks refused, as the messages are otherwise alike.
    return FailFmt("{}:{} GetClippedSubBuffer failed for output {} while handling image edges.", kRetrieve,
                   line, what);
}

}  // namespace

bool GuidedFilterPrepareInput(const VYKImage& input, const VYKImage& guide, const Rect& roi, int radius,
                              std::vector<float>& inputBuffer, std::vector<float>& guideBuffer,
                              Rect& bufferRect)
{
    if (!ReadWithMargin(input, roi, radius, inputBuffer, bufferRect))
        return FailFmt("{}: Handling of image edges failed - input image.", VYK_FUNCTION);
    // With shared buffers guideBuffer is not touched, so it must come in empty to be understood as
    // missing. Otherwise bufferRect is set a second time, from the same roi and radius.
    return ShareSameBuffers(input, guide) || ReadWithMargin(guide, roi, radius, guideBuffer, bufferRect) ||
           FailFmt("{}: Handling of image edges failed - guide image.", VYK_FUNCTION);
}

bool GuidedFilterComputeOutput(const Rect& rect, int radius, float epsilon, std::vector<float>& input,
                               std::vector<float>& guide, std::vector<float>& output, const ImageTools* tools)
{
    VYK_REQUIRE(false, radius >= 0 && Holds(input, rect) && (guide.empty() || Holds(guide, rect)));
    const int width = rect.GetWidth(), height = rect.GetHeight();
    // When output is the input vector itself, this changes nothing and the tools write in place.
    output.resize(input.size());
    if (guide.empty())
        Choose(tools).SelfGuidedFilter32f(input.data(), output.data(), width, height, radius, epsilon);
    else
        Choose(tools).GuidedFilter32f(input.data(), guide.data(), output.data(), width, height, radius,
                                      epsilon);
    return true;
}

bool GuidedFilterComputeMeans(const Rect& rect, int radius, float epsilon, std::vector<float>& input,
                              std::vector<float>& guide, std::vector<float>& meanA, std::vector<float>& meanB,
                              const ImageTools* tools)
{
    VYK_REQUIRE(false, radius >= 0 && Holds(input, rect) && (guide.empty() || Holds(guide, rect)));
    // The means cover the margin too; GuidedFilterRetrieveOutput leaves it out later.
    meanA.resize(input.size());
    meanB.resize(input.size());
    if (guide.empty())
        Choose(tools).SelfGuidedFilterComputeMeans32f(input.data(), meanA.data(), meanB.data(),
                                                      rect.GetWidth(), rect.GetHeight(), radius, epsilon);
    else
        Choose(tools).GuidedFilterComputeMeans32f(input.data(), guide.data(), meanA.data(), meanB.data(),
                                                  rect.GetWidth(), rect.GetHeight(), radius, epsilon);
    return true;
}

void GuidedFilterApplyMeans(const Rect& rect, int radius, const std::vector<float>& guide,
                            const std::vector<float>& meanA, const std::vector<float>& meanB,
                            std::vector<float>& output, const ImageTools* tools)
{
    // Unlike in the stages above, an empty guide does not stand for the input here: it must hold
    // the whole rectangle.
    VYK_REQUIRE(, radius >= 0 && Holds(guide, rect) && Holds(meanA, rect) && Holds(meanB, rect));
    output.resize(guide.size());
    Choose(tools).GuidedFilterApplyMeans32f(guide.data(), meanA.data(), meanB.data(), rect.GetWidth(),
                                            rect.GetHeight(), radius, output.data());
}

bool GuidedFilterRetrieveOutput(const Rect& roi, int radius, const std::vector<float>& buffer,
                                const Rect& bufferRect, VYKImage& output)
{
    const ProfilingScope scope({kRetrieve});
    // In 64 bits, because twice a large radius or the bytes of a wide row may not fit an int.
    const std::int64_t margin = GetFilterMargin(radius), width = bufferRect.GetWidth();
    const std::int64_t step = width * std::int64_t{sizeof(float)};
    // The step is passed on as an int, which limits a row to 536870911 floats.
    if (!Holds(buffer, bufferRect) || step > std::numeric_limits<int>::max())
        return FailToRetrieve(__LINE__, "buffer");
    // Only the margins above and to the left are demanded, as the offset below depends on them; to
    // the right and below it is enough that roi fits.
    if (margin < 0 || roi.IsEmpty() || margin + roi.GetWidth() > width ||
        margin + roi.GetHeight() > bufferRect.GetHeight())
        return FailToRetrieve(__LINE__, "subbuffer");
    if (!output.GetValidRect().Includes(roi)) return FailToRetrieve(__LINE__, "image");
    // Skips margin rows and margin columns at once. With radius 8 and a roi 100 wide, the buffer
    // is 132 wide and the offset 16 * 133 = 2128, which is 16 rows of 132 plus 16.
    return NormalizeInverseGrayscaleImage(buffer.data() + margin * (width + 1), output, roi,
                                          static_cast<int>(step), nullptr);
}

bool GuidedFilterRetrieveOutput(const Rect& roi, const std::vector<float>& buffer, VYKImage& output)
{
    // Here the buffer covers just roi, so it starts at the first sample and its rows follow each
    // other without gaps.
    if (roi.IsEmpty() || !Holds(buffer, roi) || !output.GetValidRect().Includes(roi))
        return FailToRetrieve(__LINE__, "buffer");
    return NormalizeInverseGrayscaleImage(buffer.data(), output, roi, 0, nullptr);
}

}  // namespace Vyk
