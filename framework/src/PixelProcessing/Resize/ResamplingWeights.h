#pragma once

#include <cstdint>
#include <vector>

namespace Vyk
{

/// How a pixel of a resized image follows from the pixels around its place.
enum class ResamplingKernel : std::int32_t
{
    Nearest,
    Linear,
    Cubic,        ///< overshoots at edges, which looks sharper
    SmoothCubic,  ///< stays between its two neighbours
    Area,         ///< the mean of all that the pixel covers; only for reductions
};

// The piece-wise cubic curve through its samples whose slope at the neighbours is minus the sharpness: for
// distances up to 1, and from 1 to 2.

inline constexpr float kCubicSharpness = 0.75f;

template <class Real>
[[gnu::always_inline]] constexpr Real InnerCubicWeight(Real distance, Real sharpness)
{
    return ((2 - sharpness) * distance - (3 - sharpness)) * distance * distance + 1;
}

template <class Real>
[[gnu::always_inline]] constexpr Real OuterCubicWeight(Real distance, Real sharpness)
{
    return -sharpness * (((distance - 5) * distance + 8) * distance - 4);
}

/// From which pixels each pixel of a resized row or column is made. Pixels outside the image count as the
/// nearest one inside.
struct ResamplingWeights
{
    /// With antialiasing, the kernel of a reduction is as wide as the new pixels.
    ResamplingWeights(int inputLength, int outputLength, ResamplingKernel kernel, bool antialiasing);

    int taps;                    ///< pixels that make one, as many for each
    std::vector<int> first;      ///< where they begin, for each new pixel
    std::vector<float> weights;  ///< those of the first tap for all new pixels, then those of the next
};

}  // namespace Vyk
