/*
 * Keeps a constant table with one camera body and hands it out as a span, which stays valid
 * because the table has static storage; the body's colour temperature comes from a callback that
 * picks one of two values.
 */
#include "Cameras/Bodies/BuiltInBodies.h"
#include "Cameras/Bodies/LampPresets.h"

namespace
{

/// Red needs a gain in daylight only.
std::optional<float> GetTemperatureFromScales(const ICameraBody& body, const VYKExif& exif)
{
    float scales[3];
    if (!body.GetWBLambdaScalesAsShot(&exif, scales)) return std::nullopt;
    // A first scale of 1.8 gives 5200, while exactly 1 or less gives 2850.
    return scales[0] > 1 ? 5200.0F : 2850.0F;
}

constexpr PresetLight kLights[] = {{StringPresetID::Tungsten, Light::Tungsten},
                                   {StringPresetID::CoolWhiteFluo, Light::Tungsten}};

constexpr CameraBodySettings kBodies[] = {
    {.type = VykartaTest,
     .name = "Vykarta Test Camera",
     .presets = kLampPresets,
     .fidelityColors = {3800, 4800, 13, kLights},
     .colorTemperature = &GetTemperatureFromScales,
     .recordedCrop = CameraBodySettings::Ignored,
     .saturation = 31700,
     .coefficient = 1,
     .evBiasToFidelity = 1},
};

}  // namespace

std::span<const CameraBodySettings> GetTestBodies() { return kBodies; }
