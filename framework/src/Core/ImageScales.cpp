/*
 * Computes how often an image must be halved to meet a target for its shorter side, its longer
 * side or its pixel count. The result is an exponent: scale 3 means sides divided by 8.
 */
#include <Vyk/Core/Image.h>

#include "Foundation/Math/DivideUp.h"

namespace Vyk
{

namespace
{

/// How often a value must be halved until it is at most the limit.
std::uint32_t HalvingsUntil(std::uint32_t value, std::uint32_t limit)
{
    // For 6000 and limit 900 the values are 6000, 3000, 1500 and 750, so the scale is 3.
    std::uint32_t scale = 0;
    while (value >> scale > limit)
        ++scale;
    return scale;
}

}  // namespace

std::uint32_t FullScaleForImage(const Image& image) { return FullScaleForImageSize(image.Size()); }

std::uint32_t FullScaleForImageSize(const Size& size) { return RequiredScaleForTargetDimension(size, 900); }

std::uint32_t LowScaleForImage(const Image& image) { return LowScaleForImageSize(image.Size()); }

std::uint32_t LowScaleForImageSize(const Size& size) { return RequiredScaleForTargetDimension(size, 400); }

std::uint32_t RequiredScaleForTargetDimension(const Size& size, std::uint32_t dimension)
{
    return HalvingsUntil(size.Min(), dimension);
}

std::uint32_t RequiredScaleForSmallerThanTargetDimension(const Size& size, std::uint32_t dimension)
{
    // No side is shorter than 0.
    return HalvingsUntil(size.Max(), dimension > 0 ? dimension - 1 : 0);
}

std::uint32_t RequiredScaleForTargetMaxDimension(const Size& size, std::uint32_t dimension)
{
    // One step back from the first scale below the dimension gives the last one that still reaches
    // it: 1024 for 256 gives 3 - 1 = 2. An image already smaller stays at 0.
    const std::uint32_t first = RequiredScaleForSmallerThanTargetDimension(size, dimension);
    return first > 0 ? first - 1 : 0;
}

std::uint32_t RequiredScaleForTargetImageSize(const Size& size, std::uint32_t pixelCount)
{
    // Each scale step quarters the pixels, which takes two halvings, hence the division by 2. The
    // shift lets the result keep up to about four times pixelCount: 4000 by 3000 for 1000000 gives
    // 2 halvings, scale 1 and 3000000 pixels.
    const std::uint32_t scaleOfSides = HalvingsUntil(size.GetSurface() >> 2, pixelCount);
    return DivideUp(scaleOfSides, 2);
}

}  // namespace Vyk
