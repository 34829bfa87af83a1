#pragma once

#include "Cameras/Noise/DenoiseRawCameraBodyCalibrated.h"

#include <memory>

/// A body that the library knows. Where its noise has not been measured it has that of a typical sensor.
class DenoiseRawCameraBodyBuiltIn : public DenoiseRawCameraBodyCalibrated
{
public:
    explicit DenoiseRawCameraBodyBuiltIn(BodyType type)
        : DenoiseRawCameraBodyCalibrated(type, BuildRawNoiseTableForBody(type))
    {
    }

    bool GetRawNoiseCurveCoeffs(const VYKExif* exif, NoiseData& noise, Vyk::RGBChannel channel,
                                unsigned iso) const override;

protected:
    bool GetNoiseOfModeOrTypical(const VYKExif* exif, const char* mode, NoiseData& noise,
                                 Vyk::RGBChannel channel, unsigned iso) const;
};

/// The body with the settings that suit its sensor.
std::unique_ptr<const IDenoiseRawCameraBody> CreateBuiltInDenoiseBody(BodyType type);
