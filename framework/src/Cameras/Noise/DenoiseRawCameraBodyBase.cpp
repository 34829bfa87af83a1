/*
 * Supplies the common denoising settings and the way from a table of measured noise to the figures
 * for one ISO speed. A request for noise looks for a table, settles the speed and interpolates
 * between the nearest rows. The methods call each other virtually, so a derived class can replace
 * just the table, the speed or the mean size and keep the rest. Nothing is cached, and failure is
 * told by the return value.
 */
#include "Cameras/Noise/DenoiseRawCameraBodyBase.h"

#include <Vyk/Cameras/Noise/NoiseCurve.h>

#include "Cameras/Bodies/CameraBodySettings.h"
#include "Cameras/IsoSpeed.h"
#include "Cameras/PiecewiseLinear.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"

#include <cmath>

namespace
{

/// The level at which noise is compared.
constexpr float kGrayLevel = 5898;

bool CheckReady(const NoiseCurve& curve, const char* function)
{
    if (!curve.IsReady()) Vyk::LogErrorFmt("{}: Noise curve is not yet ready to use", function);
    return curve.IsReady();
}

}  // namespace

std::optional<NoiseData> InterpolateNoise(std::span<const ISONoiseCoeff> rows, unsigned iso)
{
    // The binary search below needs ascending speeds. Equal neighbours are refused as well, since
    // a table should have one answer for each speed.
    if (rows.empty() ||
        std::ranges::adjacent_find(rows, std::ranges::greater_equal(), &ISONoiseCoeff::iso) != rows.end())
        return std::nullopt;
    const auto high = std::ranges::lower_bound(rows, iso, {}, &ISONoiseCoeff::iso);
    if (high == rows.end()) return rows.back().noise;
    // Must come before the step back to the previous row, which the first row does not have.
    if (high == rows.begin() || high->iso == iso) return high->noise;

    const auto low = high - 1;
    // The speed lies strictly between the two rows here, so neither difference can wrap around or
    // be 0. For ISO 150 between rows at 100 and 200 the share is 0.5, and slopes of 2 and 4 give
    // 3.
    const float share = static_cast<float>(iso - low->iso) / static_cast<float>(high->iso - low->iso);
    const auto blend = [&](float NoiseData::*term) {
        return low->noise.*term + (high->noise.*term - low->noise.*term) * share;
    };
    return NoiseData{blend(&NoiseData::prnu), blend(&NoiseData::slope), blend(&NoiseData::darkNoise)};
}

bool DenoiseRawCameraBodyBase::GetRawNoiseCurveCoeffTable(const ISONoiseCoeff*& rows, unsigned& count,
                                                          Vyk::RGBChannel) const
{
    // One table serves for every channel unless a derived class overrides this method.
    return GetDefaultRawNoiseCurveCoeffTable(rows, count);
}

bool DenoiseRawCameraBodyBase::GetDefaultRawNoiseCurveCoeffTable(const ISONoiseCoeff*&, unsigned&) const
{
    return false;
}

bool DenoiseRawCameraBodyBase::GetRawNoiseCurveCoeffs(const VYKExif* exif, NoiseData& noise,
                                                      Vyk::RGBChannel channel, unsigned iso) const
{
    const ISONoiseCoeff* rows = nullptr;
    unsigned count = 0;
    // The table of the channel goes first. The default one is tried again for derived classes
    // whose own lookup by channel fails without asking for it.
    if (GetRawNoiseCurveCoeffTable(rows, count, channel) || GetDefaultRawNoiseCurveCoeffTable(rows, count))
        return GetNoiseFromTable(exif, {rows, count}, noise, iso);
    return Vyk::FailFmt("{}: Failed to get raw noise curve coeff.",
                        "DenoiseRawCameraBodyBase::GetRawNoiseCurveCoeffs");
}

bool DenoiseRawCameraBodyBase::GetNewRawNoiseCurveCoeffs(const VYKExif* exif, NoiseData& noise,
                                                         Vyk::RGBChannel channel, unsigned iso) const
{
    // A class that overrides only GetRawNoiseCurveCoeffs thereby changes the new curve too.
    return GetRawNoiseCurveCoeffs(exif, noise, channel, iso);
}

bool DenoiseRawCameraBodyBase::GetNoiseFromTable(const VYKExif* exif, std::span<const ISONoiseCoeff> rows,
                                                 NoiseData& noise, unsigned iso) const
{
    // The speed is a copy, so the caller's 0 stays 0. The noise is written only if a row was
    // found.
    if (iso == 0 && !GetRAWDenoisingISO(exif, iso)) return false;
    const auto found = InterpolateNoise(rows, iso);
    if (found) noise = *found;
    return found.has_value();
}

bool DenoiseRawCameraBodyBase::GetRAWDenoisingISO(const VYKExif* exif, unsigned& iso) const
{
    const VYKPropertyID sensorIso = Tags::kVykSensorIso;
    // The sensor's own ISO speed takes precedence. If its tag is there but malformed, the call
    // fails and does not fall back to the recorded speed. Without the tag, a DNG file that tells
    // no speed can still count as ISO 100 through ReadIsoSpeed.
    if (!exif->HasTag(sensorIso))
    {
        const auto speed = ReadIsoSpeed(*exif);
        if (speed) iso = *speed;
        return speed.has_value();
    }
    if (exif->GetTagType(sensorIso) == kPropertyTypeLong && exif->GetTagValuesCount(sensorIso) == 1)
        return exif->GetTagValueAs(sensorIso, &iso);
    return Vyk::FailFmt("{}: Sensor ISO tag has invalid type or size, 1 unsigned long expected",
                        "DenoiseRawCameraBodyBase::GetRAWDenoisingISO");
}

bool DenoiseRawCameraBodyBase::GetDenoiseBounds(float& low, float& high) const
{
    low = 2;
    high = 5;
    return true;
}

bool DenoiseRawCameraBodyBase::GetDenoiseLevelCount(const VYKExif*, int& count) const
{
    count = 4;
    return true;
}

bool DenoiseRawCameraBodyBase::GetHCoeff(const VYKExif* exif, const NoiseCurve& curve, float& h) const
{
    constexpr const char* kFunction = "DenoiseRawCameraBodyBase::GetHCoeff";
    unsigned width = 0;
    unsigned height = 0;
    if (!CheckReady(curve, kFunction)) return false;
    if (!GetMeanSize(exif, curve, width, height)) return Vyk::FailFmt("{}: GetMeanSize fails", kFunction);
    const float variance = curve.ComputeVarianceForGrayLevel(kGrayLevel, 1);
    // Each width has its own formula. At width 5 a variance of 10000 gives 0.17 + 0.13 = 0.30; at
    // width 9 a variance of 20000 gives about 0.18. A derived class whose GetMeanSize returns
    // another width must override GetHCoeff as well.
    switch (width)
    {
        case 5: h = variance * 1.7e-5F + 0.13F; return true;
        case 9: h = std::log(variance) * 0.0571F - 0.3839F; return true;
        default: return Vyk::FailFmt("{}: meanWidth mismatches", kFunction);
    }
}

bool DenoiseRawCameraBodyBase::GetDenoiseBlockSize(const VYKExif*, int& size) const
{
    size = 64;
    return true;
}

bool DenoiseRawCameraBodyBase::GetMeanSize(const VYKExif*, const NoiseCurve& curve, unsigned& width,
                                           unsigned& height) const
{
    if (!CheckReady(curve, "DenoiseRawCameraBodyBase::GetMeanSize")) return false;
    // More noise needs a wider mean: a variance of 16300 or more at the gray level takes 9 by 9.
    width = height = curve.ComputeVarianceForGrayLevel(kGrayLevel, 1) < 16300 ? 5 : 9;
    return true;
}

bool DenoiseRawCameraBodyBase::GetDenoiseCount(int& count) const
{
    count = 40;
    return true;
}

bool DenoiseRawCameraBodyBase::GetIsoFactor(const VYKExif* exif, float& factor) const
{
    static constexpr IsoStep kFactors[] = {{150, 0.3F},   {500, 0.35F}, {900, 0.4F},
                                           {1100, 0.45F}, {1800, 0.5F}, {4000, 0.55F}};
    unsigned iso = 0;
    if (!GetRAWDenoisingISO(exif, iso)) return false;
    factor = *IsoSteps(kFactors, 0.6F, std::nullopt).At(iso);
    return true;
}

bool DenoiseRawCameraBodyBase::GetADPParameters(const VYKExif*, float x, float& noiseCurveThreshold,
                                                float& toneCurveThreshold, bool& flag) const
{
    static constexpr Vyk::Point2D_T<float> kThresholds[] = {
        {211.07477F, 5}, {297.76892F, 3.5F}, {426.7229F, 3.5F}, {614.3197F, 3.5F}, {901.712F, 3}};
    // The noise threshold falls from 5 to 3 as x grows from about 211 to 902, while the tone
    // threshold and the flag do not depend on x.
    noiseCurveThreshold = Vyk::PiecewiseLinearInterpolation(x, kThresholds);
    toneCurveThreshold = 4000;
    flag = false;
    return true;
}

bool DenoiseRawCameraBodyBase::GetPowerLawCoefficients(const VYKExif*, float& p1, float& p2, float& p3,
                                                       float& p4, float& p5, const float& in1,
                                                       const float& in2, const float& in3) const
{
    // The exponents are negative, so the results fall as the inputs grow, and an input of 0 gives
    // infinity. With in2 = 1, p1 is about 55.2, p2 twice that and p3 about 0.22.
    p1 = 55.243694F * std::pow(in2, -0.27297023F);
    p2 = p1 + p1;
    p3 = p1 / 256;
    p4 = 17.454208F * std::pow(in1, -0.17016366F);
    p5 = 17.328575F * std::pow(in3, -0.1717376F);
    return true;
}

bool DenoiseRawCameraBodyBase::GetLinearCoefficients(const VYKExif*, float& p1, float& p2, float& p3,
                                                     float& p4, float& p5, const float& in1, const float& in2,
                                                     const float& in3) const
{
    constexpr float kHighest = 32767;
    // Here the results grow with the inputs and are capped. With in2 = 1000, p1 is about 109.3 and
    // p2 about 218.1. As p3 comes from the capped p1, it stays below 128.
    p1 = std::min(in2 * 0.102996916F + 6.336876F, kHighest);
    p2 = std::min(in2 * 0.19351865F + 24.615957F, kHighest);
    p3 = p1 / 256;
    p4 = std::min(in1 * 0.08385173F + 1.175731F, kHighest);
    p5 = std::min(in3 * 0.08385173F + 1.175731F, kHighest);
    return true;
}

bool DenoiseRawCameraBodyBase::GetDenoiseGain(const VYKExif*, float, float& gain) const
{
    gain = 1.5F;
    return true;
}
