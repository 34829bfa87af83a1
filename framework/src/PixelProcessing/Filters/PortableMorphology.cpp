/*
 * Offers erosion, dilation, opening, closing, the morphological gradient and reconstruction by
 * dilation as functions that check their arguments and report failures. The first five differ only
 * in the operation and the name they hand to Process. It checks the format, the match of input and
 * output, the border value and the mask in that order, then builds the structuring element and
 * lets ProcessMorphology do the work. Reconstruction has checks of its own and leaves the work to
 * ReconstructByDilation.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Core/Pixels/PixelDataChecks.h>
#include <Vyk/PixelProcessing/Filters/Morphology.h>

#include "PixelProcessing/Filters/MorphologicalReconstruction.h"
#include "PixelProcessing/Filters/PlaneMorphology.h"
#include "PixelProcessing/OpenCVHelpers.h"
#include "PixelProcessing/Overlap.h"
#include "PixelProcessing/Preconditions.h"

#include <opencv2/imgproc.hpp>

namespace Vyk::ip_cpp
{

namespace
{

// Any type but 8u is held to the range of 16 bits with sign. That fits because CheckFormat has
// turned away the other types before.
bool IsBorderValueInTypeRange(SampleType type, int value)
{
    return type == kSampleType8u ? value >= 0 && value <= 255 : value >= -32768 && value <= 32767;
}

// The gradient takes 16s only, the other operations 8u as well. The quoted condition becomes part
// of the message, so it has to change along with the check.
bool CheckFormat(const PixelData& input, int operation, const char* function)
{
    if (operation == cv::MORPH_GRADIENT)
        return Holds(
            CheckPixelDataTypesLayouts(input, {kSampleType16s}, {kSampleLayoutRGB_Planar, kSampleLayoutY}),
            function, __LINE__,
            "CheckPixelDataTypesLayouts(input, { kSampleType16s }, { kSampleLayoutRGB_Planar, "
            "kSampleLayoutY })");
    return Holds(CheckPixelDataTypesLayouts(input, {kSampleType8u, kSampleType16s},
                                            {kSampleLayoutRGB_Planar, kSampleLayoutY}),
                 function, __LINE__,
                 "CheckPixelDataTypesLayouts(input, { kSampleType8u, kSampleType16s }, { "
                 "kSampleLayoutRGB_Planar, kSampleLayoutY })");
}

// The function name goes into the messages, so that they show the entry point the caller used. The
// first check that fails ends the call before the output is touched.
bool Process(const PixelData& input, PixelData& output, const MorphologyRequest& request, int operation,
             const char* function)
{
    const auto& [mode, maskSize, borderValue, shape] = request;
    if (!CheckFormat(input, operation, function) ||
        !Holds(
            CheckInputAndOutput(input, output), function, __LINE__,
            "CheckPixelDataValidAndSameSpecs(input, output) && \"input and output specs are different\"") ||
        !Holds(IsBorderValueInTypeRange(input.SampleType(), borderValue), function, __LINE__,
               "IsBorderValueInTypeRange(input.SampleType(), borderValue) && \"border value is out of sample "
               "type range\""))
        return false;
    // Erosion and dilation accept even masks, whose anchor lies just before the middle. The other
    // operations combine both and insist on odd sides.
    const bool needsCenter = operation != cv::MORPH_ERODE && operation != cv::MORPH_DILATE;
    if (needsCenter && !Holds(HasCenter(maskSize), function, __LINE__, kOddMaskCondition)) return false;

    // Stays empty for a side of 0 or less, or if no element can be made for the shape. Both cases
    // end in the same message.
    std::optional<cv::Mat> element;
    if (maskSize.GetWidth() > 0 && maskSize.GetHeight() > 0)
        element = OpenCVHelpers::GetStructuringElement(shape, GetUsefulMaskSize(request, input));
    if (!element)
        return FailFmt("{} : Failed to create structuring element",
                       "`anonymous-namespace'::ApplyOpenCVMorphOperation");
    // The border value must be in range in every mode, but it counts only for a constant border.
    // The others pass 0 on.
    const bool usesValue = mode == BordersManagementMode::constantBorder;
    ProcessMorphology(
        input, output,
        {operation, *element, OpenCVHelpers::GetOpenCVBorderType(mode), usesValue ? borderValue : 0});
    return true;
}

}  // namespace

// Each pixel becomes the lowest value under the mask, so dark areas grow.
bool ErodeImage(const PixelData& input, PixelData& output, BordersManagementMode mode, const Size& maskSize,
                int borderValue, const StructuringElementShape& shape)
{
    return Process(input, output, {mode, maskSize, borderValue, shape}, cv::MORPH_ERODE,
                   "Vyk::ip_cpp::ErodeImage");
}

// Each pixel becomes the highest value under the mask, so bright areas grow.
bool DilateImage(const PixelData& input, PixelData& output, BordersManagementMode mode, const Size& maskSize,
                 int borderValue, const StructuringElementShape& shape)
{
    return Process(input, output, {mode, maskSize, borderValue, shape}, cv::MORPH_DILATE,
                   "Vyk::ip_cpp::DilateImage");
}

// An erosion followed by a dilation, which removes bright details that the mask does not fit into.
// Both sides of the mask must be odd.
bool OpenImageMorpho(const PixelData& input, PixelData& output, BordersManagementMode mode,
                     const Size& maskSize, int borderValue, const StructuringElementShape& shape)
{
    return Process(input, output, {mode, maskSize, borderValue, shape}, cv::MORPH_OPEN,
                   "Vyk::ip_cpp::OpenImageMorpho");
}

// A dilation followed by an erosion, which fills dark gaps that the mask does not fit into. Both
// sides of the mask must be odd.
bool CloseImageMorpho(const PixelData& input, PixelData& output, BordersManagementMode mode,
                      const Size& maskSize, int borderValue, const StructuringElementShape& shape)
{
    return Process(input, output, {mode, maskSize, borderValue, shape}, cv::MORPH_CLOSE,
                   "Vyk::ip_cpp::CloseImageMorpho");
}

// The highest value under the mask minus the lowest, which is large along edges and 0 in flat
// areas. It needs 16s samples and odd sides.
bool ComputeMorphoGradient(const PixelData& input, PixelData& output, BordersManagementMode mode,
                           const Size& maskSize, int borderValue, const StructuringElementShape& shape)
{
    return Process(input, output, {mode, maskSize, borderValue, shape}, cv::MORPH_GRADIENT,
                   "Vyk::ip_cpp::ComputeMorphoGradient");
}

bool ReconstructImageByDilation(const PixelData& input, PixelData& output, StructuringElementShape shape)
{
    constexpr const char* name = "Vyk::ip_cpp::ReconstructImageByDilation";
    if (!CheckInputAndOutput(input, output)) return FailFmt("{} PixelData are incompatible", name);
    // Stricter than the format check below, which would let 16s pass.
    if (input.SampleType() != kSampleType8u) return FailFmt("{} : unhandled sample type", name);
    // A step of the reconstruction is a dilation, and says what that refuses.
    if (!CheckFormat(output, cv::MORPH_DILATE, "Vyk::ip_cpp::DilateImage") ||
        !OpenCVHelpers::GetStructuringElement(shape, {3, 3}))
        return FailFmt("{} : error border value cannot exceed 255 for 8u images",
                       "`anonymous-namespace'::ReconstructImageByDilation_T");
    // By now both images are 8u with the same specs and a planar RGB or Y layout, and a 3x3
    // element exists for the shape.
    ReconstructByDilation(input, output, shape);
    return true;
}

}  // namespace Vyk::ip_cpp
