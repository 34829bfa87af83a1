/*
 * Counts how often sample values occur in a plane, either for each byte value or in bins of equal
 * width. CountInBins clears the caller's histogram and finds rows through SamplePlane; one-byte
 * samples go through CountBytes first, so the bin is worked out once per value and not once per
 * sample.
 */
#pragma once

#include "PixelProcessing/SamplePlane.h"

#include <array>

namespace Vyk
{

/// How often each value occurs.
inline std::array<unsigned int, 256> CountBytes(const SamplePlane<const std::uint8_t>& plane, int width,
                                                int height)
{
    // Neighbours are often equal, and would wait for each other in one table.
    constexpr int ways = 4;
    std::array<std::array<unsigned int, 256>, ways> counts{};
    for (int y = 0; y < height; ++y)
    {
        const std::uint8_t* const row = plane.GetRow(y, width);
        std::ptrdiff_t x = 0;
        for (; x + ways <= width; x += ways)
            for (int way = 0; way < ways; ++way)
                ++counts[way][row[x + way]];
        // The last width % 4 samples go to table 0, which also receives the sums of the others
        // below.
        for (; x < width; ++x)
            ++counts[0][row[x]];
    }
    for (int way = 1; way < ways; ++way)
        for (int value = 0; value < 256; ++value)
            counts[0][value] += counts[way][value];
    return counts[0];
}

/// Counts samples from 0 to the type's highest value in bins of equal width.
template <class T>
bool CountInBins(const T* src, int width, int height, int binCount, unsigned int* histogram, int step,
                 bool countsNegative)
{
    if (!src || !histogram || binCount < 1) return false;
    std::fill_n(histogram, binCount, 0u);
    // One past the highest value, in 64 bits so that adding 1 can't overflow. Dividing by it keeps
    // the bin below binCount: for bytes and 64 bins, 255 * 64 / 256 = 63.
    constexpr std::int64_t end = std::int64_t{std::numeric_limits<T>::max()} + 1;
    const SamplePlane<const T> plane{src, step};
    if constexpr (sizeof(T) == 1)
    {
        const std::array<unsigned int, 256> counts = CountBytes(plane, width, height);
        for (std::int64_t value = 0; value < end; ++value)
            histogram[value * binCount / end] += counts[value];
    }
    else
        for (int y = 0; y < height; ++y)
        {
            const T* const row = plane.GetRow(y, width);
            // A negative sample is left out, or counted in bin 0 when countsNegative is set.
            for (int x = 0; x < width; ++x)
                if (row[x] >= 0 || countsNegative)
                    ++histogram[std::max<std::int64_t>(row[x], 0) * binCount / end];
        }
    return true;
}

}  // namespace Vyk
