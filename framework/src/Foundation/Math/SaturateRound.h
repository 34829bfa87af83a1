#pragma once

#include <cmath>
#include <limits>

namespace Vyk
{

// What is no number gives 0.

/// Rounds half away from zero.
template <class T>
T SaturateRound_T(float value)
{
    constexpr float lowest = std::numeric_limits<T>::min(), highest = std::numeric_limits<T>::max();
    if (value >= highest) return std::numeric_limits<T>::max();
    if (value <= lowest) return std::numeric_limits<T>::min();
    return std::isnan(value) ? T{0} : static_cast<T>(value < 0.0f ? value - 0.5f : value + 0.5f);
}

/// Also raises negative values to 0.
template <class T>
T SaturateRoundNonNegative_T(float value)
{
    // Selections instead of branches, so that loops over samples vectorise.
    constexpr float highest = std::numeric_limits<T>::max();
    const float raised = value > 0.0f ? value : 0.0f;
    return static_cast<T>(static_cast<int>((raised < highest ? raised : highest) + 0.5f));
}

}  // namespace Vyk
