/*
 * Holds the checks and address calculations that pixel operations share. The checks build on one
 * another, from usable plane addresses through non-empty rects to buffers that cover or match each
 * other, and they refuse null buffers. A WorkArea takes its rect from one input and then locates
 * the same pixels in other buffers, so those should first be checked to cover that input. Row
 * steps are computed in 64 bits but handed on as int, which the checks make possible.
 */
#include "PixelProcessing/Buffers/Operands.h"

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>

#include "Foundation/Log/FrameworkLog.h"
#include "PixelProcessing/Overlap.h"

#include <cstdlib>
#include <limits>

namespace Vyk
{

namespace
{

constexpr std::int64_t kLongestStep = std::numeric_limits<int>::max();

}  // namespace

bool HasPlanes(const VYKBuffer* buffer)
{
    if (buffer && buffer->GetRowByteSize() < 0)
        return FailFmt("Bottom-up bitmaps can only be converted and saved, not processed: the row size is {}",
                       buffer->GetRowByteSize());
    return HasPlanesInEitherOrder(buffer);
}

// Accepts negative row sizes too, where rows run towards lower addresses. Such a step must span a
// whole row, or rows would overlap. A positive row size shorter than a row passes, since
// GetRowStep widens it.
bool HasPlanesInEitherOrder(const VYKBuffer* buffer)
{
    const std::int64_t pixelSize = buffer ? buffer->GetChannelSampleByteSize() : 0;
    if (pixelSize < 1) return false;
    const std::int64_t step = buffer->GetRowByteSize(),
                       rowSize = buffer->GetValidRect().GetWidth() * pixelSize;
    if (rowSize > kLongestStep || (step < 0 && (-step < rowSize || -step > kLongestStep))) return false;
    for (int plane = 0; plane < buffer->GetNbChannels(); ++plane)
        if (!buffer->GetChannelBufferAddress(plane)) return false;
    // A VYKMemoryImage can also be asked whether its valid rect goes beyond its memory. For other
    // buffers the check ends with non-null addresses.
    const auto* const image = dynamic_cast<const VYKMemoryImage*>(buffer);
    return !image || !image->ExceedsMemory(image->GetValidRect());
}

bool HasPixels(const VYKBuffer* buffer)
{
    return HasPlanes(buffer) && buffer->GetSize().Min() > 0 && buffer->GetValidRect().GetSize().Min() > 0;
}

bool HasAllPixels(const VYKBuffer* buffer)
{
    return HasPixels(buffer) && buffer->GetValidRect() == Rect::FromSize(buffer->GetSize());
}

bool IsWithinSize(const VYKBuffer& buffer)
{
    return Rect::FromSize(buffer.GetSize()).Includes(buffer.GetValidRect());
}

// The order of arguments matters: the first buffer may be larger, as long as its valid rect
// includes that of the input. Covers adds the same number of interleaved channels, and Matches the
// same full size.
bool CoversInAnyLayout(const VYKBuffer* other, const VYKBuffer* input)
{
    return HasPixels(input) && HasPixels(other) && other->GetValidRect().Includes(input->GetValidRect());
}

bool Covers(const VYKBuffer* other, const VYKBuffer* input)
{
    return CoversInAnyLayout(other, input) &&
           other->GetNbInterlacingChannels() == input->GetNbInterlacingChannels();
}

bool Matches(const VYKBuffer* other, const VYKBuffer* input)
{
    return Covers(other, input) && other->GetSize() == input->GetSize();
}

// The 16-bit types are all reported as kSampleType16s, so that answer tells the sample size and
// not whether samples are signed.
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

int GetRowStep(const VYKBuffer& buffer)
{
    const std::int64_t step = buffer.GetRowByteSize(), pixelSize = buffer.GetChannelSampleByteSize();
    if (step < 0) return static_cast<int>(step);
    // This takes the larger of the stored row size and the bytes of a valid row, capped at the int
    // limit. With 100 pixels of 3 bytes, a row size of 0 gives 300 and one of 304 stays 304.
    return static_cast<int>(std::clamp(buffer.GetValidRect().GetWidth() * pixelSize, step, kLongestStep));
}

SourcePlane GetPlane(const VYKBuffer& buffer, int plane)
{
    return {buffer.GetChannelBufferAddress(plane), GetRowStep(buffer)};
}

TargetPlane GetPlane(VYKBuffer& buffer, int plane)
{
    return {buffer.GetChannelBufferAddress(plane), GetRowStep(buffer)};
}

// The width counts samples, not pixels: 100 pixels with 3 interleaved channels make 300. Code that
// works in whole pixels uses the rect instead.
WorkArea::WorkArea(const VYKBuffer& input)
    : width(input.GetValidRect().GetWidth() * input.GetNbInterlacingChannels()),
      height(input.GetValidRect().GetHeight()),
      rect_(input.GetValidRect())
{
}

// The view describes one plane of the area as a buffer of its own, with the area's first pixel as
// its origin. It points into the original memory, which must outlive it.
VYKBuffer WorkArea::GetView(const VYKBuffer& buffer, int plane) const
{
    VYKBuffer view(rect_.GetWidth(), height, buffer.GetSampleType(),
                   IsInterlaced(buffer) ? buffer.GetSampleLayout() : kSampleLayoutY, buffer.GetRowAlignment(),
                   GetRowStep(buffer));
    view.SetChannelBufferAddress(GetFirstSample(buffer, plane), 0);
    return view;
}

std::unique_ptr<PixelData> WorkArea::GetPixels(VYKBuffer& buffer) const
{
    // PixelData is given a positive step, so for a negative one the address moves to the last row,
    // the lowest in memory. Step -100 with 4 rows starts at -300 and goes on by 100, which
    // presents the rows in reverse order.
    const std::ptrdiff_t step = GetRowStep(buffer), start = step < 0 ? (height - 1) * step : 0;
    std::array<void*, uiVYKImageNbChannelsMax> planes{};
    for (int plane = 0; plane < buffer.GetNbChannels(); ++plane)
        planes[plane] = static_cast<std::byte*>(GetFirstSample(buffer, plane)) + start;
    return PixelData::CreateNoOwnership(planes.data(), buffer.GetNbChannels(), buffer.GetSampleType(),
                                        buffer.GetSampleLayout(), rect_.GetSize(),
                                        static_cast<int>(std::abs(step)));
}

std::unique_ptr<const PixelData> WorkArea::GetPixels(const VYKBuffer& buffer) const
{
    // The cast only lets both overloads share their code; the const result type still keeps
    // callers from writing.
    return GetPixels(const_cast<VYKBuffer&>(buffer));
}

// The offset is in bytes: a rect at (10, 2) with 3-byte pixels and a step of 304 begins 30 + 608 =
// 638 bytes after the plane's address. An absent plane stays null instead of gaining an offset.
void* WorkArea::GetFirstSample(const VYKBuffer& buffer, int plane) const
{
    const SourcePlane samples = GetPlane(buffer, plane);
    if (!samples.first) return nullptr;
    return const_cast<std::byte*>(samples.GetPixel<std::byte>(
        std::ptrdiff_t{rect_.GetX()} * buffer.GetChannelSampleByteSize(), rect_.GetY()));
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
    // The input's rect locates the pixels in both buffers, so output pixels outside it are not
    // part of the copy.
    const WorkArea area(*input);
    return ip_ipp::CopyPixelData(*area.GetPixels(*input), *area.GetPixels(*output));
}

// Tells whether planes can be processed in order without an output plane destroying an input plane
// that is still to be read. With 3 planes the pairs checked are 0-1, 0-2 and 1-2. A plane may
// overlap its own input, as equal indices are not compared, but exchanging the first and third
// planes in place is refused.
bool CanGoPlaneByPlane(const VYKBuffer& output, const VYKBuffer& input, int count)
{
    const auto getExtent = [](const VYKBuffer& buffer, int plane) {
        const WorkArea area(buffer);
        return area.Read<std::byte>(buffer, plane)
            .GetExtent(area.width, area.height, buffer.GetChannelBitCount() / 8);
    };
    for (int written = 0; written < count; ++written)
        for (int read = written + 1; read < count; ++read)
            if (!AreApart(getExtent(output, written), getExtent(input, read))) return false;
    return true;
}

VYKBuffer GetChannelBuffer(const VYKBuffer& image, int plane)
{
    VYKBuffer buffer;
    image.GetChannelBuffer(buffer, plane);
    return buffer;
}

}  // namespace Vyk
