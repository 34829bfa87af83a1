#include "Cameras/Noise/DenoiseRawCameraBodyBuiltIn.h"

#include "Cameras/Noise/NoiseModes.h"

bool DenoiseRawCameraBodyBuiltIn::GetRawNoiseCurveCoeffs(const VYKExif* exif, NoiseData& noise,
                                                         Vyk::RGBChannel channel, unsigned iso) const
{
    const char* const mode = FindNoiseMode(GetType(), exif);
    return mode && GetNoiseOfMode(exif, mode, noise, channel, iso,
                                  "DenoiseRawCameraBodyBuiltIn::GetRawNoiseCurveCoeffs");
}
