#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Foundation/Geometry/Point.h>
#include <Vyk/Foundation/Geometry/Size.h>

#include <array>
#include <memory>

class VYKImage;

namespace Vyk
{

/// The colours of an image (planes I, Qb and Qr, type 16s) under the pixels of a mask, which may be larger or
/// smaller.
class VYK_API IQbQrEstimate
{
public:
    /// Throws std::runtime_error for any other image.
    IQbQrEstimate(std::shared_ptr<const VYKImage> image, const Size& maskSize);

    const std::shared_ptr<const VYKImage>& GetImage() const { return image_; }

    /// Where the centre of a mask pixel lies in the image.
    Point2D_T<float> GetPosition(const Point2D_T<int>& maskPixel) const
    {
        return {(static_cast<float>(maskPixel.x) + 0.5f) * scale_.x - 0.5f,
                (static_cast<float>(maskPixel.y) + 0.5f) * scale_.y - 0.5f};
    }

    /// The four nearest pixels, mixed; the image goes on beyond its edges with the outermost pixels.
    std::array<float, 3> InterpolateColor(const Point2D_T<float>& position) const;
    float InterpolateLuminance(const Point2D_T<float>& position) const;

private:
    std::shared_ptr<const VYKImage> image_;
    Point2D_T<float> scale_;  ///< pixels of the image for each pixel of the mask
};

}  // namespace Vyk
