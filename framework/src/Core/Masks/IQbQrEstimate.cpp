/*
 * Samples an estimate image between its pixels, for all three planes or the first alone, and keeps
 * the ratio of image size to mask size.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Masks/IQbQrEstimate.h>

#include "Core/Masks/EstimateInput.h"
#include "Core/Masks/EstimateInterpolation.h"

namespace Vyk
{

namespace
{

// An empty mask gets the ratio 0 instead of a division by 0.
float GetRatio(int imageLength, int maskLength)
{
    return maskLength > 0 ? static_cast<float>(imageLength) / static_cast<float>(maskLength) : 0;
}

}  // namespace

// image_ has to be initialised before scale_, which reads it. RequireEstimate throws first if the
// image is no estimate.
IQbQrEstimate::IQbQrEstimate(std::shared_ptr<const VYKImage> image, const Size& maskSize)
    : image_(RequireEstimate(std::move(image))),
      scale_{GetRatio(image_->GetWidth(), maskSize.GetWidth()),
             GetRatio(image_->GetHeight(), maskSize.GetHeight())}
{
}

std::array<float, 3> IQbQrEstimate::InterpolateColor(const Point2D_T<float>& position) const
{
    return InterpolateEstimate<3>(*image_, position);
}

float IQbQrEstimate::InterpolateLuminance(const Point2D_T<float>& position) const
{
    return InterpolateEstimate<1>(*image_, position)[0];
}

}  // namespace Vyk
