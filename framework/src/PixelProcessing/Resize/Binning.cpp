#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Resize/Binning.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Math/FloatToInt.h"
#include "PixelProcessing/OpenCVHelpers.h"
#include "PixelProcessing/Resize/Resampler.h"

#include <algorithm>
#include <cmath>

#include <opencv2/imgproc.hpp>

namespace Vyk
{

namespace
{

/// New pixels for each old one.
struct Scale
{
    float x;
    float y;
};

std::optional<Scale> GetScale(const Size& inputSize, const Size& outputSize, const char* function)
{
    const Scale scale{static_cast<float>(outputSize.GetWidth()) / static_cast<float>(inputSize.GetWidth()),
                      static_cast<float>(outputSize.GetHeight()) / static_cast<float>(inputSize.GetHeight())};
    if (scale.x > 0 && scale.x <= 1 && scale.y > 0 && scale.y <= 1) return scale;
    LogErrorFmt("{}: invalid scale factors (x = {}, y = {})", function, scale.x, scale.y);
    return std::nullopt;
}

/// The whole pixels inside a rectangle whose coordinates are first moved to another scale.
template <class Move>
Rect GetWholePixels(const Rect& rect, const Move& moveX, const Move& moveY)
{
    const auto first = [](float position) { return TruncateToInt(std::ceil(position)); };
    const auto end = [](float position) { return TruncateToInt(std::floor(position)); };
    const int left = first(moveX(rect.GetX())), top = first(moveY(rect.GetY()));
    return {left, top, std::max(end(moveX(rect.GetX() + rect.GetWidth())) - left, 0),
            std::max(end(moveY(rect.GetY() + rect.GetHeight())) - top, 0)};
}

/// A resampler that can make the part of the output.
std::optional<Resampler> PrepareBinning(const Size& inputSize, const Size& outputSize, const Rect& outputROI,
                                        const char* function)
{
    const auto fail = [&](const char* message) {
        constexpr int sizeError = -6;
        LogErrorFmt(message, function, sizeError);
        return std::nullopt;
    };
    const auto isEmpty = [](const Size& size) { return size.GetWidth() < 1 || size.GetHeight() < 1; };
    if (isEmpty(inputSize) || isEmpty(outputSize))
        return fail("{} : error in ippiResizeGetSize_32f with code {}");
    if (outputSize.GetWidth() > inputSize.GetWidth() || outputSize.GetHeight() > inputSize.GetHeight())
        return fail("{} : error in ippiResizeSuperInit_32f with code {}");
    if (isEmpty(outputROI.GetSize()) ||
        !Rect(0, 0, outputSize.GetWidth(), outputSize.GetHeight()).Includes(outputROI))
        return fail("{} : error in ippiResizeGetSrcRoi_32f with code {}");
    return Resampler(inputSize, outputSize, ResamplingKernel::Area, false);
}

/// The output needs the format of the input, and pixels where some are to be written.
bool CheckOutput(const VYKImage& input, VYKImage& output, const Rect& outputROI, const char* function)
{
    if (output.GetSampleType() != input.GetSampleType() ||
        output.GetSampleLayout() != input.GetSampleLayout())
        return FailFmt("{} : input and output must have the same sample type and layout", function);
    return output.GetSubPixelData(outputROI) != nullptr;
}

}  // namespace

bool ComputeDownSampleByBinningOutputROI(const Size& inputSize, const Size& outputSize, const Rect& inputROI,
                                         Rect& outputROI)
{
    const auto scale = GetScale(inputSize, outputSize, "Vyk::ComputeDownSampleByBinningOutputROI");
    if (!scale) return false;
    const auto by = [](float factor) { return [factor](int position) { return position * factor; }; };
    outputROI = GetWholePixels(inputROI, by(scale->x), by(scale->y));
    return true;
}

namespace ip_ipp
{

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
    if (!input.GetValidRect().Includes(resampler->GetInputRegion(outputROI)))
        return FailFmt("{} : the input valid region don't contain the src ROI", worker);
    if (input.GetNbInterlacingChannels() != 1)
        return FailFmt("{} : only planar images are supported", worker);
    if (!CheckOutput(input, output, outputROI, worker)) return false;
    for (int plane = 0; plane < input.GetNbChannels(); ++plane)
        resampler->Resize(kSampleType32f, {input.GetChannelBufferAddress(plane), input.GetRowByteSize()},
                          {output.GetChannelBufferAddress(plane), output.GetRowByteSize()}, outputROI);
    return true;
}

}  // namespace ip_ipp

namespace ip_cpp
{

bool ComputeDownSampleByBinningInputROI(SampleType, const Size& inputSize, const Size& outputSize,
                                        const Rect& outputROI, Rect& inputROI)
{
    const auto scale = GetScale(inputSize, outputSize, "Vyk::ip_cpp::ComputeDownSampleByBinningInputROI");
    if (!scale) return false;
    const auto by = [](float factor) { return [factor](int position) { return position / factor; }; };
    inputROI = GetWholePixels(outputROI, by(scale->x), by(scale->y));
    return true;
}

bool DownSampleByBinning(const VYKImage& input, VYKImage& output, const Rect& outputROI)
{
    constexpr const char* worker = "Vyk::ip_cpp::DownSampleByBinning_32f";
    if (input.GetSampleType() != kSampleType32f)
        return FailFmt("{} : sample type not handled for DownSampleByBinning",
                       "Vyk::ip_cpp::DownSampleByBinning");
    if (input.GetNbChannels() == 0) return true;
    Rect inputROI;
    if (!ComputeDownSampleByBinningInputROI(kSampleType32f, input.GetSize(), output.GetSize(), outputROI,
                                            inputROI))
        return FailFmt("{} : Failed computing input roi for downsampling", worker);
    if (!CheckOutput(input, output, outputROI, worker)) return false;
    const auto from = input.GetSubPixelData(inputROI);
    const auto to = output.GetSubPixelData(outputROI);
    return from && to &&
           OpenCVHelpers::ResizePixelData(*from, *to, cv::INTER_AREA,
                                          CV_32FC(input.GetNbInterlacingChannels()));
}

}  // namespace ip_cpp
}  // namespace Vyk
