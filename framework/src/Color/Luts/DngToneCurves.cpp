/*
 * Builds 16s tone tables by evaluating a float curve at the index of each entry. One path sends
 * levels through Darken and then through a spline over a DNG profile's control points; the other
 * draws a brightening ramp with curved ends. The tone curve uses just the negative part of the
 * exposure and the ramp just the positive part, so the same value can go to both.
 */
#include <Vyk/Color/Luts/DngToneCurves.h>
#include <Vyk/Metadata/DNG/DngRenderingTags.h>
#include <Vyk/Platform/DngToneCurve.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Math/NaturalSpline.h"
#include "Foundation/Math/SaturateRound.h"

#include <algorithm>
#include <cmath>
#include <functional>

namespace Vyk
{

namespace
{

constexpr auto kWhite = static_cast<float>(kMaxDynamic16s);

/// Fills all entries with what the function makes of their levels.
template <class Function>
Lut MakeLut(const Function& function)
{
    Lut lut(kSampleType16s, kLutSize16s, Lut::kLutInitNone);
    auto* const entries = lut.BufferAs<std::int16_t>();
    for (unsigned i = 0; i < kLutSize16s; ++i)
        entries[i] = SaturateRoundNonNegative_T<std::int16_t>(function(static_cast<float>(i)));
    return lut;
}

// Requires two or more points, strictly growing in h, with both coordinates in [0, 1]. The search
// looks for a neighbour pair with h[i] >= h[i + 1], so repeated positions fail as well, and a NaN
// fails the range tests.
bool IsCurve(const std::vector<dng_point_real64>& points)
{
    const auto isInside = [](const dng_point_real64& point) {
        return point.h >= 0 && point.h <= 1 && point.v >= 0 && point.v <= 1;
    };
    const auto grows =
        std::ranges::adjacent_find(points, std::greater_equal(), &dng_point_real64::h) == points.end();
    return points.size() >= 2 && grows && std::ranges::all_of(points, isInside);
}

std::function<float(float)> MakeCurve(const std::vector<dng_point_real64>& points)
{
    // An unusable list, an empty one included, gives the identity instead of an error.
    if (!IsCurve(points)) return std::identity();
    std::vector<std::pair<float, float>> knots;
    for (const dng_point_real64& point : points)
        knots.emplace_back(static_cast<float>(point.h), static_cast<float>(point.v));
    return NaturalSpline(std::move(knots));
}

/// Darkens without darkening white: above a quarter of the range the curve bends up to it.
float Darken(float x, float gain)
{
    constexpr float kBend = 0.25F;
    const float beyond = std::max(x - kBend, 0.0F) / (1 - kBend);
    // At x = 1 the terms add up to gain + (1 - gain) = 1. With gain 0.5, x = 0.25 gives 0.125 and
    // x = 0.5 gives 0.25 + 0.5 / 9, about 0.306.
    return gain * x + (1 - gain) * beyond * beyond;
}

}  // namespace

Lut ComputeToneCurve(const dng_tone_curve& curve, float exposure)
{
    const auto evaluate = MakeCurve(curve.fCoord);
    // Exposure -1 gives gain 0.5; zero and above give 1, which makes Darken the identity.
    const float gain = std::exp2(std::min(exposure, 0.0F));
    return MakeLut(
        [&](float level) { return evaluate(std::clamp(Darken(level / kWhite, gain), 0.0F, 1.0F)) * kWhite; });
}

bool ComputeDNGToneCurveFromExif(const DngPropertyID& dng, float exposure, Lut& lut)
{
    // On failure lut keeps its former content.
    dng_tone_curve curve;
    if (!GetDNGProfileToneCurve(dng, curve))
        return FailFmt("{} Cannot retrieve control points tag from exit", VYK_FUNCTION);
    lut = ComputeToneCurve(curve, exposure);
    return true;
}

float EvaluateQuasiBezierCurveAt(float x, const Point2D_T<float>& a, const Point2D_T<float>& b,
                                 const Point2D_T<float>& c)
{
    // The result lies on the line from a to the point at share t between b and c, so the curve
    // leaves a towards b and ends in c. For a (0, 0), b (1, 0), c (2, 2), x = 1 gives t = 0.5, the
    // point (1.5, 1) and the value 0.667. The equality tests keep coinciding points from dividing
    // by zero.
    const float t = c.x == a.x ? 0 : (x - a.x) / (c.x - a.x);
    const float u = b.x + t * (c.x - b.x);
    const float slope = u == a.x ? 0 : (b.y + t * (c.y - b.y) - a.y) / (u - a.x);
    return a.y + (x - a.x) * slope;
}

float EvaluateExposureCurveAt(float x, const Point2D_T<float>& p0, const Point2D_T<float>& p1,
                              const Point2D_T<float>& p2, const Point2D_T<float>& p3,
                              const Point2D_T<float>& p4, const Point2D_T<float>& p5)
{
    // Both ends start from their joint with the straight middle. The middle runs from (p1.x, 0) to
    // (p4.x, kWhite), so p1 and p4 must have these heights and p2 and p3 must lie on that line, or
    // the curve jumps at the joints.
    if (x <= p2.x) return EvaluateQuasiBezierCurveAt(x, p2, p1, p0);
    if (x >= p3.x) return EvaluateQuasiBezierCurveAt(x, p3, p4, p5);
    return (x - p1.x) * kWhite / (p4.x - p1.x);
}

Lut ComputeExposureRamp(int blackMode, float exposure)
{
    constexpr float kToe = 0.005F;
    const float black = blackMode == 0 ? kToe * kWhite : 0;
    // Exposure 1 halves the level that reaches white. With black at 0, a quarter of kWhite then
    // maps to half of it.
    const float top = kWhite / std::exp2(std::max(exposure, 0.0F));
    const auto getPoint = [&](float share) {
        return Point2D_T<float>{black + share * (top - black), share * kWhite};
    };
    return MakeLut([&](float level) {
        return EvaluateExposureCurveAt(level, {0, 0}, getPoint(0), getPoint(kToe), getPoint(0.5F),
                                       getPoint(1), {kWhite, kWhite});
    });
}

}  // namespace Vyk
