/*
 * Mixes two images sample by sample, either as a weighted sum in fixed-point integers or under the
 * control of an alpha buffer. The two constant-factor functions check sizes and depths, choose how
 * results are limited, and hand each plane to Blend, unless a plane can simply be copied. The two
 * filter functions pass a member function of ImageTools to BlendByAlpha, which checks that the
 * sample types agree with it and leaves the arithmetic to it.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/PixelProcessing/Buffers/BufferBlending.h>
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "Foundation/Log/FrameworkLog.h"
#include "PixelProcessing/Buffers/Operands.h"

using namespace Vyk;

namespace
{

// Fixed-point weights, where 1 << shift stands for one: with shift 8, the factors 192 and 64 mix
// three quarters of the first input with a quarter of the second.
struct Factors
{
    int first;
    int second;
    unsigned int shift;
};

/// Writes limit(weighted sum) for the first planes.
template <class Limit>
bool Blend(const VYKBuffer& in1, const VYKBuffer& in2, VYKBuffer& out, const Factors& factors,
           const Limit& limit)
{
    // A shift above 31 would be undefined for the 32-bit operands below, so it is refused before
    // half is computed.
    if (!Matches(&in2, &in1) || !Matches(&out, &in1) || factors.shift > 31) return false;
    const WorkArea area(in1);
    // Adding half the divisor makes the right shift round to nearest: with shift 8, a sum of 400
    // gives (400 + 128) >> 8 = 2 instead of 1. With shift 0 it is 0 and changes nothing.
    const int half = static_cast<int>(1U << factors.shift >> 1);
    return SwitchOnIntegerTypes(in1, out, [&]<class First, class To>() {
        return SwitchOnIntegerTypeLike<To>(in2, [&]<class Second>() {
            const auto blend = [=](int a, int b, To& result) {
                // The sum is held in an int, which bounds the factors usable with 16-bit samples.
                // To{} only tells limit which type to return.
                result = limit(To{}, (a * factors.first + b * factors.second + half) >> factors.shift);
            };
            return ForEachSample(area.width, area.height, blend, area.Read<First>(in1),
                                 area.Read<Second>(in2), area.Write<To>(out));
        });
    });
}

template <class T>
bool BlendByAlpha(const ImageTools* tools,
                  bool (ImageTools::*blend)(const T*, const T*, const std::uint8_t*, T*, int, int, int, int,
                                            int, int) const,
                  const VYKBuffer* in1, const VYKBuffer* in2, const VYKBuffer* alpha, VYKBuffer* out)
{
    if (!tools || !in1) return false;
    // Without an alpha buffer the second input replaces the first completely, and blending an
    // image with itself changes nothing, so both cases become a copy and skip the checks below.
    if (in1 == in2 || !alpha) return CopyPixels(in2, out);
    if (!Matches(in2, in1) || !Covers(alpha, in1) || !Covers(out, in1) || !HaveDepth(8, alpha)) return false;
    // T is fixed by the caller's member function, so the buffers must prove to hold that type
    // before they are read through it.
    constexpr SampleType type = sizeof(T) == 1 ? kSampleType8u : kSampleType16s;
    if (GetToolsType(*in1) != type || GetToolsType(*in2) != type || GetToolsType(*out) != type) return false;
    const WorkArea area(*in1);
    const auto a = area.Read<T>(*in1), b = area.Read<T>(*in2);
    const auto weights = area.Read<std::uint8_t>(*alpha);
    const auto to = area.Write<T>(*out);
    return (tools->*blend)(a.first, b.first, weights.first, to.first, area.width, area.height, a.step, b.step,
                           weights.step, to.step);
}

}  // namespace

bool BlendConstantFactorBuffer(const ImageTools* tools, const VYKImage* in1, const VYKImage* in2,
                               VYKImage* out, int factor1, int factor2, unsigned int shift, int low, int high)
{
    const bool isBytes = HaveDepth(8, in1, in2, out);
    if (!tools || (!isBytes && !HaveDepth(16, in1, in2, out))) return false;
    // An output without channels succeeds before sizes are compared.
    if (out->GetNbChannels() == 0) return true;
    if (in1->GetSize() != out->GetSize() || in2->GetSize() != out->GetSize())
        return FailFmt("BlendConstantFactorBufferTemplate<{}>::operator (): dimension mismatch",
                       isBytes ? "unsigned char" : "short");
    for (const VYKImage* in : {in1, in2})
        if (!HasPlanes(in)) return false;

    // Both limits are converted to the sample type before the comparison, so they have to lie
    // within its range: a high of 300 would become 44 for bytes.
    const auto limit = [=]<class T>(T, int sum) {
        const T lowest = static_cast<T>(low), highest = static_cast<T>(high);
        return sum < lowest ? lowest : static_cast<T>(std::min<int>(sum, highest));
    };
    // A gray image serves for each plane.
    const auto spread = [&](const VYKBuffer& in) {
        // Only this copy of the description is changed. For an output of three planes, planes 1
        // and 2 get the address of plane 0, so Blend reads the same gray samples three times.
        VYKBuffer planes = in;
        if (in.GetNbColors() > 1 || out->GetNbChannels() == 1) return planes;
        planes.SetSampleLayout(out->GetSampleLayout());
        for (int plane = 1; plane < out->GetNbChannels(); ++plane)
            planes.SetChannelBufferAddress(planes.GetChannelBufferAddress(0), plane);
        return planes;
    };
    const VYKBuffer first = spread(*in1), second = spread(*in2);
    return ForEachChannelBuffer(
        [&](int, VYKBuffer* to, const VYKBuffer* a, const VYKBuffer* b) {
            return Blend(*a, *b, *to, {factor1, factor2, shift}, limit);
        },
        out, &first, &second);
}

bool BlendConstantFactorImage(const ImageTools*, const VYKImage& in1, const VYKImage& in2,
                              const std::vector<int>& factors1, const std::vector<int>& factors2,
                              unsigned int shift, int low, int high, VYKImage& out)
{
    // The factors are indexed by plane further down, so both lists need exactly one entry per
    // channel.
    if (!HaveSamePlanes(&in1, &in2, &out) || std::ssize(factors1) != in1.GetNbChannels() ||
        factors2.size() != factors1.size() || !Matches(&in2, &in1) || !Matches(&out, &in1) ||
        !(HaveDepth(8, &in1, &in2, &out) || HaveDepth(16, &in1, &in2, &out)))
        return false;
    // Limiting happens in int and the result is then saturated to the sample type, so a low of -10
    // is harmless for bytes. Should low exceed high, high wins.
    const auto limit = [=]<class T>(T, int sum) { return Saturate<T>(std::min(std::max(low, sum), high)); };
    // The shift must stay below 31 because 1 << 31 does not fit a positive int. At shift 8 a
    // factor of 256 counts as one.
    const auto isOne = [shift](int factor) { return shift < 31 && factor == 1 << shift; };
    const auto blend = [&](int plane, const VYKBuffer* a, const VYKBuffer* b, VYKBuffer* to) {
        // Weights of zero and one leave a plane as it was, so it is copied; low and high apply
        // only to planes that go through Blend.
        if (factors1[plane] == 0 && isOne(factors2[plane])) return CopyPixels(b, to);
        if (factors2[plane] == 0 && isOne(factors1[plane])) return CopyPixels(a, to);
        return Blend(*a, *b, *to, {factors1[plane], factors2[plane], shift}, limit);
    };
    return ForEachChannelBuffer(blend, &in1, &in2, &out);
}

bool BlendFilterBuffer8u(const ImageTools* tools, const VYKBuffer* in1, const VYKBuffer* in2,
                         const VYKBuffer* alpha, VYKBuffer* out)
{
    // The output may not double as alpha, since its weights would be overwritten while blending.
    // In the 16-bit variant the depth checks rule this out, as alpha must have 8 bits there and
    // the output 16.
    return alpha != out && BlendByAlpha(tools, &ImageTools::BlendFilter8u, in1, in2, alpha, out);
}

bool BlendFilterBuffer16s(const ImageTools* tools, const VYKBuffer* in1, const VYKBuffer* in2,
                          const VYKBuffer* alpha, VYKBuffer* out)
{
    return BlendByAlpha(tools, &ImageTools::BlendFilter16s, in1, in2, alpha, out);
}
