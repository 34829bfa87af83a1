/*
 * Converts an image to another sample type and layout of the same size. The public functions check
 * pointers, sizes and layouts, then Convert pairs the channels of both buffers as views and leaves
 * the pixel work to ConvertChannels. Where source and target overlap in a way that a direct pass
 * cannot handle, the source is copied first. InterlacingImageToImage also creates the target,
 * after taking hold of the source.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Conversion/ImageFormatConversion.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Samples/LayoutInfo.h"
#include "PixelProcessing/Buffers/Operands.h"
#include "PixelProcessing/Conversion/ChannelView.h"
#include "PixelProcessing/Conversion/SampleConversion.h"
#include "PixelProcessing/Overlap.h"

#include <array>

using namespace Vyk;

namespace
{

constexpr const char* kName = "ConvertImageFormat";

/// Whether it has planes whose channels are known.
bool IsReadable(const VYKBuffer& buffer)
{
    const LayoutInfo* const layout = FindLayoutSilently(buffer.GetSampleLayout());
    // The views made later need a known layout, so a buffer must pass this test before it reaches
    // Convert.
    return layout && layout->family != LayoutFamily::RGBG && HasPlanesInEitherOrder(&buffer);
}

bool Fit(int from, int to)
{
    // Rows are the source's colour count and columns the target's, both from 0 to 4. One colour
    // goes to 1, 3 or 4, two go to 1 or 2, and three or four go to 3 or 4.
    constexpr bool fits[5][5] = {{},
                                 {false, true, false, true, true},
                                 {false, true, true, false, false},
                                 {false, false, false, true, true},
                                 {false, false, false, true, true}};
    return fits[from][to];
}

/// Converts what the source has.
bool Convert(const VYKBuffer& src, VYKBuffer& dst)
{
    const SampleType fromType = src.GetSampleType(), toType = dst.GetSampleType();
    const int from = src.GetNbColors(), to = dst.GetNbColors();
    if (fromType == kSampleType32s || toType == kSampleType32s || !Fit(from, to)) return false;
    // An empty source succeeds before the rectangles are compared, so the height used for turning
    // is at least 1.
    if (src.GetSize().Min() < 1) return true;
    if (src.GetValidRect().IsEmpty() || !dst.GetValidRect().Includes(src.GetValidRect())) return false;

    const WorkArea area(src);
    const auto pixels = area.GetPixels(src);
    const auto target = area.GetPixels(dst);
    TargetChannels targets = ViewChannels(*target);
    // Row sizes of opposite sign mean that the rows run in opposite directions. Turning the
    // target's view pairs the first row of one with the matching row of the other.
    const bool isTurned = (src.GetRowByteSize() < 0) != (dst.GetRowByteSize() < 0);
    if (isTurned) TurnRound(targets, area.height);

    // A new fourth channel is the source's full scale, so it depends on the source type in 16x.
    constexpr std::uint16_t fullScale16x = 0x8000;
    const std::byte* full = fromType == kSampleType16x ? reinterpret_cast<const std::byte*>(&fullScale16x)
                                                       : OpaqueSample(fromType);
    std::array<std::byte, 4> missing{};
    // One sample is converted to the target's type ahead, as ConvertChannels copies the missing
    // sample unchanged.
    GetSampleConverter(fromType, toType)(full, missing.data(), 1);

    const auto convert = [&](const PixelData& source) {
        SourceChannels channels = ViewChannels(source);
        // The single plane stands in for the first three slots, so a grey source gives equal
        // colour channels. Only the local view changes.
        if (from == 1 && to > 1) channels.channels[1] = channels.channels[2] = channels.channels[0];
        ConvertChannels(channels, targets, missing.data(), source.Width(), source.Height());
        return true;
    };
    // In a turned conversion, writing one row can destroy a source row that is read later, so any
    // overlap needs a copy. With equal direction, overlaps up to exchanged planes work directly.
    const Placement worst = isTurned ? Placement::Apart : Placement::Exchanged;
    return GetPlacement(*target, *pixels) > worst ? WithCopy(*pixels, convert) : convert(*pixels);
}

bool Fail(const char* format) { return FailFmt(format, kName); }

}  // namespace

bool ConvertImageFormat(const VYKBuffer* src, VYKBuffer* dst)
{
    if (!src || !dst || src->GetSize() != dst->GetSize())
        return Fail("{} - different image sizes in image conversion");
    if (!IsReadable(*src)) return Fail("{} - Failed initializing interlacing parameters for input");
    if (!IsReadable(*dst)) return Fail("{} - Failed initializing interlacing parameters for output");
    return Convert(*src, *dst) || Fail("{} - failed interlacing buffers");
}

bool CopyInterlacingBufferToBuffer(const VYKBuffer* src, VYKBuffer* dst)
{
    // Takes only buffers of one channel on both sides and, unlike ConvertImageFormat, returns
    // false without a log message.
    return src && dst && src->GetSize() == dst->GetSize() && src->GetNbChannels() == 1 &&
           dst->GetNbChannels() == 1 && IsReadable(*src) && IsReadable(*dst) && Convert(*src, *dst);
}

bool InterlacingImageToImage(const VYKImage* src, VYKImage* dst, SampleType type, SampleLayout layout)
{
    if (!src || !dst) return false;
    const VYKMemoryImage source(*src);  // keeps the pixels when the target is the source
    // The source must be held before this call, which sets up the target anew. A virtual full
    // resolution rectangle is passed on only if the source has one.
    return VYKImage_Create(dst, source.GetSize(), type, layout,
                           source.IsVirtualFullRes() ? &source.GetVirtualFullResRect() : nullptr, "") &&
           ConvertImageFormat(&source, dst);
}

bool InterlacingImageToImage(const VYKImage* src, VYKImage* dst)
{
    // The target's present type and layout are used. Only dst is tested here, as it is read for
    // the arguments; the other overload tests src.
    return dst && InterlacingImageToImage(src, dst, dst->GetSampleType(), dst->GetSampleLayout());
}
