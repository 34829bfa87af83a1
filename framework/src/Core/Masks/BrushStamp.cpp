/*
 * Draws a single round brush or eraser stamp and tells how far apart stamps should lie. The public
 * functions choose the sample type and pass a BrushTip to DrawStamp, which checks it, works out
 * one quarter of the circle and mirrors it to the other three. The spacing uses the same curve as
 * the strengths, so a change to one has to be made in the other.
 */
#include <Vyk/Core/Masks/BrushStamp.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Operations/PixelFill.h>

#include "Core/Masks/StampLength.h"
#include "Foundation/Errors/Checks.h"
#include "PixelProcessing/PixelRows.h"

#include <cmath>

namespace Vyk
{

namespace
{

constexpr const char* kPainter = "Vyk::GenerateOneBrushStampPattern_T";

// DrawStamp unpacks the members by position and the callers fill them the same way, so their order
// matters.
struct BrushTip
{
    float radius;
    float feather;
    float flow;
    bool erases;
};

// NaN fails both comparisons and is refused.
bool IsFraction(float value) { return value >= 0 && value <= 1; }

/// Strengths of the pixels to the right of a stamp's centre line: flat inside, then the tail of a Gaussian
/// curve.
std::vector<float> ComputeStrengths(const BrushTip& tip, int y, int count)
{
    // A radius of 10 and a feather of 0.5 give a flat part of 5 and a sigma of 1.25. At a distance
    // of 7.5 the weight is exp(-6.25 / 3.125), about 0.14.
    const float innerRadius = (1 - tip.feather) * tip.radius;
    const float sigma = (tip.radius - innerRadius) * 0.25f;
    const float divisor = 2 * (sigma * sigma);
    std::vector<float> strengths(static_cast<std::size_t>(count));
    for (int x = 0; x < count; ++x)
    {
        const auto distance = static_cast<float>(std::hypot(static_cast<double>(x), static_cast<double>(y)));
        const float beyond = distance - innerRadius;
        // With a feather of 0 the divisor is 0, but the inner radius then equals the radius and
        // the first two cases cover all distances, so nothing is divided.
        const float weight = distance <= innerRadius  ? 1
                             : distance >= tip.radius ? 0
                                                      : std::exp(-(beyond * beyond) / divisor);
        strengths[static_cast<std::size_t>(x)] = weight * tip.flow;
    }
    return strengths;
}

template <class T>
T ToSample(float strength, bool erases)
{
    if constexpr (std::is_same_v<T, float>) return erases ? 1 - strength : strength;
    // Adding 0.5 rounds to the nearest value: 0.5 becomes 128. The eraser is inverted after
    // rounding and gets 127, so the two add up to 255.
    const int value = TruncateToInt(strength * 255 + 0.5f);
    return static_cast<T>(erases ? 255 - value : value);
}

template <class T>
bool DrawStamp(const BrushTip& tip, PixelData& stamp)
{
    const auto& [radius, feather, flow, erases] = tip;
    if (!(radius >= 0) || !IsFraction(feather) || !IsFraction(flow))
        return FailFmt("{} - invalid brush parameters (radius: {}, feather: {}, flow: {})", kPainter, radius,
                       feather, flow);
    const int width = stamp.Width(), height = stamp.Height(), length = GetStampLength(radius);
    if (width < length || height < length)
        return FailFmt(
            "{} - output brush stamp image must have size equal or greater to length of stamp (2xradius+1) - "
            "width {}, height {}, lengthStamp {}",
            kPainter, width, height, length);
    // Pixels outside the stamp need the value for no strength, which is 0 for a brush but 1 or 255
    // for an eraser.
    if ((width > length || height > length) &&
        !FillPixelData(stamp, static_cast<float>(ToSample<T>(0, erases))))
        return FailFmt("{}: unable to fill brush stamp.", kPainter);

    // In an image of even size the centre lies on the lower of the two middle pixels: a width of 8
    // gives 3.
    const int reach = GetStampReach(radius), centerX = (width - 1) / 2, centerY = (height - 1) / 2;
    for (int y = 0; y <= reach; ++y)
    {
        // Rows at the same distance above and below the centre have equal strengths, so one
        // computation serves both and all channels. For y = 0 the same row is written twice with
        // the same values.
        const std::vector<float> strengths = ComputeStrengths(tip, y, reach + 1);
        for (int channel = 0; channel < stamp.NumChannels(); ++channel)
            for (const int row : {centerY - y, centerY + y})
            {
                const auto samples = ChannelRowOf<T>(stamp, channel, row);
                for (int x = 0; x <= reach; ++x)
                    samples[centerX - x] = samples[centerX + x] =
                        ToSample<T>(strengths[static_cast<std::size_t>(x)], erases);
            }
    }
    return true;
}

}  // namespace

// Both formulas give 0.5 at a radius of 10, so there is no jump. A radius of 20 gives 0.25, and
// from 500 on the result stays at 0.01.
float ComputeFeatherMin(float radius)
{
    return radius <= 10 ? radius * 0.05f : std::clamp(5 / radius, 0.01f, 1.0f);
}

bool ComputeSpacingForBrushStamping(float radius, float feather, float& spacing)
{
    if (!(radius >= 0) || !IsFraction(feather))
        return FailFmt("{} - invalid brush parameters (radius: {}, feather: {})", VYK_FUNCTION, radius,
                       feather);
    // Where the tail has fallen to this, the next stamp begins to fill up.
    constexpr float kOverlap = 0.9f;
    const float sigma = (radius - (1 - feather) * radius) * 0.25f;
    // Solves exp(-d * d / (2 * sigma * sigma)) = 0.9 for d, about 0.46 * sigma. The logarithm and
    // the -2 are both negative, so the root is taken of a value that is not.
    const float distance = std::sqrt(std::log(kOverlap) * (sigma * -2 * sigma));
    // A fifth of the radius is the least spacing, which matters for hard brushes. For a radius of
    // 10, a feather of 0 gives 2 and a feather of 1 gives about 2.3.
    spacing = std::max(2 * distance, radius * 0.2f);
    return true;
}

bool GenerateOneBrushStampPattern(float radius, float feather, PixelData& stamp)
{
    return GenerateOneBrushStampPattern(radius, feather, 1, stamp);
}

bool GenerateOneBrushStampPattern(float radius, float feather, float flow, PixelData& stamp)
{
    const BrushTip tip{radius, feather, flow, false};
    if (stamp.SampleType() == kSampleType8u) return DrawStamp<std::uint8_t>(tip, stamp);
    if (stamp.SampleType() == kSampleType32f) return DrawStamp<float>(tip, stamp);
    return FailFmt("{} : invalid brush stamp output types.", VYK_FUNCTION);
}

// Shares all checks and the curve with the brush stamp; the last member of the tip turns the
// strengths around.
bool GenerateOneEraserStampPattern(float radius, float feather, float flow, PixelData& stamp)
{
    const BrushTip tip{radius, feather, flow, true};
    if (stamp.SampleType() == kSampleType8u) return DrawStamp<std::uint8_t>(tip, stamp);
    if (stamp.SampleType() == kSampleType32f) return DrawStamp<float>(tip, stamp);
    return FailFmt("{} : invalid eraser stamp output types.", VYK_FUNCTION);
}

}  // namespace Vyk
