/*
 * Makes views of an image's planes by copying addresses, not pixels, so a view needs the memory of
 * the image it came from. GetSubBuffer does the pointer arithmetic for rectangles; HasMemory is
 * asked beforehand, because an image can be described as larger than the blocks it owns. The
 * WrapToVYKBuffer functions go the other way and describe existing pixels as a buffer.
 */
#include <Vyk/Core/CStyle/VYKBuffer.h>
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "PixelProcessing/Buffers/Operands.h"

#include <limits>

namespace
{

// A plain VYKBuffer doesn't know how much memory lies behind its addresses, so it passes; only a
// VYKMemoryImage can be checked.
bool HasMemory(const VYKBuffer& buffer, const Vyk::Rect& rect)
{
    const auto* const image = dynamic_cast<const VYKMemoryImage*>(&buffer);
    return !image || !image->ExceedsMemory(rect) ||
           Vyk::FailFmt("The image was made larger than its memory: {} x {}", image->GetWidth(),
                        image->GetHeight());
}

}  // namespace

VYKBuffer::~VYKBuffer() = default;

void VYKBuffer::SetChannelBufferAddress(void* address, unsigned int index)
{
    if (index < static_cast<unsigned int>(GetNbChannels())) planes_[index] = address;
}

void VYKBuffer::GetChannelBuffer(VYKBuffer& output, unsigned int channel) const
{
    VYKBuffer plane = *this;
    plane.planes_ = {};
    if (GetNbChannels() > 1) plane.SetSampleLayout(Vyk::kSampleLayoutY);
    // A channel out of range still replaces the output, with a buffer whose plane address is null.
    if (channel < static_cast<unsigned int>(GetNbChannels()) && HasMemory(*this, GetValidRect()))
        plane.planes_[0] = planes_[channel];
    output = plane;
}

bool VYKBuffer::GetSubBuffer(VYKBuffer* output, const Vyk::Rect& rect) const
{
    if (IsVirtualFullRes() && rect != rect.GetIntersection(GetVirtualFullResRect()))
        return Vyk::FailFmt(
            "{}: VirtualFullRes and BufferROI are different : requested : {} / real : {} / intersection : {}",
            VYK_FUNCTION, rect, GetVirtualFullResRect(), rect.GetIntersection(GetVirtualFullResRect()));
    if (!HasMemory(*this, rect)) return false;
    // A part of packed rows has gaps between its own.
    const int rowStep = Vyk::GetRowStep(*this);
    VYKBuffer part(rect.GetWidth(), rect.GetHeight(), GetSampleType(), GetSampleLayout(), GetRowAlignment(),
                   rowStep);
    // Plane addresses stand for pixel (0, 0) of the full image, so the same sum serves virtual
    // images too. With a sample size of 2, a row step of 256 and a rectangle at (8, 4), the offset
    // is 4 * 256 + 8 * 2 = 1040.
    const std::ptrdiff_t offset =
        std::ptrdiff_t{rect.GetY()} * rowStep + std::ptrdiff_t{rect.GetX()} * GetChannelSampleByteSize();
    for (int i = 0; i < GetNbChannels(); ++i)
        if (planes_[i]) part.planes_[i] = static_cast<std::byte*>(planes_[i]) + offset;
    *output = part;
    return true;
}

bool VYKBuffer::GetClippedSubBuffer(VYKBuffer* output, const Vyk::Rect& rect) const
{
    if (dynamic_cast<VYKImageLocal*>(output))
        return Vyk::FailFmt("{}: Cannot set VYKImageLocal images", VYK_FUNCTION);
    const Vyk::Rect fullRect = Vyk::Rect::FromSize(GetSize());
    Vyk::Rect clipped = rect;
    // In an image of 100 x 100, a rectangle of 20 x 20 at (90, 90) is cut to 10 x 10.
    if (!clipped.Clip(fullRect))
        return Vyk::FailFmt("{}: Could not Clip rect {} with full image rect {}", VYK_FUNCTION, rect,
                            fullRect);
    return GetSubBuffer(output, clipped);
}

std::unique_ptr<Vyk::PixelData> VYKBuffer::GetPixelData()
{
    if (!IsVirtualFullRes())
        return Vyk::PixelData::CreateNoOwnership(HasMemory(*this, GetValidRect()) ? planes_.data() : nullptr,
                                                 GetNbChannels(), GetSampleType(), GetSampleLayout(),
                                                 GetSize(), rowByteSize_);
    // The part is an ordinary buffer as large as the virtual rectangle, so the call below takes
    // the branch above and the recursion ends.
    VYKBuffer part;
    GetSubBuffer(&part, GetVirtualFullResRect());
    return part.GetPixelData();
}

std::unique_ptr<const Vyk::PixelData> VYKBuffer::GetPixelData() const
{
    return const_cast<VYKBuffer*>(this)->GetPixelData();
}

std::unique_ptr<Vyk::PixelData> VYKBuffer::GetSubPixelData(const Vyk::Rect& rect)
{
    if (!GetValidRect().Includes(rect))
        return Vyk::FailFmt<nullptr>(
            "{}: Cannot get sub-buffer because request ROI is not completely inside the valid data ROI of "
            "the image",
            VYK_FUNCTION);
    // GetSubBuffer's result is dropped below, so both of its reasons to refuse are ruled out here
    // and above.
    if (!HasMemory(*this, rect)) return nullptr;
    VYKBuffer part;
    GetSubBuffer(&part, rect);
    return part.GetPixelData();
}

std::unique_ptr<const Vyk::PixelData> VYKBuffer::GetSubPixelData(const Vyk::Rect& rect) const
{
    return const_cast<VYKBuffer*>(this)->GetSubPixelData(rect);
}

bool ShareSameBuffers(const VYKBuffer& first, const VYKBuffer& second)
{
    // Only the valid rectangles are compared, since a virtual image has no pixels elsewhere; an
    // image that yields no pixel data shares nothing.
    const auto firstPixels = first.GetSubPixelData(first.GetValidRect());
    const auto secondPixels = second.GetSubPixelData(second.GetValidRect());
    return firstPixels && secondPixels && Vyk::ShareSameBuffers(*firstPixels, *secondPixels);
}

bool WrapToVYKBuffer(Vyk::PixelData& pixelData, VYKBuffer& output)
{
    if (pixelData.IsInvalid())
        return Vyk::FailFmt("PixelData is invalid, thus cannot be wrapped into a VYKBuffer.");
    // The row alignment is the output's own, while the stride comes from the pixels as they
    // already lie in memory.
    VYKBuffer buffer(pixelData.Width(), pixelData.Height(), pixelData.SampleType(), pixelData.SampleLayout(),
                     output.GetRowAlignment(), pixelData.RowStride());
    for (int i = 0; i < pixelData.NumBuffers(); ++i)
        buffer.SetChannelBufferAddress(pixelData.Buffer(i), i);
    output = buffer;
    return true;
}

bool WrapToVYKBuffer(const Vyk::PixelData& pixelData, VYKBuffer& output)
{
    return WrapToVYKBuffer(const_cast<Vyk::PixelData&>(pixelData), output);
}

bool WrapToVYKBuffer(float* data, int width, int height, VYKBuffer& output)
{
    // Keeps the row size below within int: 536870911 floats make 2147483644 bytes, one more would
    // overflow.
    constexpr int widest = std::numeric_limits<int>::max() / static_cast<int>(sizeof(float));
    if (!data || width < 0 || width > widest || height < 0) return false;
    VYKBuffer buffer(width, height, Vyk::kSampleType32f, Vyk::kSampleLayoutY, output.GetRowAlignment(),
                     width * static_cast<int>(sizeof(float)));
    buffer.SetChannelBufferAddress(data, 0);
    output = buffer;
    return true;
}
