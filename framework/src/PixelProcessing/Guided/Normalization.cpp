/*
 * Converts between the samples of an image and a plain float buffer, and scales float pixels so
 * that they add up to 1. The two grayscale functions check the rectangle, let WithSamples find the
 * sample type and address, and pass these to a generic lambda. Float samples are copied as they
 * are, while 8u and 16s go through the image tools. Normalize works on its own, in place.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/PixelProcessing/Guided/Normalization.h>
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "PixelProcessing/Buffers/Operands.h"
#include "PixelProcessing/PixelRows.h"

#include <cstring>

namespace Vyk
{

namespace
{

/// Calls convert(first sample of the rectangle, step) with samples that are constant if the image is.
template <class Image, class Convert>
bool WithSamples(Image& image, const Rect& roi, const Convert& convert)
{
    // False stands for an image that cannot be used, just as for a conversion that failed.
    if (!HasPixels(&image) || IsInterlaced(image)) return false;
    const Rect valid = image.GetValidRect();
    const auto call = [&]<class T>() {
        using Sample = std::conditional_t<std::is_const_v<Image>, const T, T>;
        const SamplePlane<const T> plane = WorkArea(image).Read<T>(image);
        // The rectangle is in coordinates of the whole image, but the plane starts at the valid
        // rectangle. With valid pixels from (10, 20) on, a rectangle at (14, 23) starts in row 3
        // at sample 4.
        const T* const row = plane.GetRow(roi.GetTop() - valid.GetTop(), valid.GetWidth());
        // The cast gives back write access only if the image itself is not const, since Sample is
        // const otherwise.
        return convert(const_cast<Sample*>(row) + (roi.GetLeft() - valid.GetLeft()), plane.step);
    };
    if (image.GetChannelBitCount() == 32) return call.template operator()<float>();
    switch (GetToolsType(image))
    {
        case kSampleType8u: return call.template operator()<std::uint8_t>();
        case kSampleType16s: return call.template operator()<std::int16_t>();
        default: return false;
    }
}

bool CopyRows(const SamplePlane<const float>& from, const SamplePlane<float>& to, const Size& size)
{
    if (!from.first || !to.first) return false;
    // Source and target are the same buffer, so there is nothing to move.
    if (from.first == to.first) return true;
    const int width = size.GetWidth();
    // memmove allows the two rows to overlap.
    for (int y = 0; y < size.GetHeight(); ++y)
        std::memmove(to.GetRow(y, width), from.GetRow(y, width), sizeof(float) * width);
    return true;
}

template <class Operation>
void ForEachOfFirstChannel(PixelData& pixels, const Operation& operation)
{
    for (int y = 0; y < pixels.Height(); ++y)
    {
        const ChannelRow<float> row = ChannelRowOf<float>(pixels, 0, y);
        for (int x = 0; x < row.count; ++x)
            operation(row[x]);
    }
}

}  // namespace

bool NormalizeGrayscaleImage(const VYKImage& image, float* dst, const Rect& roi, int dstStep,
                             const ImageTools* tools)
{
    // WithSamples does not check the rectangle, so one that reaches beyond the valid pixels would
    // address foreign memory.
    if (!image.GetValidRect().Includes(roi))
        return FailFmt("{}{} : invalid input ROI", VYK_FUNCTION, __LINE__);
    if (!tools) tools = GetImageToolsInstance();
    return WithSamples(image, roi, [&]<class T>(const T* src, int srcStep) {
        // The choice is made at compile time, so the tools are not asked for a version that takes
        // float samples.
        if constexpr (std::is_same_v<T, float>)
            return CopyRows({src, srcStep}, {dst, dstStep}, roi.GetSize());
        else
            return tools->Normalize(src, dst, roi.GetWidth(), roi.GetHeight(), srcStep, dstStep);
    });
}

// The way back: the image is the target, and only the rectangle in it is written. The source
// starts with the first sample of the rectangle, not of the image.
bool NormalizeInverseGrayscaleImage(const float* src, VYKImage& image, const Rect& roi, int srcStep,
                                    const ImageTools* tools)
{
    if (!image.GetValidRect().Includes(roi))
        return FailFmt("{}{} : invalid input ROI", VYK_FUNCTION, __LINE__);
    if (!tools) tools = GetImageToolsInstance();
    return WithSamples(image, roi, [&]<class T>(T* dst, int dstStep) {
        if constexpr (std::is_same_v<T, float>)
            return CopyRows({src, srcStep}, {dst, dstStep}, roi.GetSize());
        else
            return tools->NormalizeInverse(src, dst, roi.GetWidth(), roi.GetHeight(), srcStep, dstStep);
    });
}

// Divides the first channel by its sum: 1, 2, 1 becomes 0.25, 0.5, 0.25. Other channels stay as
// they are. Empty pixels or another type than 32f give false.
bool Normalize(PixelData& pixels)
{
    if (pixels.IsInvalid() || pixels.Size().Min() < 1 || pixels.SampleType() != kSampleType32f) return false;
    double sum = 0;  // a float stops growing after 2^24 equal samples
    ForEachOfFirstChannel(pixels, [&](float sample) { sum += sample; });
    // Samples that add up to 0 cannot be scaled to 1. They stay unchanged, and this counts as
    // success.
    if (sum != 0)
        ForEachOfFirstChannel(pixels, [sum](float& sample) { sample = static_cast<float>(sample / sum); });
    return true;
}

}  // namespace Vyk
