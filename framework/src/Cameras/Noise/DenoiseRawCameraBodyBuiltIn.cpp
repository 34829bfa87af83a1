#include "Cameras/Noise/DenoiseRawCameraBodyBuiltIn.h"

#include "Cameras/Noise/NoiseModes.h"
#include "Foundation/Log/FrameworkLog.h"

bool DenoiseRawCameraBodyBuiltIn::GetRawNoiseCurveCoeffs(const VYKExif* exif, NoiseData& noise,
                                                         Vyk::RGBChannel channel, unsigned iso) const
{
    const char* const mode = FindNoiseMode(GetType(), exif);
    return mode && GetNoiseOfModeOrTypical(exif, mode, noise, channel, iso);
}

bool DenoiseRawCameraBodyBuiltIn::GetNoiseOfModeOrTypical(const VYKExif* exif, const char* mode,
                                                          NoiseData& noise, Vyk::RGBChannel channel,
                                                          unsigned iso) const
{
    const auto rows = FindRows(mode, channel);
    if (!rows.empty()) return GetNoiseFromTable(exif, rows, noise, iso);
    if (iso == 0 && !GetRAWDenoisingISO(exif, iso))
        return Vyk::FailFmt("DenoiseRawCameraBody{}::GetRawNoiseCurveCoeffs: Failed to get ISO value.",
                            BodyNameFromBodyType(GetType()));
    const float gain = static_cast<float>(iso) / 100;
    noise = {0, gain * 1.0315142F, gain * gain * 54.932365F};
    return true;
}
