#pragma once

#include <Vyk/Core/CStyle/VYKBuffer.h>

#include "PixelProcessing/PlaneAddress.h"
#include "PixelProcessing/SamplePlane.h"

#include <tuple>
#include <type_traits>

class VYKImage;

// What the operations on buffers and images share. They work where their first input has pixels, at the same
// coordinates in all operands, and check everything before they write. Of the checks, only the refusal of
// bottom-up bitmaps logs.

namespace Vyk
{

/// Whether there is a buffer of a known format with the addresses of its planes. An image must also have
/// memory for all that it describes.
bool HasPlanes(const VYKBuffer* buffer);

/// The same for a buffer that may lie bottom-up: its row size is below 0, and its addresses are those of the
/// last row in memory.
bool HasPlanesInEitherOrder(const VYKBuffer* buffer);

/// The same with at least one pixel.
bool HasPixels(const VYKBuffer* buffer);

/// Whether it has them everywhere, not only in a rectangle.
bool HasAllPixels(const VYKBuffer* buffer);

/// Whether the rectangle that has pixels lies in the image. A margin around an image can reach beyond it.
bool IsWithinSize(const VYKBuffer& buffer);

/// Whether both have pixels, and the other one has them wherever the input has, in any format.
bool CoversInAnyLayout(const VYKBuffer* other, const VYKBuffer* input);

/// The same with as many samples side by side. The other one may be larger, and of another depth.
bool Covers(const VYKBuffer* other, const VYKBuffer* input);

/// The same for a buffer that must have the size of the input.
bool Matches(const VYKBuffer* other, const VYKBuffer* input);

/// Whether all are there and have samples of so many bits.
template <class... Buffers>
bool HaveDepth(int bits, const Buffers*... buffers)
{
    return ((buffers && buffers->GetChannelBitCount() == bits) && ...);
}

/// Whether all are there and have as many planes as the first.
template <class... Buffers>
bool HaveSamePlanes(const VYKBuffer* first, const Buffers*... others)
{
    return first && ((others && others->GetNbChannels() == first->GetNbChannels()) && ...);
}

/// Neighbouring samples of such a buffer belong to different channels, so it cannot be filtered.
inline bool IsInterlaced(const VYKBuffer& buffer) { return buffer.GetNbInterlacingChannels() > 1; }

/// Whether the samples that lie side by side in a pixel have the same order in both.
inline bool HaveSameOrder(const VYKBuffer& a, const VYKBuffer& b)
{
    return !IsInterlaced(a) || a.GetSampleLayout() == b.GetSampleLayout();
}

/// The type as which the image tools can work on the samples: 8u, 16s (for 16u and 16x too), 32f or unknown.
SampleType GetToolsType(const VYKBuffer& buffer);

/// Calls function.template operator()<T>() for integer samples of 8 or 16 bits; false for others.
template <class Function>
bool SwitchOnIntegerType(const VYKBuffer& buffer, const Function& function)
{
    switch (buffer.GetSampleType())
    {
        case kSampleType8u: return function.template operator()<std::uint8_t>();
        case kSampleType16s: return function.template operator()<std::int16_t>();
        case kSampleType16u:
        case kSampleType16x: return function.template operator()<std::uint16_t>();
        default: return false;
    }
}

/// The same for a buffer that must have the depth of Model.
template <class Model, class Function>
bool SwitchOnIntegerTypeLike(const VYKBuffer& buffer, const Function& function)
{
    return SwitchOnIntegerType(buffer, [&]<class T>() {
        if constexpr (sizeof(T) == sizeof(Model)) return function.template operator()<T>();
        return false;
    });
}

/// Calls function.template operator()<From, To>() for two buffers of integer samples of one depth.
template <class Function>
bool SwitchOnIntegerTypes(const VYKBuffer& input, const VYKBuffer& output, const Function& function)
{
    return SwitchOnIntegerType(input, [&]<class From>() {
        return SwitchOnIntegerTypeLike<From>(
            output, [&]<class To>() { return function.template operator()<From, To>(); });
    });
}

/// Bytes from one row to the next, below 0 in a bottom-up bitmap. Rows without a step follow each other
/// without gaps.
int GetRowStep(const VYKBuffer& buffer);

// A plane in the coordinates of its image. Only the rectangle that has pixels may be touched.

SourcePlane GetPlane(const VYKBuffer& buffer, int plane = 0);
TargetPlane GetPlane(VYKBuffer& buffer, int plane = 0);

/// Where the first input has pixels. It finds those samples in each operand that covers the input.
class WorkArea
{
public:
    explicit WorkArea(const VYKBuffer& input);

    int width;  ///< samples of a row: those of all channels for an interlaced image
    int height;

    /// The area in one plane, as a buffer of its own.
    VYKBuffer GetView(const VYKBuffer& buffer, int plane = 0) const;

    // The area in all planes, as it lies in memory: that of a bottom-up bitmap begins with its last row.

    std::unique_ptr<const PixelData> GetPixels(const VYKBuffer& buffer) const;
    std::unique_ptr<PixelData> GetPixels(VYKBuffer& buffer) const;

    template <class T>
    SamplePlane<const T> Read(const VYKBuffer& buffer, int plane = 0) const
    {
        return {static_cast<const T*>(GetFirstSample(buffer, plane)), GetRowStep(buffer)};
    }

    template <class T>
    SamplePlane<T> Write(VYKBuffer& buffer, int plane = 0) const
    {
        return {static_cast<T*>(GetFirstSample(buffer, plane)), GetRowStep(buffer)};
    }

private:
    void* GetFirstSample(const VYKBuffer& buffer, int plane) const;

    Rect rect_;
};

/// Gives the image pixels of the type wherever the model has them.
bool CreateLike(const VYKBuffer& model, SampleType type, VYKImage& image);

/// Copies all planes into a buffer of the same type, layout and size.
bool CopyPixels(const VYKBuffer* input, VYKBuffer* output);

/// One plane with the size and the coordinates of its image.
VYKBuffer GetChannelBuffer(const VYKBuffer& image, int plane);

/// Whether none of the output's first planes, once written, has changed a later one of the input.
bool CanGoPlaneByPlane(const VYKBuffer& output, const VYKBuffer& input, int count);

/// Calls operation(plane, channel buffers...) with pointers for each plane of the first image, until one call
/// fails. Images that are not const are written. False at once when an image is null, has no planes or fewer
/// than the first, or when a plane would be written before another is read in its place.
template <class Operation, class First, class... Images>
bool ForEachChannelBuffer(const Operation& operation, First* first, Images*... others)
{
    if (!HasPlanes(first) || first->GetNbChannels() < 1 ||
        !((HasPlanes(others) && others->GetNbChannels() >= first->GetNbChannels()) && ...))
        return false;
    const auto isIntact = [&]<class Input>(Input* input) {
        const auto isLeftBy = [&]<class Output>(Output* output) {
            return !std::is_const_v<Input> || std::is_const_v<Output> ||
                   CanGoPlaneByPlane(*output, *input, first->GetNbChannels());
        };
        return isLeftBy(first) && (isLeftBy(others) && ...);
    };
    if (!isIntact(first) || !(isIntact(others) && ...)) return false;
    for (int plane = 0; plane < first->GetNbChannels(); ++plane)
    {
        std::tuple buffers{GetChannelBuffer(*first, plane), GetChannelBuffer(*others, plane)...};
        if (!std::apply([&](auto&... buffer) { return operation(plane, &buffer...); }, buffers)) return false;
    }
    return true;
}

/// Calls operation(samples...) for each place of each plane, where the first image has pixels. T are the
/// types of the samples, const for those that are read.
template <class... T, class Operation, class... Images>
bool ForEachSampleOfPlanes(const Operation& operation, Images*... images)
{
    const auto apply = [&](int, auto*... planes) {
        const WorkArea area(*std::get<0>(std::tuple(planes...)));
        return ForEachSample(area.width, area.height, operation, area.Write<T>(*planes)...);
    };
    return ForEachChannelBuffer(apply, images...);
}

}  // namespace Vyk
