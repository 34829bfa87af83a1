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

std::vector<cv::Point> GetContour(const PolygonData& polygon, const VYKImage& image)
{
    const Rect rect = image.GetValidRect();
    std::vector<cv::Point> contour;
    for (const Point2D_T<float>& vertex : GetPathUnnormalized(polygon.path, image.GetSize()))
        contour.emplace_back(ToDrawingPosition(vertex.x) - rect.GetX(),
                             ToDrawingPosition(vertex.y) - rect.GetY());
    return contour;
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

    cv::Mat matrix = OpenCVHelpers::WrapPlane(*pixels, 0);
    cv::fillPoly(matrix, std::vector{GetContour(polygon, labeledMask)}, cv::Scalar(1));
    if (polygon.featherRadius > 0)
    {
        const int length = RadiusToKernelSize(polygon);
        cv::GaussianBlur(matrix, matrix, cv::Size(length, length), 0, 0, cv::BORDER_REPLICATE);
    }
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
