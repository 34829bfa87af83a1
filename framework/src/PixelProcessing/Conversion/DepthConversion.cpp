/*
 * Changes the bit depth of integer samples in two ways. The functions with separate input and
 * output convert between 8 and 16 bits through a sample converter, plane by plane for images, and
 * need the tools pointer to be set. The two functions for any bit count work in place on 16-bit
 * buffers: CanRescale checks the count and the buffer, then Rescale runs a row function over the
 * planes in bands. Those row functions map between the given number of bits and the 15 bits of a
 * non-negative 16-bit signed sample.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/PixelProcessing/Conversion/DepthConversion.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/System/Vectorized.h"
#include "Foundation/Threads/RowBands.h"
#include "PixelProcessing/Buffers/Operands.h"
#include "PixelProcessing/Conversion/SampleConversion.h"

#include <algorithm>

namespace
{

// The sign bit is left out, so the range is 0 to 32767.
constexpr unsigned int kBitsOf16s = 15;

bool IsInteger(const VYKBuffer& buffer)
{
    return Vyk::SwitchOnIntegerType(buffer, []<class>() { return true; });
}

/// Converts the first plane.
bool Convert(const ImageTools* tools, const VYKBuffer* input, int inputBits, VYKBuffer* output,
             int outputBits)
{
    // All conditions are tested before any pixel is written, so a refused pair leaves the output
    // as it was.
    if (!tools || !Vyk::HaveDepth(inputBits, input) || !Vyk::HaveDepth(outputBits, output) ||
        !Vyk::Covers(output, input) || !Vyk::HaveSameOrder(*input, *output) || !IsInteger(*input) ||
        !IsInteger(*output))
        return false;
    const Vyk::WorkArea area(*input);
    const auto from = area.Read<std::byte>(*input);
    const auto to = area.Write<std::byte>(*output);
    // Rows go straight from input to output without a copy, so a shifted overlap would overwrite
    // samples still to be read. The extents use each side's own pixel size, 2 bytes for 16 bits
    // and 1 for 8.
    if (Vyk::GetPlacement(to.GetExtent(area.width, area.height, outputBits / 8),
                          from.GetExtent(area.width, area.height, inputBits / 8)) == Vyk::Placement::Shifted)
        return false;
    const Vyk::SampleConverter convert =
        Vyk::GetSampleConverter(input->GetSampleType(), output->GetSampleType());
    for (int y = 0; y < area.height; ++y)
        convert(from.GetRow(y, 0), to.GetRow(y, 0), area.width);
    return true;
}

bool ConvertPlanes(const ImageTools* tools, const VYKImage* input, int inputBits, VYKImage* output,
                   int outputBits)
{
    const auto convert = [&](int, const VYKBuffer* from, VYKBuffer* to) {
        return Convert(tools, from, inputBits, to, outputBits);
    };
    return Vyk::ForEachChannelBuffer(convert, input, output);
}

/// The highest bits also fill the lowest ones, so that full scale stays full scale.
VYK_VECTORIZED void ScaleTo16s(std::uint16_t* samples, int count, int bits)
{
    // With 8 bits, highest is 255, missing 7, right 1 and filled 127. The sample 255 gives 32640 |
    // 127 = 32767, and 128 gives 16384 | 64 = 16448.
    const auto highest = static_cast<std::uint16_t>((1 << bits) - 1);
    const int missing = kBitsOf16s - bits;
    const int right = std::max(bits - missing, 0);
    const auto filled = static_cast<std::uint16_t>(bits > missing ? (1 << missing) - 1 : 0);
    for (int x = 0; x < count; ++x)
    {
        // Without this limit, stray bits above the given count would be shifted beyond the 15-bit
        // range.
        const std::uint16_t sample = std::min(samples[x], highest);
        samples[x] = static_cast<std::uint16_t>(sample << missing | (sample >> right & filled));
    }
}

// Samples of 15 bits have the right scale already; passing this to Rescale still makes its check
// for planes.
void Keep(std::uint16_t*, int, int) {}

// The samples are taken as unsigned, so the top bit is part of the value: 65535 becomes 32767.
VYK_VECTORIZED void Halve(std::uint16_t* samples, int count, int)
{
    for (int x = 0; x < count; ++x)
        samples[x] >>= 1;
}

template <class T>
VYK_VECTORIZED void ScaleFrom16s(T* samples, int count, int bits)
{
    // Half a step is added to round to the nearest: with 8 bits the surplus is 7 and half is 64,
    // so 200 gives 264 >> 7 = 2. With 15 bits both are 0. Negative samples become 0 first.
    const int surplus = kBitsOf16s - bits;
    const int half = (1 << surplus) >> 1;
    for (int x = 0; x < count; ++x)
        samples[x] = static_cast<T>((std::max<int>(samples[x], 0) + half) >> surplus);
}

// The bounds on bitCount also keep the shift counts of the row functions from going negative.
bool CanRescale(const char* function, const VYKBuffer& buffer, unsigned int bitCount, unsigned int maximum)
{
    if (bitCount < 1 || bitCount > maximum)
        return Vyk::FailFmt("{}: incorrect bitCount: {}.", function, bitCount);
    if (buffer.GetChannelBitCount() == 16 && IsInteger(buffer)) return true;
    return Vyk::FailFmt("{}: Image must have 16-bit channel.", function);
}

/// Calls rescale(samples, count, bits) for each row.
template <class Sample>
bool Rescale(const char* function, VYKBuffer& buffer, unsigned int bitCount,
             void (*rescale)(Sample*, int, int))
{
    constexpr std::int64_t kSamplesPerBand = 1 << 19;
    const Vyk::WorkArea area(buffer);
    // The product is formed in 64 bits. 4000 by 3000 pixels give 22 bands, and an image of fewer
    // than 524288 pixels gives 0.
    const auto bandCount = static_cast<int>(std::int64_t{area.width} * area.height / kSamplesPerBand);
    if (!Vyk::HasPlanes(&buffer)) return Vyk::FailFmt("{}: Image buffer is NULL.", function);
    // Planes are rescaled in place one after another, so a failure leaves the earlier ones already
    // changed.
    for (int plane = 0; plane < buffer.GetNbChannels(); ++plane)
    {
        const auto samples = area.Write<Sample>(buffer, plane);
        const auto rescaleRows = [&](int first, int end) {
            for (int y = first; y < end; ++y)
                rescale(samples.GetRow(y, area.width), area.width, static_cast<int>(bitCount));
            return true;
        };
        if (!Vyk::ProcessRowBands(area.height, bandCount, rescaleRows)) return false;
    }
    return true;
}

}  // namespace

bool ConvertBuffer16sTo8u(const ImageTools* tools, const VYKBuffer* input, VYKBuffer* output)
{
    return Convert(tools, input, 16, output, 8);
}

bool ConvertBuffer8uTo16s(const ImageTools* tools, const VYKBuffer* input, VYKBuffer* output)
{
    return Convert(tools, input, 8, output, 16);
}

bool ConvertImage16sTo8u(const ImageTools* tools, const VYKImage* input, VYKImage* output)
{
    return ConvertPlanes(tools, input, 16, output, 8);
}

bool ConvertImage8uTo16s(const ImageTools* tools, const VYKImage* input, VYKImage* output)
{
    return ConvertPlanes(tools, input, 8, output, 16);
}

bool ConvertImage(const ImageTools* tools, const VYKImage* input, VYKImage* output)
{
    // Only the input's depth chooses the direction. An input that is neither 8 nor 16 bits deep
    // takes the second branch, where Convert refuses it.
    return Vyk::HaveDepth(8, input) ? ConvertImage8uTo16s(tools, input, output)
                                    : ConvertImage16sTo8u(tools, input, output);
}

bool ConvertBufferFromAnyTo16s(VYKBuffer& buffer, unsigned int bitCount)
{
    constexpr unsigned int kMostBits = 16;
    if (!CanRescale(__func__, buffer, bitCount, kMostBits)) return false;
    // The full 16 bits need one bit less, not more, so this case cannot go through ScaleTo16s.
    if (bitCount == kMostBits) return Rescale(__func__, buffer, bitCount, Halve);
    if (bitCount == kBitsOf16s) return Rescale<std::uint16_t>(__func__, buffer, bitCount, Keep);
    return Rescale(__func__, buffer, bitCount, ScaleTo16s);
}

bool ConvertBufferFrom16sToAny(VYKBuffer& buffer, unsigned int bitCount)
{
    return CanRescale(__func__, buffer, bitCount, kBitsOf16s) &&
           Vyk::SwitchOnIntegerTypeLike<std::int16_t>(buffer, [&, function = __func__]<class T>() {
               return Rescale(function, buffer, bitCount, ScaleFrom16s<T>);
           });
}
