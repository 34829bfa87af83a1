/*
 * Answers questions about size and sample format from a stored description instead of from pixels.
 * The description is fixed at construction, and the pixel queries of the base class are overridden
 * out of public reach.
 */
#pragma once

#include <Vyk/Core/Image.h>

namespace Vyk
{

/// What is known of an image whose pixels were not loaded.
class VYK_API AbstractImage : public Image
{
public:
    AbstractImage(const VYKImageInfo& info, const std::shared_ptr<const Exif>& exif);

    // With a virtual full-resolution rectangle in the description, this is the width of the larger
    // image, not of the rectangle.
    std::uint32_t Width() const override { return info_.GetWidth(); }
    std::uint32_t Height() const override { return info_.GetHeight(); }
    Vyk::SampleType GetSampleType() const override { return info_.GetSampleType(); }
    Vyk::SampleLayout GetSampleLayout() const override { return info_.GetSampleLayout(); }
    VYKImageInfo GetVYKImageInfo() const override { return info_; }

protected:
    // Protected, so outside code can neither put an instance on the stack nor delete one through
    // this type.
    ~AbstractImage() override;

private:
    // Private here, yet virtual calls through Image still arrive at these overrides.
    std::uint32_t GetAverageColorInRect(const Rect& rect, ColorCMYK& color) const override;
    std::uint32_t GetAverageColorInRect(const Rect& rect, Color& color) const override;
    bool GetAverageHueInRect(const Rect& rect, float& hue) const override;
    std::optional<float> GetAverageGrayLevelInRect(const Rect& rect) const override;
    std::optional<Point2D_T<float>> GetPositionFromGrayLevel(float grayLevel, Point2D_T<float> point,
                                                             float tolerance) const override;
    std::optional<Point2D_T<float>> GetPositionFromHueValue(float hue, Point2D_T<float> point,
                                                            float tolerance) const override;

    // Being const, it also rules out assigning one instance to another.
    const VYKImageInfo info_;
};

}  // namespace Vyk
