#include <Vyk/Cameras/Noise/IDenoiseRawCameraBody.h>
#include <Vyk/Cameras/Noise/NoiseCurve.h>

#include "Foundation/Log/FileLog.h"

#include <cmath>
#include <limits>
#include <memory>

bool NoiseCurve::InitFromExif(const VYKExif& exif, CoefsMode mode, Vyk::RGBChannel channel)
{
    constexpr const char* kFunction = "NoiseCurve::InitFromExif";
    isReady_ = false;
    const IDenoiseRawCameraBody* const body = DenoiseRawCameraBodyCreate(&exif);
    if (!body) return false;

    NoiseData noise;
    bool isKnown = false;
    switch (mode)
    {
        case kRawNoiseCoefs: isKnown = body->GetRawNoiseCurveCoeffs(&exif, noise, channel, 0); break;
        case kNewRawNoiseCoefs: isKnown = body->GetNewRawNoiseCurveCoeffs(&exif, noise, channel, 0); break;
        default: return Vyk::FailFmt("{}: Unknown noise coefficients version requested", kFunction);
    }
    if (!isKnown) return Vyk::MissFmt("{}: Failed to retrieve noise coefs", kFunction);
    *this = NoiseCurve(noise.prnu, noise.slope, noise.darkNoise);
    return true;
}

float NoiseCurve::ComputeVarianceForGrayLevel(float level, float scale) const
{
    return level * prnu_ * level + scale * slope_ * level + scale * scale * darkNoise_;
}

float NoiseCurve::ComputeSigmaForGrayLevel(float level, float scale) const
{
    return std::sqrt(ComputeVarianceForGrayLevel(level, scale));
}

float NoiseCurve::ComputeSNRForGrayLevel(float level, float scale) const
{
    const float sigma = ComputeSigmaForGrayLevel(level, scale);
    if (sigma != 0) return level / sigma;
    Vyk::LogWarningFmt("{},{}: no noise in image, i.e. std noise is 0. So snr is set to max of float",
                       "NoiseCurve::ComputeSNRForGrayLevel", __LINE__);
    return std::numeric_limits<float>::max();
}

bool NoiseCurve::ComputeNoiseCurve(float* lut, float scale) const
{
    constexpr const char* kFunction = "NoiseCurve::ComputeNoiseCurve";
    if (!isReady_) return Vyk::FailFmt("{}: NoiseCurve not initialized", kFunction);
    if (!lut || scale == 0)
        return Vyk::FailFmt("{}: Invalid parameters (noiseCurveLUT: {}, scale: {:f})", kFunction,
                            static_cast<void*>(lut), scale);
    for (int i = 0; i < 32768; ++i)
        lut[i] = ComputeSigmaForGrayLevel(static_cast<float>(i), scale);
    return true;
}

NoiseCurvesContainer* NoiseCurvesContainer::CreateFromExif(const VYKExif& exif)
{
    std::unique_ptr<NoiseCurvesContainer> container(new NoiseCurvesContainer);
    bool areReady = true;
    for (const auto mode : NoiseCurve::kAllCoefsModes)
        for (const auto channel : {Vyk::RGBChannel::R, Vyk::RGBChannel::G, Vyk::RGBChannel::B})
            areReady &= container->curves_[IndexOf(mode, channel)].InitFromExif(exif, mode, channel);
    if (areReady) return container.release();
    Vyk::FailFmt("{}: NoiseCurvesContainer cannot initialize its noise curves based on Exif",
                 "NoiseCurvesContainer::CreateFromExif");
    return nullptr;
}

bool NoiseCurvesContainer::SetDarkNoise(NoiseCurve::CoefsMode mode, float darkNoise, Vyk::RGBChannel channel)
{
    NoiseCurve& curve = curves_[IndexOf(mode, channel)];
    curve = NoiseCurve(curve.GetPRNU(), curve.GetSlope(), darkNoise);
    return true;
}
