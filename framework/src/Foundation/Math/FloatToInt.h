#pragma once

#include <limits>

namespace Vyk
{

/// Cuts the fraction off. The language leaves it open what happens out of range; here the nearest integer
/// results.
inline int TruncateToInt(float value)
{
    constexpr float beyond = 2147483648.0f;
    if (value >= beyond) return std::numeric_limits<int>::max();
    if (value > -beyond) return static_cast<int>(value);
    return std::numeric_limits<int>::min();
}

}  // namespace Vyk
