/*
 * An image without pixels: its size is 0 by 0, its sample format is unknown, and its queries
 * report that nothing was found. It lets a holder such as a default ImagePatch refer to an image
 * object instead of null.
 */
#pragma once

#include <Vyk/Core/Image.h>

namespace Vyk
{

/// Stands where there must be an image but is none.
class InvalidImage : public Image
{
public:
    std::uint32_t Width() const override { return 0; }
    std::uint32_t Height() const override { return 0; }
    Vyk::SampleType GetSampleType() const override { return kSampleTypeUnknown; }
    Vyk::SampleLayout GetSampleLayout() const override { return kSampleLayoutUnknown; }
    VYKImageInfo GetVYKImageInfo() const override { return {}; }

private:
    // This and the next two return 0 or false and leave the output argument as it was, so a caller
    // must check the result before reading it.
    std::uint32_t GetAverageColorInRect(const Rect&, ColorCMYK&) const override { return 0; }
    std::uint32_t GetAverageColorInRect(const Rect&, Color&) const override { return 0; }
    bool GetAverageHueInRect(const Rect&, float&) const override { return false; }
    std::optional<float> GetAverageGrayLevelInRect(const Rect&) const override { return {}; }
    std::optional<Point2D_T<float>> GetPositionFromGrayLevel(float, Point2D_T<float>, float) const override
    {
        return {};
    }
    std::optional<Point2D_T<float>> GetPositionFromHueValue(float, Point2D_T<float>, float) const override
    {
        return {};
    }
};

}  // namespace Vyk
