/*
 * Limits samples to a range, or replaces them by one of two values depending on whether they lie
 * in it. The saturating functions all end in SaturateBuffer, which handles all planes itself.
 * ThresholdBuffer handles plane 0, and ThresholdImage calls it for each plane. Input and output
 * need the same depth but may differ in sign.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/PixelProcessing/Buffers/Thresholds.h>

#include "PixelProcessing/Buffers/Operands.h"

using namespace Vyk;

bool SaturateBuffer(const ImageTools* tools, const VYKBuffer* src, VYKBuffer* dst, int low, int high)
{
    if (!tools || !Matches(dst, src) || !HaveSamePlanes(src, dst)) return false;
    return SwitchOnIntegerTypes(*src, *dst, [&]<class From, class To>() {
        // The bounds are fitted to the output type first, so the cast below cannot overflow. For 8
        // bits, -20 to 300 becomes 0 to 255.
        const To lowest = Saturate<To>(low), highest = Saturate<To>(high);
        if (lowest > highest) return false;
        const auto limit = [=](int sample, To& result) {
            result = static_cast<To>(std::clamp<int>(sample, lowest, highest));
        };
        return ForEachSampleOfPlanes<const From, To>(limit, src, dst);
    });
}

bool SaturateBufferInPlace(const ImageTools* tools, VYKBuffer* buffer, int low, int high)
{
    return SaturateBuffer(tools, buffer, buffer, low, high);
}

bool SaturateImage(const ImageTools* tools, const VYKImage* src, VYKImage* dst, int low, int high)
{
    return SaturateBuffer(tools, src, dst, low, high);
}

bool SaturateImageInPlace(const ImageTools* tools, VYKImage* image, int low, int high)
{
    return SaturateBuffer(tools, image, image, low, high);
}

bool ThresholdBuffer8u(const ImageTools* tools, const VYKBuffer* src, VYKBuffer* dst, std::uint8_t low,
                       std::uint8_t high, std::uint8_t outsideValue, std::uint8_t insideValue)
{
    // Testing the source is enough, because ThresholdBuffer refuses an output of another depth.
    return HaveDepth(8, src) && ThresholdBuffer(tools, src, dst, low, high, outsideValue, insideValue);
}

bool ThresholdBuffer(const ImageTools* tools, const VYKBuffer* src, VYKBuffer* dst, int low, int high,
                     int outsideValue, int insideValue)
{
    if (!tools || !Covers(dst, src)) return false;
    const WorkArea area(*src);
    return SwitchOnIntegerTypes(*src, *dst, [&]<class From, class To>() {
        // The bounds take the type of the input and the two values that of the output. With bounds
        // 100 and 200, samples of 100 and 200 get the inside value and 99 the outside value.
        const From lowest = Saturate<From>(low), highest = Saturate<From>(high);
        const To outside = Saturate<To>(outsideValue), inside = Saturate<To>(insideValue);
        const auto decide = [=](From sample, To& result) {
            result = (sample >= lowest) & (sample <= highest) ? inside : outside;
        };
        return lowest <= highest &&
               ForEachSample(area.width, area.height, decide, area.Read<From>(*src), area.Write<To>(*dst));
    });
}

bool ThresholdImage(const ImageTools* tools, const VYKImage* src, VYKImage* dst, int low, int high,
                    int outsideValue, int insideValue)
{
    const auto decide = [&](int, const VYKBuffer* from, VYKBuffer* to) {
        return ThresholdBuffer(tools, from, to, low, high, outsideValue, insideValue);
    };
    // ForEachChannelBuffer alone would accept an output with more planes; HaveSamePlanes demands
    // equal numbers.
    return HaveSamePlanes(src, dst) && ForEachChannelBuffer(decide, src, dst);
}
