/*
 * Builds a control point mask from its dictionary form. Create first checks the type, then reads
 * the controls in normalized coordinates and the estimate image, and turns the controls into
 * pixels of that image before it hands them to the mask. Working in image pixels lets the mask
 * compare positions and colours without converting the controls at each pixel. The size passed in
 * is that of the mask and may differ from the image's; the mask does that conversion itself.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Masks/ControlPointMask.h>
#include <Vyk/Core/Masks/ConvertedImageData.h>

#include "Core/Masks/EstimateInput.h"
#include "Core/Masks/MaskType.h"
#include "Core/Masks/NormalizedPoint.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <algorithm>
#include <cmath>

namespace Vyk
{

namespace
{

// Keeps a place where a colour is read on an existing pixel: in an image 100 pixels wide, an x of
// 99.6 becomes 99 and a negative one becomes 0.
Point2D_T<float> InPixelsInside(const Point2D_T<float>& point, const Size& size)
{
    const Point2D_T<float> pixel = InPixels(point, size);
    return {std::clamp(pixel.x, 0.0f, static_cast<float>(size.GetWidth() - 1)),
            std::clamp(pixel.y, 0.0f, static_cast<float>(size.GetHeight() - 1))};
}

DenormalizedControlPointBase Denormalize(const ControlPointBase& point, const Size& size, unsigned int scale)
{
    DenormalizedControlPointBase result{point};
    result.center = InPixelsInside(point.center, size);
    // Both radii go through the same conversion, so their ratio stays as it was and the ellipse
    // matrix and circle flag copied from the point remain valid. A radius given at scale 0 is
    // halved once per scale: 80 at scale 2 becomes 20. Other units are converted with the size of
    // the estimate image.
    for (float* radius : {&result.radius, &result.radiusOfSecondAxis})
        *radius =
            point.radiusUnit == Radius::RadiusUnit::pixelsAtScale0
                ? std::ldexp(*radius, -static_cast<int>(scale))
                : Radius::ConvertRadius(*radius, size, point.radiusUnit, Radius::RadiusUnit::pixelsAtScale0);
    result.radiusUnit = Radius::RadiusUnit::pixelsAtScale0;
    return result;
}

// The normal is the unit vector from full to no correction. Ends at (10, 10) and (13, 14) give a
// width of 5, a normal of (0.6, 0.8) and an inverse width of 0.2. The ends aren't clamped, as they
// may lie outside the image; the reference point is, because a colour is read there.
DenormalizedControlLineBase Denormalize(const ControlLineBase& line, const Size& size)
{
    // Normal, width and inverse width start at zero and stay so for a line whose ends coincide in
    // pixels, which then has zero strength at each position.
    DenormalizedControlLineBase result{line, {}, 0, 0};
    result.referenceColorPoint = InPixelsInside(line.referenceColorPoint, size);
    result.fullCorrectionPoint = InPixels(line.fullCorrectionPoint, size);
    result.noCorrectionPoint = InPixels(line.noCorrectionPoint, size);
    const float x = result.noCorrectionPoint.x - result.fullCorrectionPoint.x;
    const float y = result.noCorrectionPoint.y - result.fullCorrectionPoint.y;
    result.width = std::sqrt(x * x + y * y);
    // Points that differ by less than a float can tell in pixels make a line without effect.
    if (result.width > 0)
    {
        result.normal = {x / result.width, y / result.width};
        result.invWidth = 1 / result.width;
    }
    return result;
}

}  // namespace

std::shared_ptr<MaskInterface> MaskControlPointFactory::Create(const Dictionary& dictionary, const Size& size,
                                                               unsigned int) const
{
    // A dictionary of another type is no error, so this returns null without a message.
    if (!IsMaskOfType(dictionary, GetTypeName())) return nullptr;
    std::vector<ControlPointBase> points;
    std::vector<ControlLineBase> lines;
    float backgroundOpacity = 0;
    if (!ExtractControlGeometriesFromDictionnary(dictionary, points, lines, backgroundOpacity))
        return FailFmt<nullptr>("{} failed to extract ControlPoint list", VYK_FUNCTION);
    const auto data = ReadEstimate(dictionary, {"Vyk::MaskControlPointFactory::Create", "ControlPoint"});
    if (!data) return nullptr;

    // The scale that belongs to the estimate is used below, not the one passed in, because the
    // radii have to match the pixels of this image.
    const Size& imageSize = data->image->GetSize();
    std::vector<DenormalizedControlPointBase> pointsInPixels;
    for (const ControlPointBase& point : points)
        pointsInPixels.push_back(Denormalize(point, imageSize, data->scale));
    std::vector<DenormalizedControlLineBase> linesInPixels;
    for (const ControlLineBase& line : lines)
        linesInPixels.push_back(Denormalize(line, imageSize));
    return std::make_shared<ControlPoint>(pointsInPixels, linesInPixels, data->image, size,
                                          backgroundOpacity);
}

std::string MaskControlPointFactory::GetTypeName() const { return ControlPoint::GetTypeName(); }

std::string MaskControlPointFactory::GetSerializationHelpString() const
{
    return "{ Type = \"" + GetTypeName() +
           "\", \n"
           R"(	PositiveControlPoints = { List of ControlPoint },
	NegativeControlPoints = { List of ControlPoint },
	PositiveControlLines  = { List of ControlLine },
	NegativeControlLines  = { List of ControlLine } }

with ControlPoint = {
	RadiusUnit = (optional), a string among : "pixelsAtScale0", "normalizedByDiagonal". Default value is "pixelsAtScale0"
	Radius = radiusValue,
	RadiusOfSecondAxis = radiusOfSecondAxis,
	AngleOfSecondAxis = angleOfSecondAxis,
	ChrominanceSelectivity = chrominanceSelectivity,
	LuminanceSelectivity   = luminanceSelectivity,
	FeatheringIntensity    = featheringIntensity,
	Center = {x,y} }
with the center in normalized coordinates in [0, 1-eps] where eps is 1e-5.
To convert radius from a unit to another, you can use Vyk::Radius::RadiusUnit and Vyk::Radius::RadiusConversion
  - pixelsAtScale0 : Absolute value for an image at scale 0.
  - normalizedByDiagonal : a value of 1 corresponds to the size of the image diagonal.

with ControlLine = {
	FullCorrectionPoint  = {x,y},
	NoCorrectionPoint    = {x,y},
	ReferenceColorPoint  = {x,y},
	ChrominanceSelectivity = chrominanceSelectivity,
	LuminanceSelectivity   = luminanceSelectivity }
with FullCorrection/NoCorrection/ReferenceColorPoint in normalized coordinates between [0, 1-eps] where eps is 1e-5
where
 - No/FullCorrectionPoint are the normalized points where gradient starts/ends.
 - ReferenceColorPoint is the normalized point where reference color is picked.
 - ChrominanceSelectivity (optional) defines the selectivity of the mask on chrominance scale, range is [0,100], default is 50
 - LuminanceSelectivity (optional) defines the selectivity of the mask on luminance scale, range is [0,100], default is 50
 - FeatheringIntensity (optional - aka "Diffusion") controls the intensity of feathering on a Control Point (percentage), range is [0, 100], default is 100
 - RadiusOfSecondAxis (optional) defines the radius of the second axis to define an ellipse, default is Radius
 - AngleOfSecondAxis (optional) defines the angle between the horizontal axis and the axis defined by RadiusOfSecondAxis (clockwise), default is 0
)";
}

}  // namespace Vyk
