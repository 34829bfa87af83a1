#pragma once

#include <Vyk/Foundation/Samples/ColorFilterArray.h>

#include <array>
#include <cstdint>

class VYKExif;

/// How noisy a colour of a raw image is at each level. Levels go from 0 to 32767.
class VYK_API NoiseCurve
{
public:
    /// Which of the two sets of coefficients of a camera body is read.
    enum CoefsMode : std::int32_t
    {
        kRawNoiseCoefs = 0,
        kNewRawNoiseCoefs = 1,
    };
    static constexpr CoefsMode kAllCoefsModes[] = {kRawNoiseCoefs, kNewRawNoiseCoefs};
    static constexpr int kCoefsModesNumber = 2;

    /// Not ready for use.
    NoiseCurve() = default;
    NoiseCurve(float prnu, float slope, float darkNoise)
        : isReady_(true), prnu_(prnu), slope_(slope), darkNoise_(darkNoise)
    {
    }

    /// Reads the noise of the camera body at the ISO of the image. False, and not ready, when it is unknown.
    bool InitFromExif(const VYKExif& exif, CoefsMode mode, Vyk::RGBChannel channel);

    bool IsReady() const { return isReady_; }
    float GetPRNU() const { return prnu_; }
    float GetSlope() const { return slope_; }
    float GetDarkNoise() const { return darkNoise_; }

    // At a level that is the scale times a raw level.

    float ComputeVarianceForGrayLevel(float level, float scale) const;
    float ComputeSigmaForGrayLevel(float level, float scale) const;

    /// The largest number when there is no noise.
    float ComputeSNRForGrayLevel(float level, float scale) const;

    /// Writes the sigma of all 32768 levels.
    bool ComputeNoiseCurve(float* lut, float scale) const;

private:
    bool isReady_ = false;
    float prnu_ = 0;
    float slope_ = 0;
    float darkNoise_ = 0;
};

/// The noise curves of an image.
class VYK_API NoiseCurvesContainer
{
public:
    /// The caller deletes it. Null when one of the curves is unknown.
    static NoiseCurvesContainer* CreateFromExif(const VYKExif& exif);

    const NoiseCurve& GetNoiseCurve(NoiseCurve::CoefsMode mode, Vyk::RGBChannel channel) const
    {
        return curves_[IndexOf(mode, channel)];
    }
    bool SetDarkNoise(NoiseCurve::CoefsMode mode, float darkNoise, Vyk::RGBChannel channel);

private:
    NoiseCurvesContainer() = default;
    static int IndexOf(NoiseCurve::CoefsMode mode, Vyk::RGBChannel channel)
    {
        return mode * 3 + static_cast<int>(channel);
    }

    std::array<NoiseCurve, 6> curves_;
};
