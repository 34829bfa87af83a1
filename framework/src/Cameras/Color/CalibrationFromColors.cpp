/*
 * Builds the colour calibration of a built-in body from its settings. Renderings supplies the
 * matrices for a light, taking a measured one where it exists and otherwise an estimate.
 * MakeCalibration asks it for the presets and for the ends of each temperature range, and adds the
 * grid of white-balance gains and the tone curves. Matrices, gains and curves are looked up
 * separately, so they may stem from different bodies.
 */
#include "Cameras/Color/CalibrationFromColors.h"

#include <Vyk/Metadata/DNG/DngColorSpec.h>
#include <Vyk/Metadata/DNG/DngOutputMatrices.h>
#include <Vyk/Platform/DngCameraProfile.h>

#include "Cameras/Color/BodyToneCurves.h"
#include "Cameras/Color/CameraColors.h"
#include "Cameras/Color/GridFromColors.h"
#include "Cameras/Color/MeasuredMatrices.h"
#include "Cameras/Color/SharedColors.h"

#include <algorithm>
#include <stdexcept>

#include <fmt/format.h>

namespace
{

std::unique_ptr<Vyk::DNGColorSpec> MakeColorSpec(BodyType body)
{
    constexpr std::uint32_t kStandardLightA = 17;
    constexpr std::uint32_t kD65 = 21;
    const auto makeIlluminant = [&](std::uint32_t lightSource, const IntMatrix3x3& colors) {
        dng_camera_profile::Illuminant illuminant{lightSource, dng_matrix(3, 3)};
        // The nine integers run row by row in units of 1/10000: at i = 5 a value of 5000 goes to
        // row 1, column 2 as 0.5.
        for (std::size_t i = 0; i < colors.size(); ++i)
            illuminant.colorMatrix[i / 3][i % 3] = colors[i] / 10000.0;
        return illuminant;
    };
    const CameraColors* const colors = FindRenderedColors(body);
    // The constructor of Renderings always comes through here, so a body without an entry gets no
    // calibration at all, even if its matrices were measured.
    if (!colors) throw std::logic_error(fmt::format("CameraColors.cpp lacks {}", BodyNameFromBodyType(body)));
    dng_camera_profile profile;
    profile.illuminants = {makeIlluminant(kStandardLightA, colors->standardLightA),
                           makeIlluminant(kD65, colors->d65)};
    return Vyk::DNGColorSpec::Create(profile);
}

/// The mean of the measured matrices that follow a tone curve.
constexpr ColorMatrix kUsualAfterToneCurve(1.13F, -0.03F, -0.10F, -0.06F, 1.11F, -0.05F, -0.02F, -0.05F,
                                           1.07F);

/// The matrices of a body for each kind of light: the measured ones, else estimates.
class Renderings
{
public:
    explicit Renderings(const CameraBodySettings& settings)
        : body_(GetSourceOfMatrices(settings.type)),
          colors_(MakeColorSpec(body_)),
          hasOneMatrix_(settings.hasOneColorMatrix)
    {
    }

    /// From white-balanced raw colours to linear Adobe RGB.
    ColorMatrix GetFidelity(Light light) const
    {
        if (const auto measured = FindMeasuredMatrix(body_, light, MatrixUse::Fidelity)) return *measured;
        // Elements left out are zero, so this starts as the identity. The value of the Light
        // enumerator itself serves as the temperature in the call below, with a tint of 0.
        float values[3][3] = {{1}, {0, 1}, {0, 0, 1}};
        Vyk::ComputeMatrixFromRGBLinearToAdobeRGB(colors_, static_cast<float>(light), 0, values);
        ColorMatrix matrix;
        // Copying by rows needs the three elements of a row of ColorMatrix to lie next to each
        // other.
        for (int row = 0; row < 3; ++row)
            std::ranges::copy(values[row], &matrix(row, 0));
        return matrix;
    }

    /// The tone curve and the matrix after it saturate colours, so the one before goes only half of the way.
    ColorMatrices GetNormal(Light light) const
    {
        const auto before = FindMeasuredMatrix(body_, light, MatrixUse::BeforeToneCurve);
        const auto after = FindMeasuredMatrix(body_, light, MatrixUse::AfterToneCurve);
        // A body with hasOneMatrix_ set ignores even a measured second matrix. The rows of the
        // usual one sum to 1, as in 1.13 - 0.03 - 0.10, so it leaves greys alone.
        return {before ? *before : Blend(ColorMatrix(), GetFidelity(light), 0.5F),
                hasOneMatrix_ ? ColorMatrix() : after.value_or(kUsualAfterToneCurve)};
    }

private:
    // Must stay declared before colors_, whose initialiser reads it.
    BodyType body_;
    std::unique_ptr<Vyk::DNGColorSpec> colors_;
    bool hasOneMatrix_;
};

PresetLight FindLight(std::span<const PresetLight> lights, StringPresetID preset)
{
    // A preset missing from the list is taken as daylight. That holds for all presets when the
    // settings have no colours, since MakePresets then passes an empty list.
    const auto found = std::ranges::find(lights, preset, &PresetLight::preset);
    return found != lights.end() ? *found : PresetLight{preset, Light::Daylight};
}

std::vector<CalibratedPreset> MakePresets(const CameraBodySettings& settings, const Renderings& renderings)
{
    const auto lights = settings.colors ? settings.colors->lights : std::span<const PresetLight>();
    std::vector<CalibratedPreset> presets;
    for (const CameraPreset& preset : settings.presets)
    {
        const auto [before, after] = renderings.GetNormal(FindLight(lights, preset.id).light);
        presets.push_back({preset, before, after});
    }
    return presets;
}

std::vector<CalibratedPreset> MakeFidelityPresets(const CameraBodySettings& settings,
                                                  const Renderings& renderings)
{
    std::vector<CalibratedPreset> presets;
    for (const CameraPreset& preset : settings.fidelityPresets)
    {
        // Some fidelity presets use the first matrix of the normal rendering; its matrix after the
        // tone curve is not passed on.
        const auto [id, light, hasNormalMatrix] = FindLight(settings.fidelityColors.lights, preset.id);
        presets.push_back(
            {preset, hasNormalMatrix ? renderings.GetNormal(light).before : renderings.GetFidelity(light)});
    }
    return presets;
}

}  // namespace

CameraBodyCalibration MakeCalibration(const CameraBodySettings& settings)
{
    const BodyType gains = GetSourceOfGains(settings.type);
    const Renderings renderings(settings);
    // The range in colors ends with these matrices and the one in shadeColors begins with them, so
    // the two agree at daylight.
    const ColorMatrices daylight = renderings.GetNormal(Light::Daylight);
    return {.lambdaGrid = MakeLambdaGrid(*MakeColorSpec(gains), GetMeasuredGains(gains)),
            .presets = MakePresets(settings, renderings),
            .fidelityPresets = MakeFidelityPresets(settings, renderings),
            .colors = ColorEnds{renderings.GetNormal(Light::Tungsten), daylight},
            .shadeColors = ColorEnds{daylight, renderings.GetNormal(Light::Shade)},
            .fidelityColors = ColorEnds{{renderings.GetFidelity(Light::Tungsten), {}},
                                        {renderings.GetFidelity(Light::Daylight), {}}},
            .defaultMatrix = daylight.before,
            .toneCurves = GetToneCurves(settings.type)};
}
