/*
 * Turns two measured colour matrices of a body, one for standard light A and one for D65, into the
 * parts of its calibration. GetXyzToCamera blends the two for a temperature, and both the white
 * balance grid and the matrices to Adobe RGB start from that blend. MakeCalibration then gathers
 * the grid, the presets, the tungsten and daylight matrices and a tone curve that doesn't depend
 * on the body's colours.
 */
#include "Cameras/CalibrationFromColors.h"

#include <Vyk/Metadata/DNG/DngWhitePoint.h>

#include "Color/MatrixInversion.h"

#include <cmath>

namespace
{

constexpr float kTungsten = 2850;
constexpr float kDaylight = 5200;

// The rows add up to 0.95046, 1 and 1.08905, the XYZ of D65 white, which is why the adaptation in
// GetCameraToAdobeRgb has to start from D65.
constexpr ColorMatrix kAdobeRgbToXyz(0.57667F, 0.18556F, 0.18823F, 0.29735F, 0.62736F, 0.07529F, 0.02703F,
                                     0.07069F, 0.99133F);

/// The matrix that turns XYZ into raw colours in the light of a temperature.
ColorMatrix GetXyzToCamera(const CameraColors& colors, float temperature)
{
    constexpr float kStandardLightA = 2850;
    constexpr float kD65 = 6500;
    const float share = Vyk::ComputeBlendFactor(kStandardLightA, kD65, temperature);
    ColorMatrix matrix;
    // The share is the weight of standard light A, and the stored entries are scaled by 10000: at
    // a share of 0.5, entries of 8000 and 6000 give 0.7.
    for (std::size_t i = 0; i < matrix.values.size(); ++i)
        matrix.values[i] = (share * static_cast<float>(colors.standardLightA[i]) +
                            (1 - share) * static_cast<float>(colors.d65[i])) /
                           10000;
    return matrix;
}

/// From white-balanced raw colours to linear Adobe RGB.
ColorMatrix GetCameraToAdobeRgb(const CameraColors& colors, float temperature, float tint)
{
    const ColorMatrix xyzToCamera = GetXyzToCamera(colors, temperature);
    const auto white = Vyk::DNGTemperature(temperature, tint).ComputeXYCoord();
    const ColorMatrix rgbToCamera =
        xyzToCamera * Vyk::ComputeAdaptationChromaticMatrix(Vyk::DngXY::kD65, white) * kAdobeRgbToXyz;
    ColorMatrix matrix;
    InverseMatrix3x3WithTolerance(rgbToCamera.values.data(), matrix.values.data(), 1e-6F);
    // White must stay white.
    const Vector3<float> neutral = rgbToCamera * Vector3<float>(1, 1, 1);
    // The inverse turns the raw colour of white, neutral, back into (1, 1, 1). White-balanced
    // input has (1, 1, 1) for white instead, so each column takes over the factor that the
    // balancing removed from its channel.
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            matrix(row, column) *= neutral[column];
    return matrix;
}

LambdaGrid MakeLambdaGrid(const CameraColors& colors)
{
    std::vector<LambdaGrid::Temperature> temperatures;
    for (const float temperature :
         {2000.0F, 2500.0F, 2850.0F, 4000.0F, 5200.0F, 6000.0F, 8000.0F, 10000.0F, 20000.0F, 50000.0F})
    {
        auto& row = temperatures.emplace_back();
        row.temperature = temperature;
        for (const float tint : {-200.0F, -100.0F, 0.0F, 100.0F, 200.0F})
        {
            const auto white = Vyk::DNGTemperature(temperature, tint).ComputeXYCoord();
            const auto neutral = Vyk::ComputeInverseWhiteBalance(GetXyzToCamera(colors, temperature), white);
            // Scales are relative to green, whose own scale is therefore 1: a neutral of (0.5, 1,
            // 0.8) gives 2, 1 and 1.25.
            row.tints.push_back({tint, {neutral[1] / neutral[0], 1, neutral[1] / neutral[2]}});
        }
    }
    return LambdaGrid(std::move(temperatures));
}

std::vector<CalibratedPreset> MakePresets(std::span<const CameraPreset> presets, const CameraColors& colors)
{
    std::vector<CalibratedPreset> calibrated;
    for (const CameraPreset& preset : presets)
        calibrated.push_back({preset, GetCameraToAdobeRgb(colors, preset.temperature, preset.tint)});
    return calibrated;
}

/// Steep in the shadows and flat in the highlights, like that of most cameras.
std::shared_ptr<const BodyToneCurve> MakeToneCurve()
{
    constexpr float kShoulder = 0.175F;
    constexpr float kWhite = 32767;
    auto curve = std::make_shared<BodyToneCurve>();
    // Levels 0 and 1 map to themselves, while 0.175 rises to 0.175 * 1.175 / 0.35 = 0.5875.
    for (std::size_t i = 0; i < curve->size(); ++i)
    {
        const float level = static_cast<float>(i) / kWhite;
        (*curve)[i] =
            static_cast<std::uint16_t>(std::lround(kWhite * level * (1 + kShoulder) / (level + kShoulder)));
    }
    return curve;
}

}  // namespace

CameraBodyCalibration MakeCalibration(const CameraBodySettings& settings, const CameraColors& colors)
{
    // Built on the first call and then shared through the pointer by the calibrations of all
    // bodies, so it must stay const.
    static const std::shared_ptr<const BodyToneCurve> toneCurve = MakeToneCurve();
    const ColorMatrix daylight = GetCameraToAdobeRgb(colors, kDaylight, 0);
    const ColorEnds ends{{GetCameraToAdobeRgb(colors, kTungsten, 0), {}}, {daylight, {}}};
    return {MakeLambdaGrid(colors),
            MakePresets(settings.presets, colors),
            MakePresets(settings.fidelityPresets, colors),
            ends,
            ends,
            daylight,
            toneCurve};
}
