#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Masks/IQbQrEstimate.h>

#include "Core/Masks/EstimateInput.h"
#include "Foundation/Math/FloatToInt.h"
#include "PixelProcessing/PlaneAddress.h"

#include <algorithm>

namespace Vyk
{

namespace
{

float GetRatio(int imageLength, int maskLength)
{
    return maskLength > 0 ? static_cast<float>(imageLength) / static_cast<float>(maskLength) : 0;
}

/// The two pixels next to a position in one direction, and how much the second one counts.
struct Neighbours
{
    Neighbours(float position, int start, int length)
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

}  // namespace

IQbQrEstimate::IQbQrEstimate(std::shared_ptr<const VYKImage> image, const Size& maskSize)
    : image_(RequireEstimate(std::move(image))),
      scale_{GetRatio(image_->GetWidth(), maskSize.GetWidth()),
             GetRatio(image_->GetHeight(), maskSize.GetHeight())}
{
}

template <std::size_t planeCount>
std::array<float, planeCount> IQbQrEstimate::Interpolate(const Point2D_T<float>& position) const
{
    const Rect rect = image_->GetValidRect();
    const Neighbours x(position.x, rect.GetX(), rect.GetWidth());
    const Neighbours y(position.y, rect.GetY(), rect.GetHeight());
    const bool isBetweenPixels = x.fraction > 0 || y.fraction > 0;

    std::array<float, planeCount> color;
    for (std::size_t i = 0; i < planeCount; ++i)
    {
        const SourcePlane plane{image_->GetChannelBufferAddress(static_cast<unsigned int>(i)),
                                image_->GetRowByteSize()};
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

std::array<float, 3> IQbQrEstimate::InterpolateColor(const Point2D_T<float>& position) const
{
    return Interpolate<3>(position);
}

float IQbQrEstimate::InterpolateLuminance(const Point2D_T<float>& position) const
{
    return Interpolate<1>(position)[0];
}

}  // namespace Vyk
