/*
 * Adds, subtracts, offsets and scales 8 and 16 bit planes, largely through the functions of
 * ImageTools. The image functions check that the planes correspond and run the buffer function on
 * each; the buffer functions check the operands and pick the tools' function by sample depth.
 * Constants that do not fit the parameter of such a function go to ComputeWide, a plain loop in 64
 * bits. An offset or scale that changes nothing becomes a copy, or no work at all in place.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/PixelProcessing/Buffers/BufferArithmetic.h>
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "PixelProcessing/Buffers/Operands.h"

#include <utility>

using namespace Vyk;

namespace
{

/// Whether the tools have a function for these operands.
bool CanCompute(const ImageTools* tools, const VYKBuffer* in, const VYKBuffer* other)
{
    return tools && Matches(other, in) && GetToolsType(*other) == GetToolsType(*in) &&
           (GetToolsType(*in) == kSampleType8u || GetToolsType(*in) == kSampleType16s);
}

// Two inputs and an output, then width and height, then the step of each in the same order.
template <class T>
using Combination = bool (ImageTools::*)(const T*, const T*, T*, int, int, int, int, int) const;

bool Combine(const ImageTools* tools, const VYKBuffer* in1, const VYKBuffer* in2, VYKBuffer* out,
             Combination<std::uint8_t> forBytes, Combination<std::int16_t> forWords)
{
    // Both other operands are held against the first, so its type and its work area can stand for
    // all three.
    if (!CanCompute(tools, in1, in2) || !CanCompute(tools, in1, out)) return false;
    const WorkArea area(*in1);
    const auto run = [&]<class T>(Combination<T> combine) {
        const auto a = area.Read<T>(*in1), b = area.Read<T>(*in2);
        const auto to = area.Write<T>(*out);
        return (tools->*combine)(a.first, b.first, to.first, area.width, area.height, a.step, b.step,
                                 to.step);
    };
    // The check above left only 8u and 16s, so whatever is not 8 bits deep is 16s.
    return HaveDepth(8, in1) ? run(forBytes) : run(forWords);
}

template <class Function>
bool CombinePlanes(Function combine, const ImageTools* tools, const VYKImage* in1, const VYKImage* in2,
                   VYKImage* out)
{
    return HaveSamePlanes(in1, in2, out) &&
           ForEachChannelBuffer([&](int, const VYKBuffer* a, const VYKBuffer* b,
                                    VYKBuffer* to) { return combine(tools, a, b, to); },
                                in1, in2, out);
}

// The cast to the sample type does not check the range: callers must have made sure that the value
// fits.
template <class T>
bool ApplyConstant(const ImageTools& tools,
                   bool (ImageTools::*apply)(const T*, T*, T, unsigned int, int, int, int, int) const,
                   const VYKBuffer& in, VYKBuffer& out, int value, unsigned int shift)
{
    const WorkArea area(in);
    const auto from = area.Read<T>(in);
    const auto to = area.Write<T>(out);
    return (tools.*apply)(from.first, to.first, static_cast<T>(value), shift, area.width, area.height,
                          from.step, to.step);
}

// The overload for functions that change a plane in place. The signature of the member pointer
// decides between the two.
template <class T>
bool ApplyConstant(const ImageTools& tools,
                   bool (ImageTools::*apply)(T*, T, unsigned int, int, int, int) const, VYKBuffer& buffer,
                   int value, unsigned int shift)
{
    const WorkArea area(buffer);
    const auto plane = area.Write<T>(buffer);
    return (tools.*apply)(plane.first, static_cast<T>(value), shift, area.width, area.height, plane.step);
}

/// Calls apply with the constant of each plane.
template <class Apply>
bool ApplyConstants(Apply apply, const ImageTools* tools, const VYKBuffer* in, VYKBuffer* out,
                    const int* constants, unsigned int shift)
{
    if (!tools || !constants || !HaveSamePlanes(in, out)) return false;
    // An image without channels has no plane whose check could fail, so depth and size are
    // compared here instead. Tools and constants are required even then.
    if (in->GetNbChannels() == 0)
        return HaveDepth(in->GetChannelBitCount(), out) && in->GetSize() == out->GetSize() &&
               in->GetSize().Min() > 0;
    const auto applyToPlane = [&](int plane, const VYKBuffer* from, VYKBuffer* to) {
        return apply(tools, from, to, constants[plane], shift);
    };
    return ForEachChannelBuffer(applyToPlane, in, out);
}

/// For constants that the tools cannot take.
bool ComputeWide(const VYKBuffer& in, VYKBuffer& out, std::int64_t factor, std::int64_t offset,
                 unsigned int shift)
{
    // Keeps the shifts below defined. Nothing is lost: for 32 bit constants a shift of 62 already
    // brings every result to 0, as a larger one would.
    shift = std::min(shift, 62U);
    // Adds half the divisor so that the shift rounds to nearest; for a shift of 0 this is 0. With
    // factor 1, offset 301 and shift 1, a sample of 200 gives (200 + 301 + 1) >> 1 = 251.
    offset += std::int64_t{1} << shift >> 1;
    const WorkArea area(in);
    // The argument only carries the sample type; its value is not used.
    const auto run = [&]<class T>(T) {
        using Limits = std::numeric_limits<T>;
        const auto compute = [=](T sample, T& result) {
            // Computed in 64 bits and limited to the range of the sample type last, so large
            // results end at its bounds and do not wrap.
            result = static_cast<T>(
                std::clamp<std::int64_t>((sample * factor + offset) >> shift, Limits::min(), Limits::max()));
        };
        return ForEachSample(area.width, area.height, compute, area.Read<T>(in), area.Write<T>(out));
    };
    return HaveDepth(8, &in) ? run(std::uint8_t{}) : run(std::int16_t{});
}

// Bytes allow both signs up to 255, because a negative offset is passed as a magnitude to a
// separate subtracting function. Words take the signed value itself.
bool FitsAsOffset(const VYKBuffer& buffer, int offset)
{
    return HaveDepth(8, &buffer) ? offset >= -255 && offset <= 255 : std::in_range<std::int16_t>(offset);
}

}  // namespace

bool AbsoluteDifferenceBuffer(const ImageTools* tools, const VYKBuffer* in1, const VYKBuffer* in2,
                              VYKBuffer* out)
{
    return Combine(tools, in1, in2, out, &ImageTools::AbsoluteDifference8u,
                   &ImageTools::AbsoluteDifference16s);
}

bool AbsoluteDifferenceImage(const ImageTools* tools, const VYKImage* in1, const VYKImage* in2, VYKImage* out)
{
    return CombinePlanes(AbsoluteDifferenceBuffer, tools, in1, in2, out);
}

bool AddBuffer(const ImageTools* tools, const VYKBuffer* in1, const VYKBuffer* in2, VYKBuffer* out)
{
    return Combine(tools, in1, in2, out, &ImageTools::Add8u, &ImageTools::Add16s);
}

bool AddImage(const ImageTools* tools, const VYKImage* in1, const VYKImage* in2, VYKImage* out)
{
    return CombinePlanes(AddBuffer, tools, in1, in2, out);
}

bool SubstractBuffer(const ImageTools* tools, const VYKBuffer* in1, const VYKBuffer* in2, VYKBuffer* out)
{
    return Combine(tools, in1, in2, out, &ImageTools::Substract8u, &ImageTools::Substract16s);
}

bool SubstractImage(const ImageTools* tools, const VYKImage* in1, const VYKImage* in2, VYKImage* out)
{
    return CombinePlanes(SubstractBuffer, tools, in1, in2, out);
}

bool SubstractImage_To16s(const ImageTools* tools, const VYKImage* in1, const VYKImage* in2, VYKImage* out)
{
    // Inputs that are not 8 bits deep take the ordinary subtraction. From here on the tools are
    // not used.
    if (!HaveDepth(8, in1)) return SubstractImage(tools, in1, in2, out);
    if (!HaveDepth(8, in2) || !Matches(in2, in1) || !Matches(out, in1) ||
        GetToolsType(*out) != kSampleType16s || !HaveSamePlanes(in1, in2, out))
        return false;
    // Differences of bytes lie between -255 and 255, so the cast loses nothing: 10 - 200 is stored
    // as -190.
    const auto subtract = [](int a, int b, std::int16_t& difference) {
        difference = static_cast<std::int16_t>(a - b);
    };
    return ForEachSampleOfPlanes<const std::uint8_t, const std::uint8_t, std::int16_t>(subtract, in1, in2,
                                                                                       out);
}

bool OffsetBuffer(const ImageTools* tools, const VYKBuffer* in, VYKBuffer* out, int offset,
                  unsigned int scaleShift)
{
    // Comes before the type check, so a plain copy is not limited to the two types that the tools
    // compute. The tools must be given all the same.
    if (tools && offset == 0 && scaleShift == 0) return CopyPixels(in, out);
    if (!CanCompute(tools, in, out)) return false;
    if (!FitsAsOffset(*in, offset)) return ComputeWide(*in, *out, 1, offset, scaleShift);
    if (HaveDepth(16, in))
        return ApplyConstant(*tools, &ImageTools::AddConstant16s, *in, *out, offset, scaleShift);
    // An offset of -20 is subtracted as 20. The range check before it keeps the magnitude within a
    // byte.
    return ApplyConstant(*tools, offset < 0 ? &ImageTools::SubtractConstant8u : &ImageTools::AddConstant8u,
                         *in, *out, std::abs(offset), scaleShift);
}

bool OffsetBufferInPlace(const ImageTools* tools, VYKBuffer* buffer, int offset, unsigned int scaleShift)
{
    if (tools && HasPixels(buffer) && offset == 0 && scaleShift == 0) return true;
    if (!CanCompute(tools, buffer, buffer)) return false;
    // Source and target may be one buffer, since each result depends only on the sample at its own
    // place.
    if (!FitsAsOffset(*buffer, offset)) return ComputeWide(*buffer, *buffer, 1, offset, scaleShift);
    if (HaveDepth(16, buffer))
        return ApplyConstant(*tools, &ImageTools::AddConstant16sInPlace, *buffer, offset, scaleShift);
    return ApplyConstant(
        *tools, offset < 0 ? &ImageTools::SubtractConstant8uInPlace : &ImageTools::AddConstant8uInPlace,
        *buffer, std::abs(offset), scaleShift);
}

bool OffsetImage(const ImageTools* tools, const VYKMemoryImage* in, VYKMemoryImage* out, int offset,
                 unsigned int scaleShift)
{
    // Has room for the largest number of channels, so the lookup by plane index finds the same
    // offset for each.
    std::array<int, uiVYKImageNbChannelsMax> offsets;
    offsets.fill(offset);
    return OffsetImage(tools, in, out, offsets.data(), scaleShift);
}

bool OffsetImage(const ImageTools* tools, const VYKMemoryImage* in, VYKMemoryImage* out, const int* offsets,
                 unsigned int scaleShift)
{
    return ApplyConstants(OffsetBuffer, tools, in, out, offsets, scaleShift);
}

bool OffsetImageInPlace(const ImageTools* tools, VYKImage* image, int offset, unsigned int scaleShift)
{
    const auto add = [&](int, VYKBuffer* plane) {
        return OffsetBufferInPlace(tools, plane, offset, scaleShift);
    };
    // Without an offset and a shift this succeeds before the tools or the image are looked at.
    return (offset == 0 && scaleShift == 0) || ForEachChannelBuffer(add, image);
}

bool OffsetImageInPlace(const ImageTools* tools, VYKImage* image, const int* offsets, unsigned int scaleShift)
{
    const auto add = [&](int index, VYKBuffer* plane) {
        return OffsetBufferInPlace(tools, plane, offsets[index], scaleShift);
    };
    // The offsets are indexed by plane, so there must be one for each channel of the image.
    return offsets && ForEachChannelBuffer(add, image);
}

bool ScaleBuffer(const ImageTools* tools, const VYKBuffer* in, VYKBuffer* out, int factor,
                 unsigned int scaleShift)
{
    // A factor of two to the shift is a scale of 1. The limit on the shift comes first, because 1
    // << 31 and beyond do not fit an int.
    if (tools && scaleShift < 31 && factor == 1 << scaleShift) return CopyPixels(in, out);
    if (!CanCompute(tools, in, out)) return false;
    const bool isBytes = HaveDepth(8, in);
    // The multiplier for bytes is unsigned, so negative factors are refused, not clamped.
    if (isBytes && factor < 0) return false;

    int value = factor;
    unsigned int shift = scaleShift;
    // Halves factor and divisor together until the factor fits the sample type. For bytes, 384
    // with shift 8 becomes 192 with shift 7, still 1.5. An odd factor loses its lowest bit on the
    // way. If the shift runs out first, as for 300 with shift 0, the wide loop takes the original
    // factor and shift.
    for (; isBytes ? !std::in_range<std::uint8_t>(value) : !std::in_range<std::int16_t>(value);
         value >>= 1, --shift)
        if (shift == 0) return ComputeWide(*in, *out, factor, 0, scaleShift);
    return isBytes ? ApplyConstant(*tools, &ImageTools::MultiplyConstant8u, *in, *out, value, shift)
                   : ApplyConstant(*tools, &ImageTools::MultiplyConstant16s, *in, *out, value, shift);
}

bool ScaleImage(const ImageTools* tools, const VYKImage* in, VYKImage* out, const int* factors,
                unsigned int scaleShift)
{
    // Each plane decides by its own factor whether it is copied, scaled by the tools or computed
    // wide; the shift is common to all.
    return ApplyConstants(ScaleBuffer, tools, in, out, factors, scaleShift);
}
