#pragma once

#include <Vyk/Core/CStyle/VYKBuffer.h>

#include "PixelProcessing/SamplePlane.h"

#include <tuple>

class VYKImage;

// What the operations on buffers and images share. They work where their first input has pixels, at the same
// coordinates in all operands, and check everything before they write. None of the checks logs.

namespace Vyk
{

/// Whether there is a buffer of a known format, with at least one pixel and the addresses of its planes.
bool HasPixels(const VYKBuffer* buffer);

/// Whether both have pixels, with as many samples side by side, and the other one has them wherever the input
/// has. It may be larger, and of another depth.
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

/// Where the first input has pixels. It finds those samples in each operand that covers the input.
class WorkArea
{
public:
    explicit WorkArea(const VYKBuffer& input);

    int width;  ///< samples of a row: those of all channels for an interlaced image
    int height;

    /// The area in one plane, as a buffer of its own.
    VYKBuffer GetView(const VYKBuffer& buffer, int plane = 0) const;

    template <class T>
    SamplePlane<const T> Read(const VYKBuffer& buffer, int plane = 0) const
    {
        return {static_cast<const T*>(GetFirstSample(buffer, plane)), GetStep(buffer)};
    }

    template <class T>
    SamplePlane<T> Write(VYKBuffer& buffer, int plane = 0) const
    {
        return {static_cast<T*>(GetFirstSample(buffer, plane)), GetStep(buffer)};
    }

private:
    static int GetStep(const VYKBuffer& buffer);
    void* GetFirstSample(const VYKBuffer& buffer, int plane) const;

    Rect rect_;
};

/// Gives the image pixels of the type wherever the model has them.
bool CreateLike(const VYKBuffer& model, SampleType type, VYKImage& image);

/// Copies all planes into a buffer of the same type, layout and size.
bool CopyPixels(const VYKBuffer* input, VYKBuffer* output);

/// One plane with the size and the coordinates of its image.
VYKBuffer GetChannelBuffer(const VYKBuffer& image, int plane);

/// Calls operation(plane, channel buffers...) with pointers for each plane of the input, until one call
/// fails. False at once when an image is null, or has no planes or fewer than the input.
template <class Operation, class... Images>
bool ForEachChannelBuffer(const Operation& operation, const VYKBuffer* input, Images*... others)
{
    if (!input || input->GetNbChannels() < 1 ||
        !((others && others->GetNbChannels() >= input->GetNbChannels()) && ...))
        return false;
    for (int plane = 0; plane < input->GetNbChannels(); ++plane)
    {
        std::tuple buffers{GetChannelBuffer(*input, plane), GetChannelBuffer(*others, plane)...};
        if (!std::apply([&](auto&... buffer) { return operation(plane, &buffer...); }, buffers)) return false;
    }
    return true;
}

}  // namespace Vyk
