#pragma once

#include <Vyk/Foundation/Samples/SampleElement.h>

#include "Foundation/System/Vectorized.h"

#include <algorithm>
#include <bit>
#include <cstddef>
#include <type_traits>

namespace Vyk
{

template <class T>
constexpr bool kIsFraction = std::is_same_v<T, float> || std::is_same_v<T, VYKFloat16>;

/// The sample as a number to calculate with, on its own scale.
template <class T>
[[gnu::always_inline]] constexpr auto ToNumber(T sample)
{
    if constexpr (std::is_same_v<T, VYKPixel16x>)
        return sample.bits;
    else if constexpr (std::is_same_v<T, VYKFloat16>)
        return DecodeFloat16(sample);
    else
        return sample;
}

/// Whether all samples are numbers below infinity.
VYK_VECTORIZED inline bool AreFinite(const float* samples, std::ptrdiff_t count)
{
    constexpr std::int32_t infinite = 0x7F800000;
    std::int32_t largest = 0;
    for (std::ptrdiff_t i = 0; i < count; ++i)
        largest = std::max(largest, std::bit_cast<std::int32_t>(samples[i]) & infinite);
    return largest != infinite;
}

}  // namespace Vyk
