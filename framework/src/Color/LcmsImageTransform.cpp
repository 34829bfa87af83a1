#include <Vyk/Core/VYKImage.h>
#include <Vyk/Foundation/ThreadPool.h>

#include "Color/LcmsFormat.h"
#include "Color/LcmsRow.h"
#include "Color/LcmsTransform.h"
#include "Foundation/FrameworkLog.h"
#include "Foundation/FunctionName.h"

#include <algorithm>

#include <lcms2.h>

namespace
{

constexpr const char* kDoTransform = "VYKColorManagementTransformLCMS::DoTransform";

/// Pixels that are worth a job of their own.
constexpr std::int64_t kPixelsPerJob = 1 << 17;

bool Refuse(const char* function, const char* reason)
{
    Vyk::LogErrorFmt("{} - {}", function, reason);
    return false;
}

/// -1 for a layout without alpha.
int GetAlphaChannel(Vyk::SampleLayout layout)
{
    switch (layout)
    {
        case Vyk::kSampleLayoutYA_Planar:
        case Vyk::kSampleLayoutYA_Interlaced: return 1;
        case Vyk::kSampleLayoutRGBA_Planar:
        case Vyk::kSampleLayoutBGRA_Planar:
        case Vyk::kSampleLayoutRGBA_Interlaced:
        case Vyk::kSampleLayoutBGRA_Interlaced: return 3;
        default: return -1;
    }
}

/// Whether Little CMS would stay within the pixels.
bool HasPixelsOf(const Vyk::PixelData& image, Vyk::SampleType type, Vyk::SampleLayout layout)
{
    return image.NumBitsPerSample() == Vyk::GetNumBitsOfSampleType(type) &&
           image.NumBuffers() == Vyk::GetNumPlanesOfSampleLayout(layout) &&
           image.NumChannels() == Vyk::GetNumChannelsOfSampleLayout(layout);
}

template <class Sample>
void CopySamples(const std::byte* from, std::size_t fromStep, std::byte* to, std::size_t toStep, int count)
{
    for (int i = 0; i < count; ++i, from += fromStep, to += toStep)
        *reinterpret_cast<Sample*>(to) = *reinterpret_cast<const Sample*>(from);
}

struct ImageTransform
{
    cmsHTRANSFORM transform;
    const Vyk::PixelData& input;
    Vyk::PixelData& output;
    int inputAlpha;
    int outputAlpha;

    void Run(int firstRow, int endRow) const
    {
        const bool copiesAlpha = inputAlpha >= 0 && outputAlpha >= 0;
        const auto copySamples =
            input.NumBitsPerSample() == 8 ? &CopySamples<std::uint8_t> : &CopySamples<std::uint16_t>;

        // Both images may be the same memory: a pixel that grows would overwrite the next one.
        const bool grows = output.PixelStride() > input.PixelStride();
        LcmsRow inputRow(input, LcmsRow::NeedsCopy(input));
        LcmsRow outputRow(output, LcmsRow::NeedsCopy(output) || outputAlpha >= 0 || grows);
        for (int y = firstRow; y < endRow; ++y)
        {
            const std::byte* from = inputRow.Read(input, y);
            std::byte* to = outputRow.Begin(output, y);
            cmsDoTransform(transform, from, to, static_cast<cmsUInt32Number>(input.Width()));
            if (copiesAlpha)
                copySamples(from + inputRow.OffsetOf(inputAlpha), inputRow.Step(),
                            to + outputRow.OffsetOf(outputAlpha), outputRow.Step(), input.Width());
            outputRow.Write(output, y);
        }
    }
};

}  // namespace

bool VYKColorManagementTransformLCMS::HasFormats(Vyk::SampleType inputType, Vyk::SampleLayout inputLayout,
                                                 Vyk::SampleType outputType,
                                                 Vyk::SampleLayout outputLayout) const
{
    constexpr const char* name = "VYKColorManagementTransformLCMS::Transform";
    if (GetCMSImageType(inputType, inputLayout) != inputFormat_)
        return Refuse(name, "cannot transform input image with different pixel format");
    if (GetCMSImageType(outputType, outputLayout) != outputFormat_)
        return Refuse(name, "cannot transform output image with different pixel format");
    return true;
}

bool VYKColorManagementTransformLCMS::Transform(const Vyk::PixelData& input, Vyk::PixelData& output) const
{
    return IsReady() &&
           HasFormats(input.SampleType(), input.SampleLayout(), output.SampleType(), output.SampleLayout()) &&
           TransformPixelData(input, output);
}

bool VYKColorManagementTransformLCMS::Transform(const VYKImage& input, VYKImage& output) const
{
    return IsReady() &&
           HasFormats(input.GetSampleType(), input.GetSampleLayout(), output.GetSampleType(),
                      output.GetSampleLayout()) &&
           DoTransform(&input, &output);
}

bool VYKColorManagementTransformLCMS::DoTransform(const VYKImage* input, VYKImage* output) const
{
    const auto inputPixels = input ? input->GetPixelData() : nullptr;
    if (!inputPixels || !inputPixels->Buffer(0)) return Refuse(kDoTransform, "invalid input image");
    const auto outputPixels = output ? output->GetPixelData() : nullptr;
    if (!outputPixels || !outputPixels->Buffer(0)) return Refuse(kDoTransform, "invalid output image");
    if (!transform_) return Refuse(kDoTransform, "invalid internal transform");
    return TransformPixelData(*inputPixels, *outputPixels);
}

bool VYKColorManagementTransformLCMS::TransformPixelData(const Vyk::PixelData& input,
                                                         Vyk::PixelData& output) const
{
    if (input.Width() != output.Width()) return Refuse(kDoTransform, "invalid input image width");
    if (input.Height() != output.Height()) return Refuse(kDoTransform, "invalid input image height");
    if (!HasPixelsOf(input, inputSampleType_, inputSampleLayout_))
        return Refuse(kDoTransform, "cannot transform input image with different pixel format");
    if (!HasPixelsOf(output, outputSampleType_, outputSampleLayout_))
        return Refuse(kDoTransform, "cannot transform output image with different pixel format");

    const ImageTransform work{transform_, input, output, GetAlphaChannel(inputSampleLayout_),
                              GetAlphaChannel(outputSampleLayout_)};
    if (work.inputAlpha >= 0 && work.outputAlpha >= 0 &&
        (input.PixelStride() != output.PixelStride() ||
         input.NumBitsPerSample() != output.NumBitsPerSample()))
    {
        Vyk::LogErrorFmt(
            "{}:: input and output do not have same sample size, got {}(in) and {}(out) - cannot copy alpha "
            "channel",
            kDoTransform, input.PixelStride(), output.PixelStride());
        return false;
    }

    const std::int64_t pixels = std::int64_t{input.Width()} * input.Height();
    const int jobCount = static_cast<int>(std::min<std::int64_t>(pixels / kPixelsPerJob, input.Height()));
    Vyk::ThreadPool* pool = jobCount > 1 ? Vyk::ThreadPool::ExecutionThreadPool() : nullptr;
    if (!pool || pool->ManagesCurrentThread())
    {
        work.Run(0, input.Height());
        return true;
    }
    std::vector<std::function<bool()>> jobs;
    for (int job = 0; job < jobCount; ++job)
        jobs.emplace_back([&work, job, jobCount, height = std::int64_t{input.Height()}] {
            work.Run(static_cast<int>(height * job / jobCount),
                     static_cast<int>(height * (job + 1) / jobCount));
            return true;
        });
    return pool->ProcessHighestPriority(std::move(jobs));
}
