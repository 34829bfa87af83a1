/*
 * Draws a polygon with normalized vertices into a single-channel mask, which may be just a tile of
 * the image. The vertices are scaled by the size of the whole image, and the tile's origin is
 * subtracted only while drawing, so neighbouring tiles agree on the edges. The feather radius
 * decides the path: a kernel of one pixel leads to hard spans from PolygonRows, a larger one to
 * DrawFeatheredPolygon.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Masks/MaskInterface.h>
#include <Vyk/Core/Masks/PolygonDescription.h>
#include <Vyk/Core/Masks/PolygonMask.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Core/Pixels/PixelDataChecks.h>
#include <Vyk/Foundation/Geometry/PointPath.h>
#include <Vyk/PixelProcessing/Operations/PixelFill.h>

#include "Core/Masks/PolygonFeather.h"
#include "Core/Masks/PolygonRows.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Math/FloatToInt.h"
#include "PixelProcessing/OpenCVHelpers.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Vyk
{

namespace
{

/// Vertices beyond would leave the range of integers. Nobody sees where an edge ends so far away.
int ToDrawingPosition(float value)
{
    // With both ends within this limit, the difference of two coordinates is at most 2^30 and
    // still fits an int, which PolygonRows relies on for the extent of its edges.
    constexpr float kFarAway = 1 << 29;
    // The order of the arguments matters for NaN: std::min then returns kFarAway, so the
    // conversion to an integer gets a finite number.
    return TruncateToInt(std::max(-kFarAway, std::min(kFarAway, value)));
}

std::vector<cv::Point> GetVertices(const PolygonData& polygon, const Size& imageSize)
{
    std::vector<cv::Point> vertices;
    for (const Point2D_T<float>& vertex : GetPathUnnormalized(polygon.path, imageSize))
        vertices.emplace_back(ToDrawingPosition(vertex.x), ToDrawingPosition(vertex.y));
    return vertices;
}

/// The origin is where the tile lies in the image.
void DrawPolygon(const std::vector<cv::Point>& vertices, const cv::Point& origin, cv::Mat& tile)
{
    PolygonRows polygon(vertices);
    for (int y = 0; y < tile.rows; ++y)
        for (const auto& [from, to] : polygon.GetSpans(origin.y + y))
        {
            // Spans are in image columns and get clipped to the tile. With the origin at 100 and
            // 20 columns, the span from 90 to 130 becomes 0 to 20, while 90 to 95 becomes 0 to -5
            // and is skipped.
            const cv::Range columns(std::max(from - origin.x, 0), std::min(to - origin.x, tile.cols));
            if (columns.start < columns.end) tile.row(y).colRange(columns) = 1;
        }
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
    // The zeros are needed by both ways of drawing, as they write only where the polygon or its
    // feather can reach.
    if (!pixels || pixels->IsInvalid() || !FillPixelData(*pixels, 0.0f))
        return FailFmt("{}: failed to initialize the mask.", VYK_FUNCTION);
    // Fewer than three points enclose no area. This is a success with an empty mask, not an error.
    if (polygon.path.size() < 3) return true;

    // Nothing is copied back after drawing, so the matrix has to refer to the memory of the mask
    // itself.
    cv::Mat tile = OpenCVHelpers::WrapPlane(*pixels, 0);
    const cv::Point origin(labeledMask.GetValidRect().GetX(), labeledMask.GetValidRect().GetY());
    const std::vector<cv::Point> vertices = GetVertices(polygon, labeledMask.GetSize());
    if (const int kernelSize = RadiusToKernelSize(polygon); kernelSize > 1)
        DrawFeatheredPolygon(vertices, kernelSize,
                             OpenCVHelpers::ConvertVykSizeToCVSize(labeledMask.GetSize()), origin, tile);
    else
        DrawPolygon(vertices, origin, tile);
    return true;
}

std::uint16_t RadiusToKernelSize(const PolygonData& polygon)
{
    // The largest odd number for a radius that would need more.
    constexpr int kLongest = std::numeric_limits<std::uint16_t>::max() / 2;
    // The kernel reaches three radii to each side. A radius of 2.5 gives 7.5, rounded to 8, and a
    // kernel of 17. A radius of 0.1 rounds to 0 and gives 1, which means no feathering.
    const int reach = TruncateToInt(std::round(polygon.featherRadius * 3));
    // The reach ends at 32767, for which the kernel of 65535 just fits the return type. The result
    // is always odd, so the kernel has a centre pixel.
    return static_cast<std::uint16_t>(2 * std::clamp(reach, 0, kLongest) + 1);
}

std::shared_ptr<MaskInterface> MaskPolygonFactory::Create(const Dictionary&, const Size&, unsigned int) const
{
    // Polygons are drawn by ConvertPolygonDataToLabeledMask instead; this factory only contributes
    // its name and help text.
    return FailFmt<nullptr>("{} :: should never have been called", VYK_FUNCTION);
}

std::string MaskPolygonFactory::GetTypeName() const { return "Polygon"; }

std::string MaskPolygonFactory::GetSerializationHelpString() const
{
    return "{ Type = " + GetTypeName() + ", " + PolygonPointsSerializationHelpString() + " }";
}

}  // namespace Vyk
