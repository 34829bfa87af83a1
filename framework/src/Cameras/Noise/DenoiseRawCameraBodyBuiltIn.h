#pragma once

#include "Cameras/Noise/DenoiseRawCameraBodyCalibrated.h"

#include <memory>

/// A body that the library knows.
class DenoiseRawCameraBodyBuiltIn : public DenoiseRawCameraBodyCalibrated
{
public:
    explicit DenoiseRawCameraBodyBuiltIn(BodyType type)
        : DenoiseRawCameraBodyCalibrated(type, BuildRawNoiseTableForBody(type))
    {
    }

    bool GetRawNoiseCurveCoeffs(const VYKExif* exif, NoiseData& noise, Vyk::RGBChannel channel,
                                unsigned iso) const override;
};

/// The body with the settings that suit its sensor.
std::unique_ptr<const IDenoiseRawCameraBody> CreateBuiltInDenoiseBody(BodyType type);
