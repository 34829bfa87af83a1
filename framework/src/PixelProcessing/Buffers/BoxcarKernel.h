#pragma once

#include <Vyk/PixelProcessing/Buffers/BoxcarGaussian.h>

#include <optional>
#include <vector>

namespace Vyk
{

inline constexpr float kLargestBoxcarRadius = 5;

/// A cascade of box filters multiplied out: an odd number of weights whose sum is 1, or none where the blur
/// is too weak to filter. Nothing for an unknown mapping, or a radius below 0 or above the largest.
std::optional<std::vector<float>> MakeBoxcarKernel(float radius, BoxcarRadiusMapping mapping);

}  // namespace Vyk
