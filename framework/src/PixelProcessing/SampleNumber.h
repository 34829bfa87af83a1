#pragma once

#include <Vyk/Foundation/Samples/SampleElement.h>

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

}  // namespace Vyk
