/*
 * Gives an image its info, Exif data and sRGB as colour space, and answers questions about its
 * content without looking at any pixel. Averages come back as 0 or false with the colour argument
 * left unchanged, and searches for a position find nothing.
 */
#include <Vyk/Color/Profiles/ColorSpace.h>
#include <Vyk/Core/AbstractImage.h>

namespace Vyk
{

AbstractImage::AbstractImage(const VYKImageInfo& info, const std::shared_ptr<const Exif>& exif)
    : Image(exif, ColorSpace::sRGBColorSpace()), info_(info)
{
}

AbstractImage::~AbstractImage() = default;

std::uint32_t AbstractImage::GetAverageColorInRect(const Rect&, ColorCMYK&) const { return 0; }
std::uint32_t AbstractImage::GetAverageColorInRect(const Rect&, Color&) const { return 0; }
bool AbstractImage::GetAverageHueInRect(const Rect&, float&) const { return false; }
// Holds the value 0 and is not empty, unlike the positions below.
std::optional<float> AbstractImage::GetAverageGrayLevelInRect(const Rect&) const { return 0.0f; }

std::optional<Point2D_T<float>> AbstractImage::GetPositionFromGrayLevel(float, Point2D_T<float>, float) const
{
    return std::nullopt;
}

std::optional<Point2D_T<float>> AbstractImage::GetPositionFromHueValue(float, Point2D_T<float>, float) const
{
    return std::nullopt;
}

}  // namespace Vyk
