/*
 * Offers erosion, dilation, opening, closing, gradient and reconstruction on planar images, plus
 * repeated erosion and dilation. The public functions check images, sample type and border value,
 * then hand a MorphologyRequest to Process, which builds the structuring element and runs the
 * operation through ProcessMorphology. Reconstruction takes its own path to ReconstructByDilation.
 * Failures return false with a logged message, and a Names object supplies the wording for those
 * found in Process.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Core/Pixels/PixelDataChecks.h>
#include <Vyk/PixelProcessing/Filters/Morphology.h>

#include "Foundation/Samples/SampleDispatch.h"
#include "PixelProcessing/Filters/MorphologicalReconstruction.h"
#include "PixelProcessing/Filters/PlaneMorphology.h"
#include "PixelProcessing/OpenCVHelpers.h"
#include "PixelProcessing/Overlap.h"
#include "PixelProcessing/Preconditions.h"

#include <limits>

#include <opencv2/imgproc.hpp>

namespace Vyk
{

namespace
{

/// How an operation names itself and its steps when it fails.
struct Names
{
    // These are format strings except for function, which fills their first placeholder. Process
    // also passes an error code to wrongSize and failedPlane, but not to noMask.
    const char* function;
    const char* wrongSize;
    // When null, a failed mask is reported by the message of CreateMaskMorpho alone.
    const char* noMask;  ///< may be null
    const char* failedPlane;
};

// These are printed in messages, and no code here branches on them.
constexpr int kSizeError = -6, kNullPointerError = -8;

// The fixed shapes ignore the requested size: Cross3x3 with a mask size of 7x7 still gives 3x3.
// This has to agree with the nine entries that CreateMaskMorpho makes for them, because Process
// wraps the mask in a matrix of this size.
Size GetElementSize(const MorphologyRequest& request, const PixelData& input)
{
    const bool isFixed = request.shape == StructuringElementShape::Cross3x3 ||
                         request.shape == StructuringElementShape::Square3x3;
    return isFixed ? Size(3, 3) : GetUsefulMaskSize(request, input);
}

// Expects images and border value to have been checked by the caller. Size, mask, border mode and
// layout are tested in that order, so the first problem decides the message, and output is not
// touched until all four have passed.
bool Process(const PixelData& input, PixelData& output, const MorphologyRequest& request, int operation,
             const Names& names)
{
    const Size size = GetElementSize(request, input);
    if (size.GetWidth() < 1 || size.GetHeight() < 1)
        return FailFmt(names.wrongSize, names.function, kSizeError);
    std::vector<std::uint8_t> mask;
    if (!CreateMaskMorpho(size, mask, request.shape))
    {
        if (names.noMask) LogErrorFmt(names.noMask, names.function);
        return false;
    }
    // Other modes are stopped here, before the mode is translated for OpenCV below.
    if (request.mode != BordersManagementMode::replicateEdgesBorder &&
        request.mode != BordersManagementMode::constantBorder)
    {
        LogErrorFmt("unhandled bordertype for mmorphology");
        return FailFmt("{} : unhandled border type", names.function);
    }
    if (!input.IsPlanar()) return FailFmt(names.failedPlane, names.function, kNullPointerError);
    // The matrix takes rows before columns, hence height first. It uses the vector's memory
    // without copying it, so mask must live until this call returns.
    ProcessMorphology(input, output,
                      {operation, cv::Mat(size.GetHeight(), size.GetWidth(), CV_8U, mask.data()),
                       OpenCVHelpers::GetOpenCVBorderType(request.mode), request.borderValue});
    return true;
}

bool CheckImages(const PixelData& input, const PixelData& output, const char* function)
{
    // The message is logged only if the check fails, and the result of FailFmt then becomes the
    // return value.
    return CheckInputAndOutput(input, output) || FailFmt("{} PixelData are incompatible", function);
}

template <class T>
bool IsInRange(int value)
{
    // For 8u, 0 and 255 pass while -1 and 256 fail. For 16s the limits are -32768 and 32767.
    return value >= std::numeric_limits<T>::min() && value <= std::numeric_limits<T>::max();
}

/// Erosion and dilation name the type that the border value does not fit.
template <class T>
bool CheckBorderValue(int value, const char* function)
{
    // The border mode plays no part here, so a value of 300 on an 8u image is refused even when
    // edges are replicated.
    return IsInRange<T>(value) ||
           FailFmt(std::is_same_v<T, std::uint8_t> ? "{} : error: border value is not in 8u range"
                                                   : "{} :  error: border value is not in 16s range",
                   function);
}

/// Opening and closing.
bool RemoveDetails(const PixelData& input, PixelData& output, const MorphologyRequest& request, int operation,
                   const char* function, const Names& names)
{
    if (!CheckImages(input, output, function)) return false;
    // This tests the size as requested, so it also applies to the fixed 3x3 shapes, which ignore
    // that size later on.
    if (!HasCenter(request.maskSize)) return FailFmt("{} cannot handle even sized masks", function);
    return SwitchOnExplicitType<kSampleType8u, kSampleType16s>(input.SampleType(), [&]<class T>() {
        // From here on messages use names.function, while the checks above use the public name in
        // function.
        if (!IsInRange<T>(request.borderValue))
            return FailFmt("{} : error: border value is not in range", names.function);
        return Process(input, output, request, operation, names);
    });
}

using Operation = bool (*)(const PixelData&, PixelData&, BordersManagementMode, const Size&, int,
                           const StructuringElementShape&);

// Runs the operation from input to output, then count - 1 more times on output itself. A count of
// 3 reads input once and passes twice over output. The first run takes place whatever the count
// is.
bool Repeat(Operation operation, const PixelData& input, PixelData& output, const MorphologyRequest& request,
            int count, const char* message, const char* function)
{
    // The names bind by position, so they must follow the order of the fields in
    // MorphologyRequest. The braced requests further down depend on that order too.
    const auto& [mode, maskSize, borderValue, shape] = request;
    if (!operation(input, output, mode, maskSize, borderValue, shape))
    {
        // Added to what the operation itself has logged, and left out when a single pass was asked
        // for.
        if (count > 1) LogErrorFmt(message, function);
        return false;
    }
    // What the operation could refuse, it has refused by now.
    for (int pass = 1; pass < count; ++pass)
        operation(output, output, mode, maskSize, borderValue, shape);
    return true;
}

}  // namespace

// Fills the mask row by row with one byte per pixel, where nonzero pixels belong to the element.
// On failure it returns false and leaves the mask as it was.
bool CreateMaskMorpho(Size size, std::vector<std::uint8_t>& mask, const StructuringElementShape& shape)
{
    const int width = size.GetWidth(), height = size.GetHeight();
    // This matters for Rectangle and Disc alone. They leave the switch when empty and end at the
    // message below, as does a shape without a case.
    const bool isEmpty = width < 1 || height < 1;
    switch (shape)
    {
        case StructuringElementShape::Cross3x3: mask = {0, 1, 0, 1, 1, 1, 0, 1, 0}; return true;
        case StructuringElementShape::Square3x3: mask.assign(9, 1); return true;
        case StructuringElementShape::Rectangle:
            if (isEmpty) break;
            // Widened before multiplying so that large sizes do not overflow int.
            mask.assign(static_cast<std::size_t>(width) * height, 1);
            return true;
        case StructuringElementShape::Disc:
            // Tested before emptiness, so a size of 0x3 is reported as a mismatch.
            if (width != height)
                return FailFmt("width/height don't match for disc-shaped structuring element");
            if (isEmpty) break;
            // A vector can take a matrix of one row, so the kernel is flattened first: 5x5 becomes
            // a row of 25.
            OpenCVHelpers::MakeDiscKernel(width).reshape(1, 1).copyTo(mask);
            return true;
    }
    return FailFmt("unsupported structuring element");
}

namespace ip_ipp
{

bool ErodeImage(const PixelData& input, PixelData& output, BordersManagementMode mode, const Size& maskSize,
                int borderValue, const StructuringElementShape& shape)
{
    constexpr const char* name = "Vyk::ip_ipp::ErodeImage";
    if (!CheckImages(input, output, name)) return false;
    return SwitchOnExplicitType<kSampleType8u, kSampleType16s>(input.SampleType(),
                                                               [&]<class T>() {
                                                                   // The sample type picks the wording. The 16s variant
                                                                   // has no message of its own for a failed mask.
                                                                   constexpr Names names =
            std::is_same_v<T, std::uint8_t>
                ? Names{"Vyk::`anonymous-namespace'::ErodeImage8u",
                        "{} : error in ippiMorphologyBorderGetSize_8u_C1R with code {}",
                        "{} : error during mask creation", "{} : error in ippiErodeBorder_8u_C1R with code {}"}
                : Names{"Vyk::`anonymous-namespace'::ErodeImage16s",
                        "{} : error in ippiMorphologyBorderGetSize_16s_C1R with code {}", nullptr,
                        "{} : error in ippiErodeBorder_16s_C1R with code {}"};
                                                                   // The border value is reported under the public
                                                                   // name, anything that Process finds under the name
                                                                   // chosen above.
                                                                   return CheckBorderValue<T>(borderValue,
                                                                                              name) &&
                                                                          Process(input, output,
                                                                                  {mode, maskSize,
                                                                                   borderValue, shape},
                                                                                  cv::MORPH_ERODE, names);
                                                               });
}

bool DilateImage(const PixelData& input, PixelData& output, BordersManagementMode mode, const Size& maskSize,
                 int borderValue, const StructuringElementShape& shape)
{
    if (!CheckImages(input, output, "Vyk::ip_ipp::DilateImage")) return false;
    return SwitchOnExplicitType<kSampleType8u, kSampleType16s>(input.SampleType(), [&]<class T>() {
        // One set of names serves both sample types, and a border value out of range is reported
        // under it as well.
        constexpr Names names{"Vyk::ip_ipp::DilateImage::<lambda_1>::operator ()",
                              "{} : error in ippiMorphologyBorderGetSize_C1R with code {} ", nullptr,
                              "{} : error in ippiDilateBorder_C1R with code {}"};
        return CheckBorderValue<T>(borderValue, names.function) &&
               Process(input, output, {mode, maskSize, borderValue, shape}, cv::MORPH_DILATE, names);
    });
}

bool OpenImageMorpho(const PixelData& input, PixelData& output, BordersManagementMode mode,
                     const Size& maskSize, int borderValue, const StructuringElementShape& shape)
{
    // The first name is for the checks made before the sample type is known, the one in the braces
    // for all later messages.
    return RemoveDetails(
        input, output, {mode, maskSize, borderValue, shape}, cv::MORPH_OPEN, "Vyk::ip_ipp::OpenImageMorpho",
        {"Vyk::ip_ipp::OpenImageMorpho::<lambda_1>::operator ()",
         "{} : error in ippiMorphAdvGetSize_C1R with code {}", "{} : error during mask creation",
         "{} : error in ippiMorphOpenBorder_C1R with code {}"});
}

bool CloseImageMorpho(const PixelData& input, PixelData& output, BordersManagementMode mode,
                      const Size& maskSize, int borderValue, const StructuringElementShape& shape)
{
    return RemoveDetails(
        input, output, {mode, maskSize, borderValue, shape}, cv::MORPH_CLOSE, "Vyk::ip_ipp::CloseImageMorpho",
        {"Vyk::ip_ipp::CloseImageMorpho::<lambda_1>::operator ()",
         "{} : error in ippiMorphAdvGetSize_C1R with code {}", "{} : error during mask creation",
         "{} : error in ippiMorphCloseBorder_C1R with code {}"});
}

bool ComputeMorphoGradient(const PixelData& input, PixelData& output, BordersManagementMode mode,
                           const Size& maskSize, int borderValue, const StructuringElementShape& shape)
{
    constexpr const char* name = "Vyk::ip_ipp::ComputeMorphoGradient";
    // The checks stop at the first that fails. Holds receives the condition as text, so that text
    // needs to be kept in step by hand when a check changes.
    if (!Holds(CheckPixelDataTypesLayouts(input, {kSampleType16s}, {kSampleLayoutRGB_Planar, kSampleLayoutY}),
               name, __LINE__,
               "CheckPixelDataTypesLayouts(input, { kSampleType16s }, { kSampleLayoutRGB_Planar, "
               "kSampleLayoutY })") ||
        !Holds(CheckInputAndOutput(input, output), name, __LINE__,
               "CheckPixelDataValidAndSameSpecs(input, output)") ||
        !Holds(HasCenter(maskSize), name, __LINE__, kOddMaskCondition))
        return false;
    // The border value is narrowed to 16 bits here and not tested against a range, so 40000
    // arrives as -25536.
    return Process(
        input, output, {mode, maskSize, static_cast<std::int16_t>(borderValue), shape}, cv::MORPH_GRADIENT,
        {"Vyk::`anonymous-namespace'::ComputeMorphoGradient16s",
         "{} : error in ippiMorphAdvGetSize_16s_C1R with code {}", "{} : error during mask creation",
         "{} : error in ippiMorphGradientBorder_16s_C1R with code {}"});
}

// The input is the mask. The output must already hold the marker when this is called, and it is
// overwritten with the result.
bool ReconstructImageByDilation(const PixelData& input, PixelData& output, StructuringElementShape shape)
{
    constexpr const char* name = "Vyk::ip_ipp::ReconstructImageByDilation";
    constexpr const char* worker = "Vyk::`anonymous-namespace'::ReconstructImageByDilation8u";
    if (!CheckInputAndOutput(input, output)) return FailFmt("{} input/output are incompatible", name);
    if (input.SampleType() != kSampleType8u)
        return FailFmt("{} : sample type not handled for morphological reconstruction", name);
    // Once this has passed, any shape but Cross3x3 is Square3x3, which is how
    // ReconstructByDilation tells four neighbours from eight.
    if (shape != StructuringElementShape::Cross3x3 && shape != StructuringElementShape::Square3x3)
    {
        LogErrorFmt("cannot map chosen structuring element to ipp norm");
        return FailFmt("{} : could not convert structuring element to ipp norm type", worker);
    }
    // ReconstructByDilation tests nothing itself and reads every buffer as one plane of bytes, so
    // layout and sample type must be settled by now.
    if (!input.IsPlanar())
        return FailFmt("{} : error in ippiMorphReconstructDilate_8u_C1IR with code {}", worker,
                       kNullPointerError);
    ReconstructByDilation(input, output, shape);
    return true;
}

}  // namespace ip_ipp

bool ErodeImageMultipleTimes(const PixelData& input, PixelData& output, BordersManagementMode mode,
                             const Size& maskSize, int borderValue, const StructuringElementShape& shape,
                             int count)
{
    // ErodeImage repeats its checks in each pass, but the result counts in the first one only.
    return Repeat(&ip_ipp::ErodeImage, input, output, {mode, maskSize, borderValue, shape}, count,
                  "{}: error while eroding image", "Vyk::ErodeImageMultipleTimes");
}

bool DilateImageMultipleTimes(const PixelData& input, PixelData& output, BordersManagementMode mode,
                              const Size& maskSize, int borderValue, const StructuringElementShape& shape,
                              int count)
{
    // Values grow further with each pass because the previous result in output is dilated again.
    return Repeat(&ip_ipp::DilateImage, input, output, {mode, maskSize, borderValue, shape}, count,
                  "{}: error while dilating image", "Vyk::DilateImageMultipleTimes");
}

}  // namespace Vyk
