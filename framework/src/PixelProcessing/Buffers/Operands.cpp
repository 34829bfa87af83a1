#include "PixelProcessing/Buffers/Operands.h"

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>

namespace Vyk
{

bool HasPixels(const VYKBuffer* buffer)
{
    if (!buffer || buffer->GetPixelByteSize() < 1 || buffer->GetSize().Min() < 1 ||
        buffer->GetValidRect().GetSize().Min() < 1)
        return false;
    for (int plane = 0; plane < buffer->GetNbChannels(); ++plane)
        if (!buffer->GetChannelBufferAddress(plane)) return false;
    return true;
}

bool Covers(const VYKBuffer* other, const VYKBuffer* input)
{
    return HasPixels(input) && HasPixels(other) &&
           other->GetNbInterlacingChannels() == input->GetNbInterlacingChannels() &&
           other->GetValidRect().Includes(input->GetValidRect());
}

bool Matches(const VYKBuffer* other, const VYKBuffer* input)
{
    return Covers(other, input) && other->GetSize() == input->GetSize();
}

SampleType GetToolsType(const VYKBuffer& buffer)
{
    switch (buffer.GetSampleType())
    {
        case kSampleType8u: return kSampleType8u;
        case kSampleType16s:
        case kSampleType16u:
        case kSampleType16x: return kSampleType16s;
        case kSampleType32f: return kSampleType32f;
        default: return kSampleTypeUnknown;
    }
}

WorkArea::WorkArea(const VYKBuffer& input)
    : width(input.GetValidRect().GetWidth() * input.GetNbInterlacingChannels()),
      height(input.GetValidRect().GetHeight()),
      rect_(input.GetValidRect())
{
}

VYKBuffer WorkArea::GetView(const VYKBuffer& buffer, int plane) const
{
    VYKBuffer view(rect_.GetWidth(), height, buffer.GetSampleType(),
                   IsInterlaced(buffer) ? buffer.GetSampleLayout() : kSampleLayoutY, buffer.GetRowAlignment(),
                   GetStep(buffer));
    view.SetChannelBufferAddress(GetFirstSample(buffer, plane), 0);
    return view;
}

/// Rows follow each other without gaps when the step is shorter than they are.
int WorkArea::GetStep(const VYKBuffer& buffer)
{
    return std::max(buffer.GetRowByteSize(),
                    buffer.GetValidRect().GetWidth() * buffer.GetChannelSampleByteSize());
}

void* WorkArea::GetFirstSample(const VYKBuffer& buffer, int plane) const
{
    auto* const origin = static_cast<std::byte*>(const_cast<void*>(buffer.GetChannelBufferAddress(plane)));
    if (!origin) return nullptr;
    return origin + (std::ptrdiff_t{rect_.GetY()} * GetStep(buffer) +
                     std::ptrdiff_t{rect_.GetX()} * buffer.GetChannelSampleByteSize());
}

bool CreateLike(const VYKBuffer& model, SampleType type, VYKImage& image)
{
    const Rect rect = model.GetValidRect();
    return VYKImage_Create(&image, model.GetSize(), type, model.GetSampleLayout(), &rect, "");
}

bool CopyPixels(const VYKBuffer* input, VYKBuffer* output)
{
    if (!Matches(output, input) || output->GetSampleType() != input->GetSampleType() ||
        output->GetSampleLayout() != input->GetSampleLayout())
        return false;
    const WorkArea area(*input);
    for (int plane = 0; plane < input->GetNbChannels(); ++plane)
        if (!ip_ipp::CopyPixelData(*area.GetView(*input, plane).GetPixelData(),
                                   *area.GetView(*output, plane).GetPixelData()))
            return false;
    return true;
}

VYKBuffer GetChannelBuffer(const VYKBuffer& image, int plane)
{
    VYKBuffer buffer;
    image.GetChannelBuffer(buffer, plane);
    return buffer;
}

}  // namespace Vyk
