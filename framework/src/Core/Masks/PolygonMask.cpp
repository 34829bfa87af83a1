#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Masks/MaskInterface.h>
#include <Vyk/Core/Masks/PolygonDescription.h>
#include <Vyk/Core/Masks/PolygonMask.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Core/Pixels/PixelDataChecks.h>
#include <Vyk/Foundation/Geometry/PointPath.h>
#include <Vyk/PixelProcessing/Operations/PixelFill.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Math/FloatToInt.h"
#include "PixelProcessing/OpenCVHelpers.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include <opencv2/imgproc.hpp>

namespace Vyk
{

namespace
{

/// Drawing walks through all rows of an edge, also those outside the image. Nobody sees where an edge ends so
/// far away.
int ToDrawingPosition(float value)
{
    constexpr float kFarAway = 1 << 24;
    return TruncateToInt(std::max(-kFarAway, std::min(kFarAway, value)));
}

using Contour = std::vector<cv::Point>;

Contour GetContour(const PolygonData& polygon, const Size& imageSize)
{
    Contour contour;
    for (const Point2D_T<float>& vertex : GetPathUnnormalized(polygon.path, imageSize))
        contour.emplace_back(ToDrawingPosition(vertex.x), ToDrawingPosition(vertex.y));
    return contour;
}

cv::Rect Grow(const cv::Rect& rect, int margin)
{
    return rect - cv::Point(margin, margin) + cv::Size(2 * margin, 2 * margin);
}

/// The origin is where the canvas lies in the image.
void Draw(const Contour& contour, cv::Mat& canvas, const cv::Point& origin)
{
    cv::fillPoly(canvas, std::vector{contour}, cv::Scalar(1), cv::LINE_8, 0, -origin);
}

/// Blurs only around the polygon, and with what lies beside the tile, so that tiles fit together.
void DrawFeathered(const Contour& contour, int kernelSize, cv::Mat& tile, const cv::Point& origin,
                   const Size& imageSize)
{
    const int reach = kernelSize / 2;
    const cv::Rect tileRect(origin, tile.size());
    const cv::Rect changed = Grow(cv::boundingRect(contour), reach) & tileRect;
    if (changed.empty()) return;
    const cv::Rect image({}, OpenCVHelpers::ConvertVykSizeToCVSize(imageSize));
    const cv::Rect seen = Grow(changed, reach) & (image | tileRect);

    cv::Mat canvas = cv::Mat::zeros(seen.size(), CV_32F), blurred;
    Draw(contour, canvas, seen.tl());
    // The filter reads the canvas around the part that it is given.
    cv::GaussianBlur(canvas(changed - seen.tl()), blurred, {kernelSize, kernelSize}, 0, 0,
                     cv::BORDER_REPLICATE);
    blurred.convertTo(tile(changed - origin), tile.type());
}

}  // namespace

std::ostream& operator<<(std::ostream& stream, const PolygonData& polygon)
{
    return stream << "{  featherRadius = " << polygon.featherRadius << ",\n  path = [" << polygon.path
                  << "  ]}";
}

bool ConvertPolygonDataToLabeledMask(const PolygonData& polygon, VYKImage& labeledMask)
{
    if (!CheckPixelDataTypesLayouts(labeledMask, {kSampleType32f, kSampleType16s, kSampleType8u},
                                    {kSampleLayoutY}, true))
        return FailFmt("{}({}): '{}' precondition failed.", VYK_FUNCTION, 40,
                       "CheckPixelDataTypesLayouts(labeledMask, {kSampleType32f, kSampleType16s, "
                       "kSampleType8u}, {kSampleLayoutY})");

    const auto pixels = labeledMask.GetPixelData();
    if (!pixels || pixels->IsInvalid() || !FillPixelData(*pixels, 0.0f))
        return FailFmt("{}: failed to initialize the mask.", VYK_FUNCTION);
    if (polygon.path.size() < 3) return true;

    cv::Mat tile = OpenCVHelpers::WrapPlane(*pixels, 0);
    const cv::Point origin(labeledMask.GetValidRect().GetX(), labeledMask.GetValidRect().GetY());
    const Contour contour = GetContour(polygon, labeledMask.GetSize());
    if (const int kernelSize = RadiusToKernelSize(polygon); kernelSize > 1)
        DrawFeathered(contour, kernelSize, tile, origin, labeledMask.GetSize());
    else
        Draw(contour, tile, origin);
    return true;
}

std::uint16_t RadiusToKernelSize(const PolygonData& polygon)
{
    // The largest odd number for a radius that would need more.
    constexpr int kLongest = std::numeric_limits<std::uint16_t>::max() / 2;
    const int reach = TruncateToInt(std::round(polygon.featherRadius * 3));
    return static_cast<std::uint16_t>(2 * std::clamp(reach, 0, kLongest) + 1);
}

std::shared_ptr<MaskInterface> MaskPolygonFactory::Create(const Dictionary&, const Size&, unsigned int) const
{
    LogErrorFmt("{} :: should never have been called", VYK_FUNCTION);
    return nullptr;
}

std::string MaskPolygonFactory::GetTypeName() const { return "Polygon"; }

std::string MaskPolygonFactory::GetSerializationHelpString() const
{
    return "{ Type = " + GetTypeName() + ", " + PolygonPointsSerializationHelpString() + " }";
}

}  // namespace Vyk
