#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/PixelProcessing/Conversion/DepthConversion.h>

#include "Core/CStyle/BufferRow.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/System/Vectorized.h"
#include "PixelProcessing/Conversion/SampleConversion.h"

#include <algorithm>

namespace
{

constexpr unsigned int kBitsOf16s = 15;

bool ConvertPlane(const ImageTools* tools, const VYKBuffer* input, VYKBuffer* output, int plane,
                  Vyk::SampleType from, Vyk::SampleType to)
{
    if (!tools || !input || !output || input->GetSize().Min() < 1 || input->GetWidth() > output->GetWidth() ||
        input->GetHeight() > output->GetHeight())
        return false;
    const Vyk::SampleConverter convert = Vyk::GetSampleConverter(from, to);
    for (int y = 0; y < input->GetHeight(); ++y)
        convert(Vyk::GetBufferRow<std::byte>(*input, y, plane),
                Vyk::GetBufferRow<std::byte>(*output, y, plane), input->GetWidth());
    return true;
}

bool ConvertPlanes(const ImageTools* tools, const VYKImage* input, VYKImage* output, Vyk::SampleType from,
                   Vyk::SampleType to)
{
    if (!tools || !input || !output) return false;
    const int planes = input->GetNbChannels();
    if (planes == 0 || output->GetNbChannels() < planes) return false;
    for (int plane = 0; plane < planes; ++plane)
        if (!ConvertPlane(tools, input, output, plane, from, to)) return false;
    return true;
}

/// The highest bits also fill the lowest ones, so that full scale stays full scale.
VYK_VECTORIZED void ScaleTo16s(std::uint16_t* samples, int count, int bits)
{
    const auto highest = static_cast<std::uint16_t>((1 << bits) - 1);
    const int missing = kBitsOf16s - bits;
    const int right = std::max(bits - missing, 0);
    const auto filled = static_cast<std::uint16_t>(bits > missing ? (1 << missing) - 1 : 0);
    for (int x = 0; x < count; ++x)
    {
        const std::uint16_t sample = std::min(samples[x], highest);
        samples[x] = static_cast<std::uint16_t>(sample << missing | (sample >> right & filled));
    }
}

void Keep(std::uint16_t*, int, int) {}

VYK_VECTORIZED void Halve(std::uint16_t* samples, int count, int)
{
    for (int x = 0; x < count; ++x)
        samples[x] >>= 1;
}

VYK_VECTORIZED void ScaleFrom16s(std::int16_t* samples, int count, int bits)
{
    const int surplus = kBitsOf16s - bits;
    const int half = (1 << surplus) >> 1;
    for (int x = 0; x < count; ++x)
        samples[x] = static_cast<std::int16_t>((std::max<int>(samples[x], 0) + half) >> surplus);
}

bool CanRescale(const char* function, const VYKBuffer& buffer, unsigned int bitCount, unsigned int maximum)
{
    if (bitCount < 1 || bitCount > maximum)
        return Vyk::FailFmt("{}: incorrect bitCount: {}.", function, bitCount);
    if (buffer.GetChannelBitCount() == 16) return true;
    return Vyk::FailFmt("{}: Image must have 16-bit channel.", function);
}

/// Calls rescale(samples, count, bits) for each row.
template <class Sample>
bool Rescale(const char* function, VYKBuffer& buffer, unsigned int bitCount,
             void (*rescale)(Sample*, int, int))
{
    const int count = buffer.GetWidth() * buffer.GetNbInterlacingChannels();
    for (int plane = 0; plane < buffer.GetNbChannels(); ++plane)
    {
        if (!buffer.GetChannelBufferAddress(plane))
            return Vyk::FailFmt("{}: Image buffer is NULL.", function);
        for (int y = 0; y < buffer.GetHeight(); ++y)
            rescale(Vyk::GetBufferRow<Sample>(buffer, y, plane), count, static_cast<int>(bitCount));
    }
    return true;
}

}  // namespace

bool ConvertBuffer16sTo8u(const ImageTools* tools, const VYKBuffer* input, VYKBuffer* output)
{
    return ConvertPlane(tools, input, output, 0, Vyk::kSampleType16s, Vyk::kSampleType8u);
}

bool ConvertBuffer8uTo16s(const ImageTools* tools, const VYKBuffer* input, VYKBuffer* output)
{
    return ConvertPlane(tools, input, output, 0, Vyk::kSampleType8u, Vyk::kSampleType16s);
}

bool ConvertImage16sTo8u(const ImageTools* tools, const VYKImage* input, VYKImage* output)
{
    return ConvertPlanes(tools, input, output, Vyk::kSampleType16s, Vyk::kSampleType8u);
}

bool ConvertImage8uTo16s(const ImageTools* tools, const VYKImage* input, VYKImage* output)
{
    return ConvertPlanes(tools, input, output, Vyk::kSampleType8u, Vyk::kSampleType16s);
}

bool ConvertImage(const ImageTools* tools, const VYKImage* input, VYKImage* output)
{
    if (!input || !output || input->GetChannelBitCount() == output->GetChannelBitCount()) return false;
    switch (input->GetChannelBitCount())
    {
        case 8: return ConvertImage8uTo16s(tools, input, output);
        case 16: return ConvertImage16sTo8u(tools, input, output);
        default: return false;
    }
}

bool ConvertBufferFromAnyTo16s(VYKBuffer& buffer, unsigned int bitCount)
{
    constexpr unsigned int kMostBits = 16;
    if (!CanRescale(__func__, buffer, bitCount, kMostBits)) return false;
    if (bitCount == kMostBits) return Rescale(__func__, buffer, bitCount, Halve);
    if (bitCount == kBitsOf16s) return Rescale<std::uint16_t>(__func__, buffer, bitCount, Keep);
    return Rescale(__func__, buffer, bitCount, ScaleTo16s);
}

bool ConvertBufferFrom16sToAny(VYKBuffer& buffer, unsigned int bitCount)
{
    return CanRescale(__func__, buffer, bitCount, kBitsOf16s) &&
           Rescale(__func__, buffer, bitCount, ScaleFrom16s);
}
