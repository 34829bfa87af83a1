#pragma once

#include <Vyk/PixelProcessing/Operations/BordersManagementMode.h>

#include "Foundation/System/Vectorized.h"

#include <cstddef>
#include <type_traits>

namespace Vyk
{

class PixelData;

// What ComputeGradient and ComputeLaplacians check, with their messages.

bool CheckGradient(SpatialDirection direction, BordersManagementMode behavior, const PixelData& input,
                   const PixelData& diff);
bool CheckLaplacians(const PixelData& input, const PixelData& horizontal, const PixelData& vertical);

/// The type in which differences are calculated; integers then keep their low bits.
template <class To>
using DifferenceNumber = std::conditional_t<std::is_same_v<To, float>, float, int>;

/// Writes next - current.
template <class From, class To>
VYK_VECTORIZED void SubtractRows(const From* next, const From* current, To* to, std::ptrdiff_t count)
{
    using Number = DifferenceNumber<To>;
    for (std::ptrdiff_t x = 0; x < count; ++x)
        to[x] = static_cast<To>(static_cast<Number>(next[x]) - static_cast<Number>(current[x]));
}

}  // namespace Vyk
