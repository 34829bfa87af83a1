#pragma once

namespace Vyk
{

/// The strength of masks that only know their weight: the reference luminance for the weight 1, and next to
/// nothing for less.
inline float DeriveLumaXStrength(float weight, float referenceLuminance)
{
    constexpr float kEpsilon = 0.000001f;
    return referenceLuminance * (weight / ((1 - weight) + kEpsilon) * kEpsilon);
}

}  // namespace Vyk
