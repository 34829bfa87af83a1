#pragma once

#include "PixelProcessing/SamplePlane.h"

namespace Vyk
{

/// Counts samples from 0 to the type's highest value in bins of equal width.
template <class T>
bool CountInBins(const T* src, int width, int height, int binCount, unsigned int* histogram, int step,
                 bool countsNegative)
{
    if (!src || !histogram || binCount < 1) return false;
    std::fill_n(histogram, binCount, 0u);
    constexpr std::int64_t end = std::int64_t{std::numeric_limits<T>::max()} + 1;
    const SamplePlane<const T> plane{src, step};
    for (int y = 0; y < height; ++y)
    {
        const T* const row = plane.GetRow(y, width);
        for (int x = 0; x < width; ++x)
            if (row[x] >= 0 || countsNegative)
                ++histogram[std::max<std::int64_t>(row[x], 0) * binCount / end];
    }
    return true;
}

}  // namespace Vyk
