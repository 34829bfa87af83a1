/*
 * Finds the temperature and tint that belong to given multipliers or to a grey colour. Bodies that
 * use a DNG colour spec are solved directly from the metadata; for the others, a search steps
 * through the temperatures, gets the ratios of each tint from the body and solves for the tint
 * between neighbours. SameScale and NeutralColour are the two targets of that search: they propose
 * tints and rate them by a cost. The public methods bring their input to the terms of the body's
 * ratios with the sample gains before they search.
 */
#include <Vyk/Cameras/ICameraBody.h>
#include <Vyk/Metadata/DNG/DngColorSpec.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/DNG/DngSampleGains.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace
{

constexpr float kLowestTemperature = 2000;
constexpr float kHighestTemperature = 50000;
constexpr float kLowestTint = -200;
constexpr float kHighestTint = 200;

/// A value that changes with the tint, between two tints that the body knows.
struct Line
{
    float start = 0;
    float slope = 0;

    // The two tints must differ, as their distance is the divisor. Through 2 at tint 0 and 1 at
    // tint 100, the slope is -0.01 and the start 2.
    static Line Through(float tintA, float valueA, float tintB, float valueB)
    {
        const float slope = (valueB - valueA) / (tintB - tintA);
        return {valueA - slope * tintA, slope};
    }

    Line operator*(float factor) const { return {start * factor, slope * factor}; }
    Line operator-(const Line& other) const { return {start - other.start, slope - other.slope}; }
    float At(float tint) const { return slope * tint + start; }

    /// Not finite for a level line.
    float FindTint(float value) const { return (value - start) / slope; }
};

/// Looks for the lambda scales themselves, by their ratios to green.
struct SameScale
{
    static constexpr const char* kName = "FindTempTintOnGrid_sameScale";

    float red;
    float blue;

    // One tint fits red exactly and the other fits blue. They seldom agree, so GetCost decides
    // between them.
    std::array<float, 2> GetCandidates(const Line& redRatio, const Line& blueRatio, float) const
    {
        return {redRatio.FindTint(red), blueRatio.FindTint(blue)};
    }

    float GetCost(const Line& redRatio, const Line& blueRatio, float tint) const
    {
        return std::abs(redRatio.At(tint) - red) + std::abs(blueRatio.At(tint) - blue);
    }
};

/// Looks for the white balance that makes a raw colour neutral.
struct NeutralColour
{
    static constexpr const char* kName = "FindTempTintFromGrayColorOnGrid_rawColor";

    std::array<float, 3> colour;

    // The tints where red meets green, blue meets green, and red meets blue. The cost is a sum of
    // absolute values of straight lines, so it is least at one of these crossings or, once they
    // are clamped, at an end of the range. No finer steps over the tint are needed.
    std::array<float, 3> GetCandidates(const Line& redRatio, const Line& blueRatio, float firstTint) const
    {
        const Line red = redRatio * colour[0];
        const Line blue = blueRatio * colour[2];
        const auto find = [&](const Line& line, float value) {
            // A level line has no crossing, and dividing by its slope would give infinity or NaN.
            // The first tint is a valid candidate instead.
            return line.slope == 0 ? firstTint : line.FindTint(value);
        };
        return {find(red, colour[1]), find(blue, colour[1]), find(blue - red, 0)};
    }

    float GetCost(const Line& redRatio, const Line& blueRatio, float tint) const
    {
        const float red = (redRatio * colour[0]).At(tint);
        const float blue = (blueRatio * colour[2]).At(tint);
        return std::abs(red - colour[1]) + std::abs(blue - colour[1]) + std::abs(red - blue);
    }
};

// The highest possible cost lets the first real candidate replace it. If none ever does, the
// search still succeeds, with the lowest temperature and tint.
struct Match
{
    float cost = std::numeric_limits<float>::max();
    float temperature = kLowestTemperature;
    float tint = kLowestTint;
};

/// Tries what lies between all neighbouring tints; ties keep the first match.
template <class Target>
void MatchTints(const Target& target, const std::map<int, std::pair<float, float>>& ratios, float temperature,
                Match& best)
{
    const auto limit = [](int tint) {
        return std::clamp(static_cast<float>(tint), kLowestTint, kHighestTint);
    };
    // Needs at least one entry, since std::next would otherwise step past the end;
    // SearchTemperatures checks that. With a single tint there is no pair and nothing is tried.
    for (auto next = std::next(ratios.begin()), last = ratios.begin(); next != ratios.end(); last = next++)
    {
        const float first = limit(last->first);
        const float end = limit(next->first);
        // Keys beyond the same limit, such as 220 and 250, both become 200. Line::Through would
        // divide by zero for them.
        if (end - first < std::numeric_limits<float>::epsilon()) continue;
        const Line red = Line::Through(first, last->second.first, end, next->second.first);
        const Line blue = Line::Through(first, last->second.second, end, next->second.second);
        for (const float candidate : target.GetCandidates(red, blue, first))
        {
            // A crossing outside this pair of tints is moved to the nearer end, so that the lines
            // are not used beyond the tints they were drawn through.
            const float tint = std::clamp(candidate, first, end);
            const float cost = target.GetCost(red, blue, tint);
            if (cost < best.cost) best = {cost, temperature, tint};
        }
    }
}

template <class Target>
bool SearchTemperatures(const ICameraBody& body, const Target& target, float lowest, float highest,
                        float step, float& temperature, float& tint)
{
    Match best;
    std::map<int, std::pair<float, float>> ratios;
    // The steps are whole numbers that a float holds exactly, so the highest temperature is tried
    // too: 481 of them for 2000 to 50000 in steps of 100.
    for (float candidate = lowest; candidate <= highest; candidate += step)
    {
        if (!body.ApproximateTintScalesForTemperature(candidate, ratios))
            return Vyk::FailFmt("{}::{} : ApproximateTintScalesForTemperature failed", Target::kName,
                                __LINE__);
        if (ratios.empty()) return Vyk::FailFmt("{}::{} : Empty tint table", Target::kName, __LINE__);
        MatchTints(target, ratios, candidate, best);
    }
    // Set only after the whole range went well; a failure above leaves both outputs untouched.
    temperature = best.temperature;
    tint = best.tint;
    return true;
}

/// Coarse steps first, then fine ones around the match.
template <class Target>
bool Search(const ICameraBody& body, const Target& target, float& temperature, float& tint)
{
    constexpr float kStep = 100;
    // The second call starts from the temperature that the first one wrote, so their order
    // matters. A match at 5200 is refined from 5100 to 5300 in steps of 1, one at 2000 only from
    // 2000 to 2100.
    return SearchTemperatures(body, target, kLowestTemperature, kHighestTemperature, kStep, temperature,
                              tint) &&
           SearchTemperatures(body, target, std::max(kLowestTemperature, temperature - kStep),
                              std::min(kHighestTemperature, temperature + kStep), 1, temperature, tint);
}

/// By the colours that the file itself describes. The camera sees white as the neutral colour.
bool FindInDng(const VYKExif& exif, const Vector3<float>& neutral, float& temperature, float& tint)
{
    const auto colors = Vyk::DNGColorSpec::Create(Vyk::DngPropertyID(exif));
    if (!colors) return Vyk::FailFmt("{} Cannot create DNG ColorSpec object", "ComputeTempTintFromDNG");
    const Vyk::DNGTemperature found(colors->InvWhiteBalanceToXY(neutral));
    temperature = std::clamp(found.Temperature(), kLowestTemperature, kHighestTemperature);
    tint = std::clamp(found.Tint(), kLowestTint, kHighestTint);
    return true;
}

}  // namespace

bool ICameraBody::FindTempTintFromScales(const VYKExif& exif, const std::array<float, 3>& scales,
                                         float& temperature, float& tint) const
{
    constexpr float kSmallestScale = 0.001F;
    // The negated comparison also catches NaN. The scales become divisors below.
    if (std::ranges::any_of(scales, [](float scale) { return !(scale >= kSmallestScale); }))
        return Vyk::FailFmt("{}::{} : one of scales is too small", SameScale::kName, __LINE__);
    if (UsesDNGColorSpec())
        return FindInDng(exif, {scales[1] / scales[0], 1, scales[1] / scales[2]}, temperature, tint);
    const auto gains = Vyk::ReadSampleGains(exif);
    const SameScale target{gains[0] * scales[0] / scales[1], gains[2] * scales[2] / scales[1]};
    return Search(*this, target, temperature, tint);
}

bool ICameraBody::FindTempTintFromGreyColorNorm(const VYKExif& exif, const float (&grey)[3],
                                                float& temperature, float& tint) const
{
    constexpr float kRawScale = 32768;
    constexpr float kSmallestGreen = 0.00001F;
    if (UsesDNGColorSpec())
    {
        // The limit is meant for values multiplied by kRawScale, so it is divided by that here. It
        // keeps a green of zero from becoming a divisor.
        const float green = std::max(grey[1], kSmallestGreen / kRawScale);
        return FindInDng(exif, {grey[0] / green, 1, grey[2] / green}, temperature, tint);
    }
    NeutralColour target;
    const auto gains = Vyk::ReadSampleGains(exif);
    // Gains divide a colour where they multiply scales in FindTempTintFromScales. The common
    // factor kRawScale changes the size of the cost but not which tint fits best.
    for (int i = 0; i < 3; ++i)
        target.colour[i] = grey[i] * kRawScale / gains[i];
    return Search(*this, target, temperature, tint);
}

std::optional<float> ICameraBody::FindExposureCompensationScaleAsShot(const VYKExif& exif,
                                                                      const std::array<float, 3>& scales,
                                                                      float temperature, float tint) const
{
    float bodyScales[3];
    if (!GetWBLambdaScales(&exif, temperature, tint, bodyScales)) return std::nullopt;
    // Compares green with green: 1.2 asked for and 1 from the body give 1.2. A zero on either side
    // gives the neutral 1, while a failed lookup gives no value.
    return bodyScales[1] != 0 && scales[1] != 0 ? scales[1] / bodyScales[1] : 1.0F;
}
