/*
 * Shrinks planar float images by area resampling, and translates rectangles between the input and
 * the smaller output. Both DownSampleByBinning functions check sizes, formats and memory before
 * they write; the one in ip_cpp makes its own checks and then hands the work to the one in ip_ipp,
 * where a Resampler fills the output rectangle plane by plane. The two
 * ComputeDownSampleByBinningInputROI functions differ for rectangles outside the output: ip_ipp
 * refuses them, ip_cpp scales them.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Resize/Binning.h>

#include "Foundation/Errors/Checks.h"
#include "Foundation/Log/FrameworkLog.h"
#include "PixelProcessing/Buffers/Operands.h"
#include "PixelProcessing/Overlap.h"
#include "PixelProcessing/Resize/Resampler.h"

#include <algorithm>
#include <utility>

namespace Vyk
{

namespace
{

// Equal sizes pass. Success also means that both sizes are positive, on which the divisions in
// GetWholePixels rely. The ratios in the message are divided as floats, so an empty input can't
// cause an integer division by zero.
bool IsReduction(const Size& inputSize, const Size& outputSize, const char* function)
{
    if (outputSize.Min() > 0 && outputSize.GetWidth() <= inputSize.GetWidth() &&
        outputSize.GetHeight() <= inputSize.GetHeight())
        return true;
    return FailFmt("{}: invalid scale factors (x = {}, y = {})", function,
                   static_cast<float>(outputSize.GetWidth()) / static_cast<float>(inputSize.GetWidth()),
                   static_cast<float>(outputSize.GetHeight()) / static_cast<float>(inputSize.GetHeight()));
}

/// The whole pixels inside a rectangle when its image gets another size.
Rect GetWholePixels(const Rect& rect, const Size& from, const Size& to)
{
    // Rounds the beginning up and the end down, so that only pixels wholly inside remain. From 10
    // to 4 pixels, first 3 and length 5 scale to 1.2 and 3.2: begin is 2, the end is 3, and the
    // result is one pixel at 2.
    const auto move = [](std::int64_t first, int length, int oldSize, int newSize) {
        const auto floor = [&](std::int64_t position) {
            const std::int64_t scaled = position * newSize;
            // Integer division cuts towards zero, so a negative remainder takes one more off: -12
            // / 10 is -1, but its floor is -2.
            return scaled / oldSize - (scaled % oldSize < 0);
        };
        const std::int64_t begin = -floor(-first);
        // The end can fall before the beginning when no whole pixel fits. First 3 and length 1,
        // from 10 to 4, give begin 2 and end 1, which becomes length 0 instead of -1.
        return std::pair(static_cast<int>(begin),
                         static_cast<int>(std::max<std::int64_t>(floor(first + length) - begin, 0)));
    };
    const auto [x, width] = move(rect.GetX(), rect.GetWidth(), from.GetWidth(), to.GetWidth());
    const auto [y, height] = move(rect.GetY(), rect.GetHeight(), from.GetHeight(), to.GetHeight());
    return {x, y, width, height};
}

// An empty rectangle is no part, wherever it lies.
bool IsPartOf(const Rect& rect, const Size& size)
{
    return rect.GetSize().Min() > 0 && Rect::FromSize(size).Includes(rect);
}

/// A resampler that can make the part of the output.
std::optional<Resampler> PrepareBinning(const Size& inputSize, const Size& outputSize, const Rect& outputROI,
                                        const char* function)
{
    // All failures report the same code and differ only in their text.
    const auto fail = [&](const char* message) {
        constexpr int sizeError = -6;
        return FailFmt<std::nullopt>(message, function, sizeError);
    };
    const auto isEmpty = [](const Size& size) { return size.GetWidth() < 1 || size.GetHeight() < 1; };
    if (isEmpty(inputSize) || isEmpty(outputSize))
        return fail("{} : error in ippiResizeGetSize_32f with code {}");
    if (outputSize.GetWidth() > inputSize.GetWidth() || outputSize.GetHeight() > inputSize.GetHeight())
        return fail("{} : error in ippiResizeSuperInit_32f with code {}");
    // Checked last, when the output size is known to be valid, so that callers ask the resampler
    // only for regions inside the output.
    if (!IsPartOf(outputROI, outputSize)) return fail("{} : error in ippiResizeGetSrcRoi_32f with code {}");
    return Resampler(inputSize, outputSize, ResamplingKernel::Area, false);
}

/// The output needs the format of the input, and pixels where some are to be written.
bool CheckImages(const VYKImage& input, VYKImage& output, const Rect& outputROI, const char* function)
{
    if (!HasPixels(&input) || !HasPixels(&output))
        return FailFmt("{} : input and output must have pixels", function);
    if (output.GetSampleType() != input.GetSampleType() ||
        output.GetSampleLayout() != input.GetSampleLayout())
        return FailFmt("{} : input and output must have the same sample type and layout", function);
    // The comparison relies on the order of Placement: Apart and Same pass, while Exchanged,
    // Behind and Shifted fail.
    if (GetPlacement(output, input) > Placement::Same)
        return FailFmt("{} : input and output overlap", function);
    return output.GetSubPixelData(outputROI) != nullptr;
}

}  // namespace

// Leaves outputROI as it was on failure. Success may still give an empty rectangle, when inputROI
// holds no whole output pixel.
bool ComputeDownSampleByBinningOutputROI(const Size& inputSize, const Size& outputSize, const Rect& inputROI,
                                         Rect& outputROI)
{
    if (!IsReduction(inputSize, outputSize, "Vyk::ComputeDownSampleByBinningOutputROI")) return false;
    outputROI = GetWholePixels(inputROI, inputSize, outputSize);
    return true;
}

namespace ip_ipp
{

// The resampler is built only to be asked for its region. On failure inputROI keeps its value.
bool ComputeDownSampleByBinningInputROI(SampleType type, const Size& inputSize, const Size& outputSize,
                                        const Rect& outputROI, Rect& inputROI)
{
    constexpr const char* name = "Vyk::ip_ipp::ComputeDownSampleByBinningInputROI";
    if (type != kSampleType32f) return FailFmt("{} : unexpected sample type {}", name, type);
    const auto resampler = PrepareBinning(inputSize, outputSize, outputROI, name);
    if (resampler) inputROI = resampler->GetInputRegion(outputROI);
    return resampler.has_value();
}

bool DownSampleByBinning(const VYKImage& input, VYKImage& output, const Rect& outputROI)
{
    constexpr const char* worker = "Vyk::ip_ipp::DownSampleByBinning_32f";
    if (input.GetSampleType() != kSampleType32f)
        return FailFmt("{} : sample type not handled for ResizeSuperROI opening",
                       "Vyk::ip_ipp::DownSampleByBinning");
    const auto resampler = PrepareBinning(input.GetSize(), output.GetSize(), outputROI, worker);
    if (!resampler) return false;
    // The resampler reads this whole region, so it's not enough that the output rectangle fits.
    if (!input.GetValidRect().Includes(resampler->GetInputRegion(outputROI)))
        return FailFmt("{} : the input valid region don't contain the src ROI", worker);
    if (input.GetNbInterlacingChannels() != 1)
        return FailFmt("{} : only planar images are supported", worker);
    if (!CheckImages(input, output, outputROI, worker)) return false;
    for (int plane = 0; plane < input.GetNbChannels(); ++plane)
        resampler->Resize(kSampleType32f, GetPlane(input, plane), GetPlane(output, plane), outputROI);
    return true;
}

}  // namespace ip_ipp

namespace ip_cpp
{

// The sample type plays no part here.
bool ComputeDownSampleByBinningInputROI(SampleType, const Size& inputSize, const Size& outputSize,
                                        const Rect& outputROI, Rect& inputROI)
{
    if (!IsReduction(inputSize, outputSize, "Vyk::ip_cpp::ComputeDownSampleByBinningInputROI")) return false;
    // Inside the output, the region is what the resampler will read. Any other rectangle is only
    // scaled, and may end outside the input: with 4 output and 10 input pixels, x = 3 and width 2
    // become x = 8 and width 4.
    inputROI = IsPartOf(outputROI, outputSize)
                   ? Resampler(inputSize, outputSize, ResamplingKernel::Area, false).GetInputRegion(outputROI)
                   : GetWholePixels(outputROI, outputSize, inputSize);
    return true;
}

bool DownSampleByBinning(const VYKImage& input, VYKImage& output, const Rect& outputROI)
{
    constexpr const char* worker = "Vyk::ip_cpp::DownSampleByBinning_32f";
    if (input.GetSampleType() != kSampleType32f)
        return FailFmt("{} : sample type not handled for DownSampleByBinning",
                       "Vyk::ip_cpp::DownSampleByBinning");
    // Without channels there is nothing to write, so this succeeds before sizes and rectangles are
    // looked at.
    if (input.GetNbChannels() == 0) return true;
    Rect inputROI;
    // This step lets an outputROI outside the output pass. PrepareBinning refuses it at the
    // latest, before any pixel is written.
    if (!ComputeDownSampleByBinningInputROI(kSampleType32f, input.GetSize(), output.GetSize(), outputROI,
                                            inputROI))
        return FailFmt("{} : Failed computing input roi for downsampling", worker);
    if (!CheckImages(input, output, outputROI, worker)) return false;
    if (!input.GetSubPixelData(inputROI)) return false;
    VYK_PRECONDITION(input.GetNbChannels() == 1 && "Only images of one plane can be binned.");
    // Repeats the checks of type, size and memory, and also demands that the input region lies in
    // the valid rectangle.
    return ip_ipp::DownSampleByBinning(input, output, outputROI);
}

}  // namespace ip_cpp
}  // namespace Vyk
