/*
 * Replaces some denoising settings for certain camera types. CreateBuiltInDenoiseBody maps a type
 * to its class, and types without a class of their own get a plain BuiltIn. The classes override a
 * few virtual methods and inherit the rest, so code in a base class that calls such a method gets
 * the changed answer. They add no state that changes: what varies with the image is read from its
 * metadata at each call, mostly by way of GetRAWDenoisingISO.
 */
#include <Vyk/Cameras/ICameraBody.h>
#include <Vyk/Cameras/Noise/NoiseCurve.h>
#include <Vyk/Metadata/DNG/DngNoiseProfile.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Exif/ExifStore.h>

#include "Cameras/FindCameraBody.h"
#include "Cameras/Noise/DenoiseRawCameraBodyBuiltIn.h"
#include "Cameras/PiecewiseLinear.h"
#include "Foundation/Log/FrameworkLog.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <span>
#include <vector>

namespace
{

using BuiltIn = DenoiseRawCameraBodyBuiltIn;

/// False also for an image without an ISO speed.
bool IsFasterThan(unsigned iso, const IDenoiseRawCameraBody& body, const VYKExif* exif)
{
    // The comparison is strict: with a limit of 400, ISO 400 is not faster but ISO 401 is.
    unsigned speed = 0;
    return body.GetRAWDenoisingISO(exif, speed) && speed > iso;
}

// Levels up to and including highestLevel get this gain. The rows of a table must ascend by level,
// because the first one that fits is taken.
struct GainStep
{
    float highestLevel;
    float gain;
};

/// The denoiser's gain grows with the level of noise.
class DenoiseRawCameraBodyWithGains : public BuiltIn
{
public:
    // The steps are not copied, so the array behind the span must outlive the body. The tables
    // below are constants of the namespace and do.
    DenoiseRawCameraBodyWithGains(BodyType type, std::span<const GainStep> steps)
        : BuiltIn(type), steps_(steps)
    {
    }

    bool GetDenoiseGain(const VYKExif*, float level, float& gain) const override
    {
        // With the steps of the Nikon D3S, a level of 200000 is above 166200 but not above 213700,
        // so the gain is 3.
        const auto step = std::ranges::find_if(
            steps_, [level](const GainStep& candidate) { return level <= candidate.highestLevel; });
        // Even infinity as the last limit does not catch a level that is not a number, since such
        // a comparison is false. It gets the last gain. A table therefore needs at least one row.
        gain = step != steps_.end() ? step->gain : steps_.back().gain;
        return true;
    }

private:
    std::span<const GainStep> steps_;
};

// Ends a table, so that levels above the last measured limit still find a row.
constexpr float kAnyLevel = std::numeric_limits<float>::infinity();
constexpr GainStep kNikonD3sGains[] = {
    {166200, 1.5F}, {213700, 3}, {278300, 3.5F}, {596600, 4}, {kAnyLevel, 4.5F}};
constexpr GainStep kPentaxK5Gains[] = {
    {369110, 1.5F}, {829204, 2}, {1762352, 2.5F}, {2428809, 3}, {kAnyLevel, 3.5F}};
constexpr GainStep kSamsungGX20Gains[] = {{338000, 1.5F}, {521900, 2}, {826000, 2.5F}, {kAnyLevel, 3}};

// Averages over 9 by 9 whatever the noise, so one logarithmic formula for h is enough and no
// choice by width is needed.
class DenoiseRawCameraBodyNikonD600 : public BuiltIn
{
public:
    using BuiltIn::BuiltIn;

    bool GetHCoeff(const VYKExif*, const NoiseCurve& curve, float& h) const override
    {
        if (!curve.IsReady())
            return Vyk::FailFmt("{}: Noise curve is not yet ready to use",
                                "DenoiseRawCameraBodyNikonD600::GetHCoeff");
        // A variance of 20000 has a logarithm of about 9.90, which gives an h of about 0.60. The
        // curve must be ready before it is asked for a variance, hence the check above.
        h = std::log(curve.ComputeVarianceForGrayLevel(5898, 1)) * 0.079F - 0.1839F;
        return true;
    }
    bool GetMeanSize(const VYKExif*, const NoiseCurve&, unsigned& width, unsigned& height) const override
    {
        width = height = 9;
        return true;
    }
};

/// Has no filter that blurs the image before the sensor.
class DenoiseRawCameraBodyWithoutLowPassFilter : public BuiltIn
{
public:
    using BuiltIn::BuiltIn;

    int GetSensorKind() const override { return 1; }
    int GetDenoiseLimit() const override { return 0; }
    int GetDenoiseUpperValue(const VYKExif*) const override { return 30; }
};

// Returning true from GetDenoiseExtraFactor is what makes the factor count.
// DenoiseRawCameraBodyBase returns false there and leaves the argument alone.
class DenoiseRawCameraBodyLeicaM9 : public BuiltIn
{
public:
    using BuiltIn::BuiltIn;

    bool GetDenoiseExtraFactor(float& factor) const override
    {
        factor = 0.1F;
        return true;
    }
    int GetDenoiseUpperValue(const VYKExif*) const override { return 30; }
};

// Takes the noise for the new curve from the mode called "prime", while GetRawNoiseCurveCoeffs
// stays as inherited. Level count and block size both switch above ISO 400, so their limits should
// be changed together.
class DenoiseRawCameraBodyNokiaLumia1020 : public BuiltIn
{
public:
    using BuiltIn::BuiltIn;

    bool GetNewRawNoiseCurveCoeffs(const VYKExif* exif, NoiseData& noise, Vyk::RGBChannel channel,
                                   unsigned iso) const override
    {
        return GetNoiseOfMode(exif, "prime", noise, channel, iso,
                              "DenoiseRawCameraBodyNokiaLumia1020::GetNewRawNoiseCurveCoeffs");
    }
    bool GetDenoiseLevelCount(const VYKExif* exif, int& count) const override
    {
        // Up to ISO 400 there are 4 levels with a block size of 64, above it 12 levels with a size
        // of -1. An image without an ISO speed is treated like a slow one.
        count = IsFasterThan(400, *this, exif) ? 12 : 4;
        return true;
    }
    bool GetDenoiseBlockSize(const VYKExif* exif, int& size) const override
    {
        size = IsFasterThan(400, *this, exif) ? -1 : 64;
        return true;
    }
    int GetDenoiseLowerValue(const VYKExif*) const override { return 50; }
};

// Reports that denoising is not applicable, but still answers for the other settings. The block
// size changes above ISO 640, the upper and lower values at ISO 800, and the level count not at
// all.
class DenoiseRawCameraBodyNokiaLumia1520 : public BuiltIn
{
public:
    using BuiltIn::BuiltIn;

    bool GetDenoiseBounds(float& low, float& high) const override
    {
        low = 3;
        high = 7;
        return true;
    }
    bool GetDenoiseLevelCount(const VYKExif*, int& count) const override
    {
        count = 8;
        return true;
    }
    bool GetDenoiseBlockSize(const VYKExif* exif, int& size) const override
    {
        size = IsFasterThan(640, *this, exif) ? -1 : 64;
        return true;
    }
    int GetDenoiseUpperValue(const VYKExif* exif) const override { return IsSlow(exif) ? 60 : 40; }
    int GetDenoiseLowerValue(const VYKExif* exif) const override { return IsSlow(exif) ? 20 : 40; }
    bool IsDenoiseApplicable() const override { return false; }

private:
    // False also without an ISO speed. Such an image gets 40 for both the upper and the lower
    // value, as from ISO 800 on, although the block size treats it as slow.
    bool IsSlow(const VYKExif* exif) const
    {
        unsigned iso = 0;
        return GetRAWDenoisingISO(exif, iso) && iso < 800;
    }
};

// Upper and lower value are both 40 up to ISO 6400 and spread to 60 and 20 above it. This is the
// opposite direction to the Nokia Lumia 1520, where the slow images have the wide range.
class DenoiseRawCameraBodySonyA5100 : public BuiltIn
{
public:
    using BuiltIn::BuiltIn;

    int GetDenoiseUpperValue(const VYKExif* exif) const override
    {
        return IsFasterThan(6400, *this, exif) ? 60 : 40;
    }
    int GetDenoiseLowerValue(const VYKExif* exif) const override
    {
        return IsFasterThan(6400, *this, exif) ? 20 : 40;
    }
};

/// The camera can remove noise itself, before it writes the raw file.
class DenoiseRawCameraBodySonyA700 : public BuiltIn
{
public:
    using BuiltIn::BuiltIn;

    bool GetRawNoiseCurveCoeffs(const VYKExif* exif, NoiseData& noise, Vyk::RGBChannel channel,
                                unsigned iso) const override
    {
        // An ISO of 0 must be replaced by that of the image before the share is looked up, since 0
        // would pass for a slow speed and leave the slope unreduced. The check runs first, so the
        // inherited method gets the same speed.
        if ((iso == 0 && !GetRAWDenoisingISO(exif, iso)) ||
            !BuiltIn::GetRawNoiseCurveCoeffs(exif, noise, channel, iso))
            return Vyk::FailFmt("{}: Failed to interpolate raw noise curve coeff.",
                                "DenoiseRawCameraBodySonyA700::GetRawNoiseCurveCoeffs");
        // Only the slope shrinks; prnu and dark noise stay as they were. At ISO 3200 with strength
        // 2 the slope is halved.
        noise.slope *= FindRemainingShare(*exif, iso);
        return true;
    }

private:
    // The share of the slope that is left after the camera's own noise reduction. It is 1 up to
    // ISO 1250, and also when the tag is missing, is not a single byte or holds more than 2.
    // Higher speeds leave less: strength 2 gives 0.7 at ISO 2500, 0.5 at 3200 and 0.2 beyond.
    static float FindRemainingShare(const VYKExif& exif, unsigned iso)
    {
        static const VYKPropertyID noiseReduction("M:276:89");
        unsigned char strength = 0;
        if (iso <= 1250 || exif.GetTagBytesCount(noiseReduction) != 1 ||
            !exif.GetTagValueAs(noiseReduction, &strength) || strength > 2)
            return 1;
        const bool isStrong = strength == 2;
        if (iso <= 2500) return isStrong ? 0.7F : 0.9F;
        if (iso <= 3200) return isStrong ? 0.5F : 0.9F;
        return isStrong ? 0.2F : 0.5F;
    }
};

class DenoiseRawCameraBodyCanon450D : public BuiltIn
{
public:
    using BuiltIn::BuiltIn;

    bool GetADPParameters(const VYKExif* exif, float x, float& noiseCurveThreshold, float& toneCurveThreshold,
                          bool& flag) const override
    {
        BuiltIn::GetADPParameters(exif, x, noiseCurveThreshold, toneCurveThreshold, flag);
        // Must follow the inherited call, which would otherwise overwrite it. The noise threshold
        // and the flag stay as inherited.
        toneCurveThreshold = 3000;
        return true;
    }
};

class DenoiseRawCameraBodyOlympusEP1 : public BuiltIn
{
public:
    using BuiltIn::BuiltIn;

    bool GetADPParameters(const VYKExif* exif, float x, float& noiseCurveThreshold, float& toneCurveThreshold,
                          bool& flag) const override
    {
        BuiltIn::GetADPParameters(exif, x, noiseCurveThreshold, toneCurveThreshold, flag);
        // Both thresholds are scaled from the inherited result, so a change there shows here too:
        // a tone threshold of 4000 becomes 600.
        noiseCurveThreshold *= 0.15F;
        toneCurveThreshold *= 0.15F;
        return true;
    }
};

/// The camera amplifies the image before it writes the raw file.
class DenoiseRawCameraBodyRavlen : public BuiltIn
{
public:
    using BuiltIn::BuiltIn;

    // Looks the thresholds up at x times the gain of the camera, not at x itself. If the gain
    // cannot be read, the call fails and the three results are left untouched.
    bool GetADPParameters(const VYKExif* exif, float x, float& noiseCurveThreshold, float& toneCurveThreshold,
                          bool& flag) const override
    {
        static constexpr Vyk::Point2D_T<float> kNoiseThresholds[] = {
            {211.07477F, 5}, {297.76892F, 3.5F}, {426.7229F, 3.5F}, {614.3197F, 3.5F},
            {901.712F, 3},   {1900, 2.5F},       {7600, 2.1F}};
        static constexpr Vyk::Point2D_T<float> kToneThresholds[] = {
            {901.712F, 4000}, {1900, 2500}, {7600, 1600}};
        const ICameraBody* const body = Vyk::FindCameraBody(*exif);
        float gain = 1;
        if (!body || !body->GetCoeffScales(exif, &gain))
            return Vyk::FailFmt("{}: Failed to get ISP gain from Exfi",
                                "DenoiseRawCameraBodyRavlen::GetADPParameters");
        // With a gain of 4, an x of 475 is looked up at 1900. That gives a noise threshold of 2.5
        // and a tone threshold of 2500, and sets the flag because 1900 is above 900.
        noiseCurveThreshold = Vyk::PiecewiseLinearInterpolation(gain * x, kNoiseThresholds);
        toneCurveThreshold = Vyk::PiecewiseLinearInterpolation(gain * x, kToneThresholds);
        flag = gain * x > 900;
        return true;
    }
};

/// The file itself may tell its noise.
class DenoiseRawCameraBodyUncalibratedDNG : public DenoiseRawCameraBodyBase
{
public:
    bool GetRawNoiseCurveCoeffs(const VYKExif* exif, NoiseData& noise, Vyk::RGBChannel channel,
                                unsigned) const override
    {
        std::vector<NoiseData> profile;
        if (Vyk::GetDNGNoiseProfile(Vyk::DngPropertyID(*exif), profile))
        {
            // A profile may have fewer entries than there are channels; the last one then serves
            // for the rest. With a single entry, channel 2 gets index min(2, 0) = 0.
            noise = profile[std::min(static_cast<std::size_t>(channel), profile.size() - 1)];
            return true;
        }
        Vyk::LogDebugFmt("{} Error when GetNoiseProfile",
                         "DenoiseRawCameraBodyUncalibratedDNG::GetRawNoiseCurveCoeffs");
        // A file without a profile is not an error for the caller: it gets no prnu, a slope of 10
        // and a dark noise of 3000.
        noise = {0, 10, 3000};
        return true;
    }
};

// Computes its noise from the ISO speed of the image instead of a table. The channel and the speed
// that the caller passes play no part.
class DenoiseRawCameraBodyVykartaTest : public DenoiseRawCameraBodyBase
{
public:
    bool GetRawNoiseCurveCoeffs(const VYKExif* exif, NoiseData& noise, Vyk::RGBChannel,
                                unsigned) const override
    {
        unsigned iso = 0;
        if (!GetRAWDenoisingISO(exif, iso))
            return Vyk::FailFmt("{}: Failed to get ISO value.",
                                "DenoiseRawCameraBodyVykartaTest::GetRawNoiseCurveCoeffs");
        const float gain = static_cast<float>(iso) / 100;
        // The slope grows with the gain and dark noise with its square. ISO 400 is a gain of 4, so
        // the slope is about 4.13 and dark noise about 879.
        noise = {0, gain * 1.0315142F, gain * gain * 54.932365F};
        return true;
    }
    bool GetHCoeff(const VYKExif* exif, const NoiseCurve&, float& h) const override
    {
        unsigned iso = 0;
        if (!GetRAWDenoisingISO(exif, iso)) return false;
        h = iso <= 250 ? 0.2F : iso <= 1600 ? 0.3F : iso <= 5000 ? 0.35F : 0.4F;
        return true;
    }
    bool GetMeanSize(const VYKExif* exif, const NoiseCurve&, unsigned& width, unsigned& height) const override
    {
        unsigned iso = 0;
        if (!GetRAWDenoisingISO(exif, iso)) return false;
        // This width and the h above change at different speeds: ISO 400 has a width of 5 with an
        // h of 0.3, ISO 1000 a width of 9 with the same h.
        width = height = iso <= 500 ? 5 : 9;
        return true;
    }
};

}  // namespace

// Never returns null. Types that share a class are listed together, and the last two classes take
// no type because they derive from DenoiseRawCameraBodyBase directly.
std::unique_ptr<const IDenoiseRawCameraBody> CreateBuiltInDenoiseBody(BodyType type)
{
    switch (type)
    {
        case NikonD3S: return std::make_unique<DenoiseRawCameraBodyWithGains>(type, kNikonD3sGains);
        case PentaxK5: return std::make_unique<DenoiseRawCameraBodyWithGains>(type, kPentaxK5Gains);
        case SamsungGX20: return std::make_unique<DenoiseRawCameraBodyWithGains>(type, kSamsungGX20Gains);
        case NikonD600: return std::make_unique<DenoiseRawCameraBodyNikonD600>(type);
        case NikonD800E:
        case NikonD810:
        case SonyRX1R: return std::make_unique<DenoiseRawCameraBodyWithoutLowPassFilter>(type);
        case LeicaM9: return std::make_unique<DenoiseRawCameraBodyLeicaM9>(type);
        case NokiaLumia1020: return std::make_unique<DenoiseRawCameraBodyNokiaLumia1020>(type);
        case NokiaLumia1520: return std::make_unique<DenoiseRawCameraBodyNokiaLumia1520>(type);
        case SonyA5100: return std::make_unique<DenoiseRawCameraBodySonyA5100>(type);
        case SonyA700: return std::make_unique<DenoiseRawCameraBodySonyA700>(type);
        case Canon450D: return std::make_unique<DenoiseRawCameraBodyCanon450D>(type);
        case OlympusEP1: return std::make_unique<DenoiseRawCameraBodyOlympusEP1>(type);
        case Ravlen: return std::make_unique<DenoiseRawCameraBodyRavlen>(type);
        case UncalibratedDNG: return std::make_unique<DenoiseRawCameraBodyUncalibratedDNG>();
        case VykartaTest: return std::make_unique<DenoiseRawCameraBodyVykartaTest>();
        default: return std::make_unique<BuiltIn>(type);
    }
}
