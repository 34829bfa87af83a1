#pragma once

#include "Foundation/System/Vectorized.h"
#include "PixelProcessing/Placement.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <limits>
#include <type_traits>

namespace Vyk
{

/// A plane as the image tools take it: its first sample and the bytes from one row to the next.
template <class T>
struct SamplePlane
{
    T* first;
    int step;

    /// Rows follow each other without gaps when the step is shorter than they are.
    T* GetRow(int y, int width) const
    {
        using Byte = std::conditional_t<std::is_const_v<T>, const std::byte, std::byte>;
        const auto length = static_cast<std::ptrdiff_t>(sizeof(T)) * width;
        return reinterpret_cast<T*>(reinterpret_cast<Byte*>(first) +
                                    y * std::max<std::ptrdiff_t>(step, length));
    }

    PlaneExtent GetExtent(int width, int height, std::int64_t sampleSize = sizeof(T)) const
    {
        return {first, sampleSize, width, height, std::max(std::int64_t{step}, width * sampleSize)};
    }
};

template <class Operation, class... T>
VYK_VECTORIZED void ApplyToRow(int width, Operation operation, T*... rows)
{
    for (std::ptrdiff_t x = 0; x < width; ++x)
        operation(rows[x]...);
}

/// Calls operation(samples...) for each place of planes of one size. False when there is no plane, or when
/// one that is written lies over other samples of one that is read.
template <class Operation, class... T>
bool ForEachSample(int width, int height, const Operation& operation, const SamplePlane<T>&... planes)
{
    if (!(planes.first && ...)) return false;
    const auto isDisturbed = [&]<class From>(const SamplePlane<From>& read) {
        const auto isChangedBy = [&]<class To>(const SamplePlane<To>& written) {
            return !std::is_const_v<To> && std::is_const_v<From> &&
                   GetPlacement(written.GetExtent(width, height), read.GetExtent(width, height)) ==
                       Placement::Shifted;
        };
        return (isChangedBy(planes) || ...);
    };
    if ((isDisturbed(planes) || ...)) return false;
    for (int y = 0; y < height; ++y)
        ApplyToRow(width, operation, planes.GetRow(y, width)...);
    return true;
}

/// Writes operation(sample).
template <class From, class To, class Operation>
bool TransformPlane(const From* src, To* dst, int width, int height, int srcStep, int dstStep,
                    const Operation& operation)
{
    return ForEachSample(
        width, height, [operation](From sample, To& result) { result = operation(sample); },
        SamplePlane<const From>{src, srcStep}, SamplePlane<To>{dst, dstStep});
}

/// The nearest sample.
template <class T>
[[gnu::always_inline]] inline T Saturate(int value)
{
    return static_cast<T>(
        std::clamp<int>(value, std::numeric_limits<T>::min(), std::numeric_limits<T>::max()));
}

}  // namespace Vyk
