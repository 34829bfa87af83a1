#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/PixelProcessing/Conversion/ImageFormatConversion.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Samples/LayoutInfo.h"
#include "PixelProcessing/Conversion/ChannelView.h"
#include "PixelProcessing/Conversion/SampleConversion.h"

#include <array>
#include <optional>

using namespace Vyk;

namespace
{

constexpr const char* kName = "ConvertImageFormat";

/// The channels of a buffer in the order gray or red, green, blue, then alpha or the fourth one.
struct BufferChannels
{
    int count;
    ChannelView<std::byte> view;
};

std::optional<BufferChannels> Describe(const VYKBuffer& buffer)
{
    const LayoutInfo* layout = FindLayoutSilently(buffer.GetSampleLayout());
    const int sampleBytes = GetNumBitsOfSampleType(buffer.GetSampleType()) / 8;
    if (!layout || sampleBytes == 0 || layout->family == LayoutFamily::RGBG) return std::nullopt;

    const int step = layout->planar ? 1 : layout->channels;
    const std::ptrdiff_t rowStride = buffer.GetRowByteSize() / sampleBytes * sampleBytes;
    BufferChannels result{layout->channels, {buffer.GetSampleType(), step, rowStride, {}}};
    for (int channel = 0; channel < layout->channels; ++channel)
    {
        const void* plane = buffer.GetChannelBufferAddress(layout->planar ? channel : 0);
        if (!plane) return std::nullopt;
        result.view.channels[layout->slots[channel]] =
            static_cast<std::byte*>(const_cast<void*>(plane)) + (layout->planar ? 0 : channel * sampleBytes);
    }
    return result;
}

bool Fit(int from, int to)
{
    constexpr bool fits[5][5] = {{},
                                 {false, true, false, true, true},
                                 {false, true, true, false, false},
                                 {false, false, false, true, true},
                                 {false, false, false, true, true}};
    return fits[from][to];
}

bool Convert(const BufferChannels& from, const BufferChannels& to, int width, int height)
{
    const SampleType fromType = from.view.type;
    const SampleType toType = to.view.type;
    if (fromType == kSampleType32s || toType == kSampleType32s || !Fit(from.count, to.count)) return false;

    SourceChannels source{fromType, from.view.pixelStep, from.view.rowStride, {}};
    for (int slot = 0; slot < 4; ++slot)
        source.channels[slot] = from.view.channels[slot];
    if (from.count == 1 && to.count > 1) source.channels[1] = source.channels[2] = source.channels[0];

    // A new fourth channel is the source's full scale, so it depends on the source type in 16x.
    constexpr std::uint16_t fullScale16x = 0x8000;
    const std::byte* full = fromType == kSampleType16x ? reinterpret_cast<const std::byte*>(&fullScale16x)
                                                       : OpaqueSample(fromType);
    std::array<std::byte, 4> missing{};
    GetSampleConverter(fromType, toType)(full, missing.data(), 1);
    ConvertChannels(source, to.view, missing.data(), width, height);
    return true;
}

bool HaveSameSize(const VYKBuffer& first, const VYKBuffer& second)
{
    return first.GetWidth() == second.GetWidth() && first.GetHeight() == second.GetHeight();
}

bool Fail(const char* format) { return FailFmt(format, kName); }

}  // namespace

bool ConvertImageFormat(const VYKBuffer* src, VYKBuffer* dst)
{
    if (!HaveSameSize(*src, *dst)) return Fail("{} - different image sizes in image conversion");
    const std::optional<BufferChannels> from = Describe(*src);
    if (!from) return Fail("{} - Failed initializing interlacing parameters for input");
    const std::optional<BufferChannels> to = Describe(*dst);
    if (!to) return Fail("{} - Failed initializing interlacing parameters for output");
    if (!Convert(*from, *to, src->GetWidth(), src->GetHeight()))
        return Fail("{} - failed interlacing buffers");
    return true;
}

bool CopyInterlacingBufferToBuffer(const VYKBuffer* src, VYKBuffer* dst)
{
    if (!HaveSameSize(*src, *dst) || GetNumPlanesOfSampleLayout(src->GetSampleLayout()) != 1 ||
        GetNumPlanesOfSampleLayout(dst->GetSampleLayout()) != 1)
        return false;
    const std::optional<BufferChannels> from = Describe(*src);
    const std::optional<BufferChannels> to = Describe(*dst);
    return from && to && Convert(*from, *to, src->GetWidth(), src->GetHeight());
}

bool InterlacingImageToImage(const VYKImage* src, VYKImage* dst, SampleType type, SampleLayout layout)
{
    return VYKImage_Create(dst, src->GetWidth(), src->GetHeight(), type, layout, nullptr, "") &&
           ConvertImageFormat(src, dst);
}

bool InterlacingImageToImage(const VYKImage* src, VYKImage* dst)
{
    return InterlacingImageToImage(src, dst, dst->GetSampleType(), dst->GetSampleLayout());
}
