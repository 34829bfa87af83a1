/*
 * Implements a mask whose weight rises from 0 to 1 between two parallel lines, one through the
 * no-correction point and one through the full-correction point. The factory reads both points
 * from a dictionary in normalized form, and the constructor scales them to pixels. It also
 * prepares a unit normal, the distance between the lines and the region that can be affected.
 * ComputeWeight then needs only the distance of a pixel along that normal.
 */
#include <Vyk/Core/Masks/AxialGradientMask.h>
#include <Vyk/Foundation/Geometry/HalfPlane.h>
#include <Vyk/Foundation/Values/PointValue.h>

#include "Core/Masks/LumaXStrength.h"
#include "Core/Masks/MaskType.h"
#include "Core/Masks/NormalizedPoint.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Vyk
{

AbsoluteGradient::AbsoluteGradient(const NormalizedGradient& gradient, const Size& size)
    : AbsoluteGradient(InPixels(gradient.GetNoCorrectionPoint(), size),
                       InPixels(gradient.GetFullCorrectionPoint(), size), size)
{
}

// normal_ first holds the vector between the points, whose length becomes width_; so normal_ must
// stay declared before width_. Only then is it scaled to length 1.
AbsoluteGradient::AbsoluteGradient(const Point2D_T<float>& noCorrectionPoint,
                                   const Point2D_T<float>& fullCorrectionPoint, const Size& size)
    : noCorrectionPoint_(noCorrectionPoint),
      fullCorrectionPoint_(fullCorrectionPoint),
      normal_{fullCorrectionPoint.x - noCorrectionPoint.x, fullCorrectionPoint.y - noCorrectionPoint.y},
      width_(std::sqrt(normal_.x * normal_.x + normal_.y * normal_.y))
{
    if (width_ > 0)
    {
        normal_ = {normal_.x / width_, normal_.y / width_};
        invWidth_ = 1 / width_;
    }
    else
    {
        // normal_ stays (0, 0) in this case, so each distance is 0 and ComputeWeight returns 0
        // everywhere.
        LogErrorFmt("{} Points are the same", VYK_FUNCTION);
    }
    // Pixels behind the no-correction line have weight 0, so the box around the other half of the
    // image is enough.
    const Rect box = GetHalfPlaneBoundingBox(size, normal_, noCorrectionPoint);
    if (box.IsValid()) validRegion_.Add(box);
}

// Projects the position onto the normal and smooths the result with 3u² - 2u³, which is flat at
// both ends. With points (0, 0) and (100, 0), x = 25 gives u = 0.25 and weight 0.1875 - 0.03125 =
// 0.15625.
float AbsoluteGradient::ComputeWeight(const Point2D_T<int>& position) const
{
    const float distance = (static_cast<float>(position.x) - noCorrectionPoint_.x) * normal_.x +
                           (static_cast<float>(position.y) - noCorrectionPoint_.y) * normal_.y;
    // Written as a negation so that a NaN distance gives 0 as well.
    if (!(distance > 0)) return 0;
    if (distance >= width_) return 1;
    const float u = distance * invWidth_;
    const float square = u * u;
    return std::min(square * 3 - (u + u) * square, 1.0f);  // rounding can exceed 1
}

float AbsoluteGradient::ComputeLumaXStrength(const Point2D_T<int>& position) const
{
    return DeriveLumaXStrength(ComputeWeight(position), GetReferenceLuminance());
}

bool AbsoluteGradient::TestIntersection(const Rect& rect) const
{
    // Corners are enough: the weight never falls along the normal, so its maximum over a rectangle
    // lies at a corner. Weights up to the smallest normal float count as 0.
    const Point2D_T<int> corners[] = {rect.GetTopLeftPoint(), rect.GetBottomLeftPoint(),
                                      rect.GetTopRightPoint(), rect.GetBottomRightPoint()};
    return std::ranges::any_of(corners, [this](const Point2D_T<int>& corner) {
        return ComputeWeight(corner) > std::numeric_limits<float>::min();
    });
}

Rect GetHalfPlaneBoundingBox(const Size& size, const Vector2D_T<float>& normal, const Point2D_T<float>& point)
{
    const auto polygon = Geometry::GetConvexIntersection(size, {normal, point});
    // Nothing of the image lies on the normal's side; the constructor tests the box with IsValid
    // before adding it.
    if (polygon.empty()) return {};
    Rect box = Geometry::GetPointSetBoundingBox(polygon);
    box.Clip(Rect::FromSize(size));
    return box;
}

bool ExtractGradientPointsFromDictionnary(const Dictionary& dictionary, Point2D_T<float>& noCorrectionPoint,
                                          Point2D_T<float>& fullCorrectionPoint)
{
    // Infinite or NaN coordinates are refused too, since they would spoil the normal and every
    // distance. The first bad point ends the reading, and the outputs may already be partly
    // written by then.
    const auto read = [&](const char* key, Point2D_T<float>& point) {
        return (ReadPointFromValue(dictionary[key], point) && std::isfinite(point.x) &&
                std::isfinite(point.y)) ||
               FailFmt("{}: Invalid {} value, array of 2 numerical values expected.",
                       "Vyk::ExtractGradientPointsFromDictionnary", key);
    };
    if (!read("NoCorrectionPoint", noCorrectionPoint) || !read("FullCorrectionPoint", fullCorrectionPoint))
        return false;
    // Equal points would give the gradient no direction.
    return noCorrectionPoint != fullCorrectionPoint ||
           FailFmt("{}: Invalid No and FullCorrection points. They must be distinct.", VYK_FUNCTION);
}

// Writes the keys that ExtractGradientPointsFromDictionnary reads, plus the type name that the
// factory checks.
bool FormatGradientPointsToDictionnary(const Point2D_T<float>& noCorrectionPoint,
                                       const Point2D_T<float>& fullCorrectionPoint, Dictionary& dictionary)
{
    dictionary.SetValueForKey("NoCorrectionPoint", WritePointToValue(noCorrectionPoint));
    dictionary.SetValueForKey("FullCorrectionPoint", WritePointToValue(fullCorrectionPoint));
    dictionary.SetValueForKey("Type", AbsoluteGradient::GetTypeName());
    return true;
}

std::string GradientPointsSerializationHelpString()
{
    return "NoCorrectionPoint = {x1, y1}, FullCorrectionPoint = {x2, y2}, where No/FullCorrectionPoint are "
           "the normalized points where gradient starts/ends.";
}

std::shared_ptr<MaskInterface> MaskAxialGradientFactory::Create(const Dictionary& dictionary,
                                                                const Size& size, unsigned int) const
{
    // A dictionary of another type gives null without a log entry from this function, while
    // unusable points are logged as an error.
    if (!IsMaskOfType(dictionary, GetTypeName())) return nullptr;
    Point2D_T<float> noCorrectionPoint, fullCorrectionPoint;
    if (!ExtractGradientPointsFromDictionnary(dictionary, noCorrectionPoint, fullCorrectionPoint))
        return FailFmt<nullptr>("{} failed to extract gradient parameters", VYK_FUNCTION);
    return std::make_shared<AbsoluteGradient>(NormalizedGradient(noCorrectionPoint, fullCorrectionPoint),
                                              size);
}

std::string MaskAxialGradientFactory::GetTypeName() const { return AbsoluteGradient::GetTypeName(); }

std::string MaskAxialGradientFactory::GetSerializationHelpString() const
{
    return "{ Type = \"" + GetTypeName() + "\", " + GradientPointsSerializationHelpString() + " }";
}

}  // namespace Vyk
