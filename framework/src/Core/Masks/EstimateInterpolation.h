#pragma once

#include <Vyk/Core/CStyle/VYKImage.h>

#include "Foundation/Math/FloatToInt.h"
#include "PixelProcessing/PlaneAddress.h"

#include <algorithm>
#include <array>

namespace Vyk
{

/// The two pixels next to a position in one direction, and how much the second one counts.
struct NeighbourPixels
{
    NeighbourPixels(float position, int start, int length)
    {
        const int pixel = TruncateToInt(position);
        fraction = position - static_cast<float>(pixel);
        const int last = start + length - 1;
        first = std::clamp(pixel, start, last);
        second = pixel < last ? std::clamp(pixel + 1, start, last) : last;
    }

    int first;
    int second;
    float fraction;  ///< below 0 between the edge of the image and its first pixel
};

/// What IQbQrEstimate gives, for masks that ask for each pixel: as a call it would double their time.
template <std::size_t planeCount>
[[gnu::always_inline]] inline std::array<float, planeCount> InterpolateEstimate(
    const VYKImage& image, const Point2D_T<float>& position)
{
    const Rect rect =
        image.IsVirtualFullRes() ? image.GetVirtualFullResRect() : Rect::FromSize(image.GetSize());
    const NeighbourPixels x(position.x, rect.GetX(), rect.GetWidth());
    const NeighbourPixels y(position.y, rect.GetY(), rect.GetHeight());
    const bool isBetweenPixels = x.fraction > 0 || y.fraction > 0;

    std::array<float, planeCount> color;
#pragma GCC unroll 3
    for (std::size_t i = 0; i < planeCount; ++i)
    {
        const SourcePlane plane{image.GetChannelBufferAddress(static_cast<unsigned int>(i)),
                                image.GetRowByteSize()};
        const auto sample = [&plane](int column, int row) {
            return static_cast<float>(*plane.GetPixel<std::int16_t>(column, row));
        };
        color[i] = !isBetweenPixels ? sample(x.first, y.first)
                                    : (1 - x.fraction) * (1 - y.fraction) * sample(x.first, y.first) +
                                          (1 - x.fraction) * y.fraction * sample(x.first, y.second) +
                                          x.fraction * (1 - y.fraction) * sample(x.second, y.first) +
                                          x.fraction * y.fraction * sample(x.second, y.second);
    }
    return color;
}

}  // namespace Vyk
