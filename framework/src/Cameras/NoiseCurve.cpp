#include <Vyk/Cameras/IDenoiseRawCameraBody.h>
#include <Vyk/Cameras/NoiseCurve.h>

#include "Foundation/FrameworkLog.h"

#include <cmath>
#include <limits>
#include <memory>

namespace
{

bool Fail(const char* function, const char* why)
{
    Vyk::LogToFrameworkLegacy(3, "%s: %s", function, why);
    return false;
}

}  // namespace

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
        default: return Fail(kFunction, "Unknown noise coefficients version requested");
    }
    if (!isKnown) return Fail(kFunction, "Failed to retrieve noise coefs");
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
    Vyk::LogToFrameworkLegacy(2,
                              "%s,%d: no noise in image, i.e. std noise is 0. So snr is set to max of float",
                              "NoiseCurve::ComputeSNRForGrayLevel", __LINE__);
    return std::numeric_limits<float>::max();
}

bool NoiseCurve::ComputeNoiseCurve(float* lut, float scale) const
{
    constexpr const char* kFunction = "NoiseCurve::ComputeNoiseCurve";
    if (!isReady_) return Fail(kFunction, "NoiseCurve not initialized");
    if (!lut || scale == 0)
    {
        Vyk::LogToFrameworkLegacy(3, "%s: Invalid parameters (noiseCurveLUT: %p, scale: %f)", kFunction,
                                  static_cast<void*>(lut), scale);
        return false;
    }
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
    Fail("NoiseCurvesContainer::CreateFromExif",
         "NoiseCurvesContainer cannot initialize its noise curves based on Exif");
    return nullptr;
}

bool NoiseCurvesContainer::SetDarkNoise(NoiseCurve::CoefsMode mode, float darkNoise, Vyk::RGBChannel channel)
{
    NoiseCurve& curve = curves_[IndexOf(mode, channel)];
    curve = NoiseCurve(curve.GetPRNU(), curve.GetSlope(), darkNoise);
    return true;
}
