/*
 * Computes a mask whose weight depends on how close a pixel is to the controls, both in place and
 * in colour. The constructor reads the reference colour of each control, derives limits for the
 * distance tests and collects the region where controls can act. For a position in that region,
 * the mask position is mapped to the estimate image, the colour there is interpolated once, and
 * each control yields a strength. ComputeWeight averages the opacities by these strengths together
 * with a faint background; ComputeLumaXStrength sums the strengths of controls with positive
 * opacity. Outside the region the controls are skipped.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Masks/AxialGradientMask.h>
#include <Vyk/Core/Masks/ControlPointMask.h>

#include "Core/Masks/EllipseAngle.h"
#include "Core/Masks/EstimateInterpolation.h"
#include "Core/Masks/NearestInteger.h"
#include "PixelProcessing/OpenCVHelpers.h"

#include <algorithm>
#include <cmath>

namespace Vyk
{

namespace
{

/// The background counts this much beside the strengths of the controls.
constexpr float kBackgroundStrength = 1e-6f;
/// A control point has no effect beyond this multiple of its radius.
constexpr float kReach = 8;
// The largest signed 16-bit sample, which turns a luminance into a fraction of 1.
constexpr float kFullLuminance = 32767;

/// The colour of one pixel, the nearest one for a position outside the image.
std::array<std::int16_t, 3> ReadColor(const IQbQrEstimate& estimate, const Point2D_T<float>& position)
{
    // Whole coordinates avoid blending with neighbours: an x of 12.7 reads pixel 12.
    const auto color = estimate.InterpolateColor({std::trunc(position.x), std::trunc(position.y)});
    return {static_cast<std::int16_t>(color[0]), static_cast<std::int16_t>(color[1]),
            static_cast<std::int16_t>(color[2])};
}

// Sums the weighted differences of the three planes. With selectivities of 1, a difference of 1000
// adds 5.55 in luminance, 10.08 in Qb and 19.76 in Qr.
template <class Control>
float ComputeColorDistance(const Control& control, const std::array<int, 3>& color)
{
    const auto distance = [&](std::size_t plane) {
        return static_cast<float>(std::abs(color[plane] - control.referenceColor[plane]));
    };
    return distance(1) * control.chrominanceQbFactor + distance(0) * control.luminanceFactor +
           distance(2) * control.chrominanceQrFactor;
}

// The upright box around the turned ellipse at full reach. Each half side combines what both axes
// add in that direction: radius 10, second radius 20 and angle 0 give 160 by 80, so the box
// measures 320 by 160.
Rect GetBox(const ControlPointInfo& point, const Size& imageSize)
{
    constexpr float kQuarterTurn = 1.5707964f;
    const float angle = GetEllipseAngle(point.angleOfSecondAxis);
    const float first = kReach * point.radius, second = kReach * point.radiusOfSecondAxis;
    // More than the whole image would only leave the range of whole pixels.
    const auto limit = static_cast<float>(imageSize.GetWidth()) + static_cast<float>(imageSize.GetHeight());
    const auto combine = [limit](float a, float b) { return std::min(std::sqrt(a * a + b * b), limit); };
    const float halfWidth = combine(first * std::cos(angle + kQuarterTurn), second * std::cos(angle));
    const float halfHeight = combine(first * std::sin(angle + kQuarterTurn), second * std::sin(angle));
    return {RoundToInt(point.center.x - halfWidth), RoundToInt(point.center.y - halfHeight),
            RoundToInt(2 * halfWidth), RoundToInt(2 * halfHeight)};
}

/// Where the controls can act, in pixels of the mask.
Region FindValidRegion(const std::vector<ControlPointInfo>& points, const std::vector<ControlLineInfo>& lines,
                       const IQbQrEstimate& estimate, const Size& maskSize)
{
    const Rect maskRect = Rect::FromSize(maskSize);
    if (maskRect.IsEmpty()) return {};
    const Rect imageRect = estimate.GetImage()->GetValidRect();
    const Size& imageSize = estimate.GetImage()->GetSize();
    Region region;
    const auto add = [&](Rect imageBox) {
        if (!imageBox.Clip(imageRect)) return;
        // Rounded outwards, or the last row or column of the mask can be lost.
        Rect box = OpenCVHelpers::RescaleROI(imageBox, double(maskSize.GetWidth()) / imageSize.GetWidth(),
                                             double(maskSize.GetHeight()) / imageSize.GetHeight());
        if (box.Clip(maskRect)) region.Add(box);
    };
    for (const ControlLineInfo& line : lines)
    {
        // The normal points to the side without correction, so it is negated to get the half plane
        // where the line acts.
        const Rect box =
            GetHalfPlaneBoundingBox(imageSize, {-line.normal.x, -line.normal.y}, line.noCorrectionPoint);
        // One line that covers the image makes the whole mask valid, whatever the other controls
        // add.
        if (box == Rect::FromSize(imageSize)) return maskRect;
        add(box);
    }
    for (const ControlPointInfo& point : points)
        add(GetBox(point, imageSize));
    return region;
}

}  // namespace

ControlPoint::ControlPoint(const std::vector<DenormalizedControlPointBase>& points,
                           const std::vector<DenormalizedControlLineBase>& lines,
                           std::shared_ptr<const VYKImage> image, const Size& size, float backgroundOpacity)
    : estimate_(std::move(image), size), size_(size), backgroundOpacity_(backgroundOpacity)
{
    const Size& imageSize = estimate_.GetImage()->GetSize();
    const auto lengths = static_cast<float>(imageSize.GetWidth() + imageSize.GetHeight());
    for (const DenormalizedControlPointBase& point : points)
    {
        // Radii of 10 and 20 give a reach of 160 pixels. The last value below is the distance
        // bias, which weakens large points: radius 50 in an image of 600 by 400 gives 100 / 1000 *
        // 20 + 1 = 3. Being at least 1, it also keeps the strength finite at the centre.
        const float reach = kReach * std::max(point.radius, point.radiusOfSecondAxis);
        points_.push_back({point, ReadColor(estimate_, point.center),
                           std::min(imageSize.Max(), RoundToInt(reach)),
                           (point.radius + point.radius) / lengths * 20 + 1});
    }
    for (const DenormalizedControlLineBase& line : lines)
        lines_.push_back({line, ReadColor(estimate_, line.referenceColorPoint)});
    // Must come last, since the region is built from the finished points and lines.
    validRegion_ = FindValidRegion(points_, lines_, estimate_, size);
}

// Calls the function with each control and its strength, points first. Callers check the valid
// region beforehand.
template <class Function>
void ControlPoint::ForEachStrength(const Point2D_T<int>& position, Function&& function) const
{
    const Point2D_T<float> imagePosition = estimate_.GetPosition(position);
    const std::array<int, 3> color = ComputeInterpolatedColorAtPos(imagePosition);
    for (const ControlPointInfo& point : points_)
        function(point, ComputeStrength(point, imagePosition, color));
    for (const ControlLineInfo& line : lines_)
        function(line, ComputeStrength(line, imagePosition, color));
}

[[gnu::flatten]] float ControlPoint::ComputeWeight(const Point2D_T<int>& position) const
{
    if (!validRegion_.Contains(position)) return backgroundOpacity_;
    float strengths = 0, weightedOpacities = 0;
    ForEachStrength(position, [&](const auto& control, float strength) {
        strengths += strength;
        weightedOpacities += strength * control.opacity;
    });
    // Two controls of equal, large strength with opacities 1 and 0 give about 0.5. If all
    // strengths are zero, the small background term prevents a division by zero and the result is
    // the background opacity.
    return (backgroundOpacity_ * kBackgroundStrength + weightedOpacities) / (strengths + kBackgroundStrength);
}

// A plain sum, not an average, so it grows with the number of controls. Each strength is scaled by
// the luminance of its reference colour; controls with opacity 0 or less add nothing.
float ControlPoint::ComputeLumaXStrength(const Point2D_T<int>& position) const
{
    if (!validRegion_.Contains(position)) return 0;
    float sum = 0;
    ForEachStrength(position, [&](const auto& control, float strength) {
        if (control.opacity > 0)
            sum += strength * (static_cast<float>(control.referenceColor[0]) / kFullLuminance);
    });
    return sum;
}

// The first point decides, then the first line if there are no points; without controls it is 0.
float ControlPoint::GetReferenceLuminance() const
{
    if (!points_.empty()) return static_cast<float>(points_[0].referenceColor[0]) / kFullLuminance;
    if (!lines_.empty()) return static_cast<float>(lines_[0].referenceColor[0]) / kFullLuminance;
    return 0;
}

bool ControlPoint::TestIntersection(const Rect& rect) const
{
    // With a background, pixels outside the valid region have a weight too, so no rectangle can be
    // skipped.
    return backgroundOpacity_ != 0 || validRegion_.IntersectsWith(rect);
}

Region ControlPoint::GetValidRegion() const
{
    return backgroundOpacity_ != 0 ? Region(Rect::FromSize(size_)) : validRegion_;
}

std::array<int, 3> ControlPoint::ComputeInterpolatedColorAtPos(const Point2D_T<float>& position) const
{
    // Keeps the fraction of the position, unlike ReadColor, and then cuts the result to whole
    // numbers.
    const std::array<float, 3> color = InterpolateEstimate<3>(*estimate_.GetImage(), position);
    return {TruncateToInt(color[0]), TruncateToInt(color[1]), TruncateToInt(color[2])};
}

// The strength falls with the cube of colour distance plus place distance. With a matching colour
// and a bias of 3 it is 1/27 at the centre and about 9e-7 at the radius, close to the background's
// 1e-6, so an opacity of 1 over a background of 0 gives a weight of nearly one half there.
float ControlPoint::ComputeStrength(const ControlPointInfo& point, const Point2D_T<float>& position,
                                    const std::array<int, 3>& color)
{
    const float dx = position.x - point.center.x, dy = position.y - point.center.y;
    const auto reach = static_cast<float>(point.boxRadius);
    // A cheap test on a square that spares distant pixels the root and the power.
    if (std::abs(dx) > reach || std::abs(dy) > reach) return 0;

    float x = dx, y = dy;
    if (!point.isCircle)
    {
        const auto& [m0, m1, m2, m3] = point.ellipseMatrix;
        x = m2 * dx + m3 * dy;
        y = m0 * dx + m1 * dy;
    }
    // The small addend allows a radius of 0.
    float distance = std::sqrt(x * x + y * y) / (point.radius + 0.001f);
    // A power above 1 hardens the edge: with 6, a distance of 0.5 shrinks to about 0.016, while
    // distances beyond 1 grow.
    if (point.hasFeathering) distance = std::pow(distance, point.featheringFactor);
    const float sum = ComputeColorDistance(point, color) + distance * 100 + point.distanceBias;
    return 1 / (sum * sum * sum);
}

float ControlPoint::ComputeStrength(const ControlLineInfo& line, const Point2D_T<float>& position,
                                    const std::array<int, 3>& color)
{
    // Measured from the no correction end towards full correction, so it is zero or negative where
    // the line has no effect.
    const float distance = (line.noCorrectionPoint.x - position.x) * line.normal.x +
                           (line.noCorrectionPoint.y - position.y) * line.normal.y;
    if (!(distance > 0)) return 0;
    float strength = line.peakStrength;
    if (distance < line.width)
    {
        const float u = distance * line.invWidth;
        // A smooth ramp, flat at both ends: u = 0.25 gives 0.156 and u = 0.5 gives 0.5 of the
        // peak.
        strength *= 3 * u * u - 2 * u * u * u;
    }
    const float colorDistance = ComputeColorDistance(line, color);
    // The divisor is chosen to match the background strength of 1e-6. With an equal colour,
    // opacity 1 and a background of 0, a lone line gets a weight equal to its strength: 0.975 /
    // 25000 is 3.9e-5, and 39 / 40 is 0.975. A colour distance of 50 adds 125000 to the divisor
    // and lowers the weight to about 0.87.
    return strength / (colorDistance * colorDistance * colorDistance + (1 - strength) / 1e-6f);
}

}  // namespace Vyk
