/*
 * Draws the strokes of a brush into a single channel image in three ways: as soft stamps with
 * feather, flow and opacity, as a hard label with two values, or as distances to the path. Each
 * way scales the normalized paths to the pixels of the image and sets the whole image before the
 * strokes go in. The first two get their points from FindBrushSamples, which leaves out stamps too
 * far away to touch the mask. The third uses the path as it is.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Masks/BrushData.h>
#include <Vyk/Core/Masks/BrushRasterization.h>
#include <Vyk/Core/Masks/BrushStamp.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Core/Pixels/PixelDataChecks.h>
#include <Vyk/Foundation/Geometry/PointPath.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>
#include <Vyk/PixelProcessing/Operations/PixelFill.h>

#include "Core/Masks/BrushSamples.h"
#include "Core/Masks/SegmentDistance.h"
#include "Core/Masks/StampLength.h"
#include "Core/Masks/StrokeBuffer.h"
#include "Foundation/Errors/Checks.h"
#include "Foundation/Samples/SampleDispatch.h"

#include <cmath>

namespace Vyk
{

namespace
{

using Path = std::vector<Point2D_T<float>>;

/// Far beyond any brush; a larger stamp would only take the memory away.
constexpr int kLongestStamp = 1 << 14;

bool Fill(VYKImage& image, float value)
{
    const auto pixels = image.GetPixelData();
    return pixels && FillPixelData(*pixels, value);
}

/// Calls function(start, end) for each part of the line through the points. A single point counts as a line.
template <class Function>
void ForEachSegment(const Path& points, Function&& function)
{
    // A point passed as both start and end lets a single click leave a dot. An empty path makes no
    // call, and three points make two.
    if (points.size() == 1) function(points[0], points[0]);
    for (std::size_t i = 1; i < points.size(); ++i)
        function(points[i - 1], points[i]);
}

/// What the stamps of a stroke must touch to change the mask, with some more for the way between two stamps.
Circle GetSurroundings(const VYKImage& mask, float radius)
{
    // The circle reaches from the centre of the valid rect to its corners, then a brush diameter
    // and 2 pixels further. A 6 by 8 mask and a radius of 5 give 5 + 10 + 2 = 17.
    const Rect rect = mask.GetValidRect();
    const double halfWidth = rect.GetWidth() * 0.5, halfHeight = rect.GetHeight() * 0.5;
    return {{rect.GetX() + halfWidth, rect.GetY() + halfHeight},
            std::hypot(halfWidth, halfHeight) + 2.0 * radius + 2};
}

/// Integers keep the low bits of a value that is too large.
template <class T>
T ToSample(float value)
{
    // For example, 300 becomes 44 in an 8-bit sample.
    if constexpr (std::is_same_v<T, float>)
        return value;
    else
        return static_cast<T>(TruncateToInt(value));
}

// Joins neighbouring samples of a run by lines with the width of the brush. Separate runs are not
// joined, since stamps between them were left out. The radius must be above 0, or FindBrushSamples
// fails.
template <class T>
bool PaintStroke(const BrushStroke& stroke, float maskValue, VYKImage& labeledMask)
{
    const float radius = stroke.thickness * 0.5f;
    float residual = 0;
    std::vector<Path> runs;
    if (!FindBrushSamples(GetPathUnnormalized(stroke.path, labeledMask.GetSize()), radius, 0,
                          GetSurroundings(labeledMask, radius), residual, runs))
        return false;
    const auto paint = [&](const Point2D_T<float>& start, const Point2D_T<float>& end) {
        // The rounded radius limits which rows and pixels are visited, and the exact squared
        // radius is what they are tested with: a radius of 2.5 visits up to 3 and tests against
        // 6.25.
        ForEachRowNearSegment<T>(labeledMask, start, end, std::ceil(radius),
                                 [squaredRadius = radius * radius, sample = ToSample<T>(maskValue)](
                                     const SegmentRow& segment, T* row, int from, int to) {
                                     MarkNearPixels(segment, squaredRadius, sample, row, from, to);
                                 });
    };
    for (const Path& run : runs)
        ForEachSegment(run, paint);
    return true;
}

}  // namespace

// The strokes must share one thickness, or GetSameThickness_throw throws. It sets the size of the
// single stamp image that all strokes use.
bool ConvertBrushDataToLabelMaskByStamping(const BrushData& brush, VYKImage& labeledMask)
{
    // clang-format off
    VYK_REQUIRE(false, CheckPixelDataTypesLayouts(labeledMask, { kSampleType32f }, { kSampleLayoutY }));
    // clang-format on
    const auto mask = labeledMask.GetPixelData();
    if (!mask || !ip_ipp::ClearPixelData(*mask))
        return FailFmt("{}: unable to fill label mask from brush.", VYK_FUNCTION);
    // The mask has been cleared by now, so a brush without strokes or with no thickness succeeds
    // with an empty mask.
    if (brush.strokes.empty()) return true;
    const float thickness = brush.GetSameThickness_throw();
    if (thickness == 0) return true;

    const float radius = thickness * 0.5f, feather = static_cast<float>(brush.featherIntensity) / 100;
    const int length = GetStampLength(radius);
    // Tested before the stamp is allocated: at the limit of 16384 pixels a side, its floats
    // already take 1 GiB.
    if (length > kLongestStamp)
        return FailFmt("{}: no brush has a thickness of {}.", VYK_FUNCTION, thickness);
    PixelData stamp(kSampleType32f, kSampleLayoutY, length, length, "");
    StrokeBuffer buffer(labeledMask.GetValidRect());
    if (!buffer.IsValid()) return FailFmt("{}: failed creating stroke rasterization buffer.", VYK_FUNCTION);
    for (const BrushStroke& stroke : brush.strokes)
    {
        // Drawn again for each stroke because the flow may differ. Percentages become fractions,
        // so 50 is passed as 0.5.
        if (!GenerateOneBrushStampPattern(radius, feather, static_cast<float>(stroke.flow) / 100, stamp))
            return FailFmt("{}: unable to generate Brush Stamp image.", VYK_FUNCTION);
        // Starts at 0 for each stroke, which puts the first stamp on the first point of the path
        // and not at a distance left over from the stroke before.
        float residual = 0;
        std::vector<Path> runs;
        if (!FindBrushSamples(GetPathUnnormalized(stroke.path, labeledMask.GetSize()), radius, feather,
                              GetSurroundings(labeledMask, radius), residual, runs))
            return FailFmt("{}: unable to generate Sampling Points for Brush.", VYK_FUNCTION);
        for (const Path& run : runs)
            for (const Point2D_T<float>& sample : run)
                buffer.Stamp(stamp, sample);
        // Stamps gather in the buffer first, so the opacity is applied once to the stroke and not
        // to each stamp.
        buffer.MoveTo(*mask, static_cast<float>(stroke.opacity) / 100);
    }
    return true;
}

// Strokes may differ in thickness here, as each is painted with its own radius.
bool ConvertBrushDataToLabeledMask(const BrushData& brush, float maskValue, float outsideMaskValue,
                                   VYKImage& labeledMask)
{
    // clang-format off
    VYK_REQUIRE(false, CheckPixelDataTypesLayouts(labeledMask, {kSampleType32f, kSampleType16s, kSampleType8u}, {kSampleLayoutY}));
    // The text is a non-null pointer and so counts as true. It doesn't change the condition, but
    // becomes part of the checked expression.
    VYK_REQUIRE(false, maskValue != outsideMaskValue && "maskValue and outsideMaskValue must be different.");
    // clang-format on
    if (!Fill(labeledMask, outsideMaskValue))
        return FailFmt("{}: failed to initialize the mask.", VYK_FUNCTION);
    for (const BrushStroke& stroke : brush.strokes)
    {
        // Such a stroke paints nothing and is not an error. Without this test, a thickness of 0
        // would fail in FindBrushSamples.
        if (stroke.thickness == 0 || stroke.path.empty()) continue;
        // Picks the T that matches the samples of the image; the check at the top has already
        // limited them to these three types.
        const bool painted = SwitchOnExplicitType<kSampleType8u, kSampleType16s, kSampleType32f>(
            labeledMask.GetSampleType(),
            [&]<class T>() { return PaintStroke<T>(stroke, maskValue, labeledMask); });
        if (!painted) return FailFmt("{}: Failed sampling stamps.", VYK_FUNCTION);
    }
    return true;
}

// Returns false without a message and leaves the image as it was if there are no strokes or no
// thickness.
bool ComputeDistanceTransformToPath(const BrushData& brush, VYKImage& distanceImage)
{
    // clang-format off
    VYK_REQUIRE(false, CheckPixelDataTypesLayouts(distanceImage, {kSampleType32f}, {kSampleLayoutY}));
    // clang-format on
    if (brush.strokes.empty()) return false;
    const float thickness = brush.GetSameThickness_throw();
    if (thickness == 0) return false;

    // Serves as both the starting value and the reach around a segment, so pixels beyond the reach
    // keep the largest distance. A thickness of 5 gives 3.
    const float farthest = std::ceil(thickness * 0.5f);
    if (!Fill(distanceImage, farthest)) return FailFmt("{}: failed to initialize the mask.", VYK_FUNCTION);
    for (const BrushStroke& stroke : brush.strokes)
        ForEachSegment(GetPathUnnormalized(stroke.path, distanceImage.GetSize()),
                       [&](const Point2D_T<float>& start, const Point2D_T<float>& end) {
                           // The image must be filled before this, since the new distances are
                           // weighed against the values already there.
                           ForEachRowNearSegment<float>(distanceImage, start, end, farthest, LowerToDistance);
                       });
    return true;
}

}  // namespace Vyk
