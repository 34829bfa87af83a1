#pragma once

#include <Vyk/Core/Pixels/PixelData.h>

#include "PixelProcessing/SamplePlane.h"

namespace Vyk
{

/// Source and destination of a filter of the image tools, which hands them on to those for images.
template <class T>
struct PlanePair
{
    const T* src;
    T* dst;
    int width;
    int height;
    int srcStep;
    int dstStep;

    /// Whether there are two buffers apart, with rows that begin on a sample.
    bool IsValid() const
    {
        const auto from = SamplePlane<const T>{src, srcStep}.GetExtent(width, height);
        const auto to = SamplePlane<T>{dst, dstStep}.GetExtent(width, height);
        return src && dst && src != dst && from.step % sizeof(T) == 0 && to.step % sizeof(T) == 0 &&
               AreApart(to, from);
    }

    bool HasRoomFor(int windowWidth, int windowHeight) const
    {
        return windowWidth <= width && windowHeight <= height;
    }

    const T* GetSourceRow(int y) const { return SamplePlane<const T>{src, srcStep}.GetRow(y, width); }
    T* GetTargetRow(int y) const { return SamplePlane<T>{dst, dstStep}.GetRow(y, width); }

    // The planes must not be empty.

    const PixelData WrapSource() const { return Wrap(const_cast<T*>(src), srcStep); }
    PixelData WrapTarget() const { return Wrap(dst, dstStep); }

    bool Copy() const
    {
        for (int y = 0; width > 0 && y < height; ++y)
            std::copy_n(GetSourceRow(y), width, GetTargetRow(y));
        return true;
    }

private:
    PixelData Wrap(void* first, int step) const
    {
        constexpr SampleType type = sizeof(T) == 1   ? kSampleType8u
                                    : sizeof(T) == 2 ? kSampleType16s
                                                     : kSampleType32f;
        const int stride = std::max(step, width * static_cast<int>(sizeof(T)));
        return {PixelData::NoOwnerShipTag(), &first, 1, type, kSampleLayoutY, width, height, stride};
    }
};

template <class T>
PlanePair(const T*, T*, int, int, int, int) -> PlanePair<T>;

}  // namespace Vyk
