#include "Cameras/Color/CalibrationFromColors.h"

#include <Vyk/Color/Luts/DngToneCurves.h>
#include <Vyk/Metadata/DNG/DngColorSpec.h>
#include <Vyk/Metadata/DNG/DngOutputMatrices.h>
#include <Vyk/Platform/DngCameraProfile.h>

#include "Cameras/Color/CameraColors.h"
#include "Cameras/Color/GridFromColors.h"
#include "Cameras/Color/SharedColors.h"

#include <algorithm>
#include <cmath>

namespace
{

constexpr float kTungsten = 2850;
constexpr float kDaylight = 5200;

std::unique_ptr<Vyk::DNGColorSpec> MakeColorSpec(BodyType body)
{
    constexpr std::uint32_t kStandardLightA = 17;
    constexpr std::uint32_t kD65 = 21;
    const auto makeIlluminant = [&](std::uint32_t lightSource, const IntMatrix3x3& colors) {
        dng_camera_profile::Illuminant illuminant{lightSource, dng_matrix(3, 3)};
        for (std::size_t i = 0; i < colors.size(); ++i)
            illuminant.colorMatrix[i / 3][i % 3] = colors[i] / 10000.0;
        return illuminant;
    };
    const CameraColors& colors = *FindCameraColors(body);
    dng_camera_profile profile;
    profile.illuminants = {makeIlluminant(kStandardLightA, colors.standardLightA),
                           makeIlluminant(kD65, colors.d65)};
    return Vyk::DNGColorSpec::Create(profile);
}

/// From white-balanced raw colours to linear Adobe RGB.
ColorMatrix GetCameraToAdobeRgb(const std::unique_ptr<Vyk::DNGColorSpec>& colors, float temperature,
                                float tint = 0)
{
    float values[3][3] = {{1}, {0, 1}, {0, 0, 1}};
    Vyk::ComputeMatrixFromRGBLinearToAdobeRGB(colors, temperature, tint, values);
    ColorMatrix matrix;
    std::copy_n(&values[0][0], matrix.values.size(), matrix.values.begin());
    return matrix;
}

std::vector<CalibratedPreset> MakePresets(std::span<const CameraPreset> presets,
                                          const std::unique_ptr<Vyk::DNGColorSpec>& colors)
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
    for (std::size_t i = 0; i < curve->size(); ++i)
    {
        const float level = static_cast<float>(i) / kWhite;
        (*curve)[i] =
            static_cast<std::uint16_t>(std::lround(kWhite * level * (1 + kShoulder) / (level + kShoulder)));
    }
    return curve;
}

std::shared_ptr<const BodyToneCurve> MakeToneCurve(std::span<const Vyk::Point2D_T<float>> points)
{
    dng_tone_curve spline;
    for (const auto& [x, y] : points)
        spline.fCoord.push_back({.v = y, .h = x});
    const Vyk::Lut lut = Vyk::ComputeToneCurve(spline, 0);
    auto curve = std::make_shared<BodyToneCurve>();
    std::copy_n(lut.BufferAs<std::int16_t>(), curve->size(), curve->begin());
    return curve;
}

}  // namespace

CameraBodyCalibration MakeCalibration(const CameraBodySettings& settings)
{
    static const std::shared_ptr<const BodyToneCurve> toneCurve = MakeToneCurve();
    const BodyType gains = GetSourceOfGains(settings.type);
    const auto colors = MakeColorSpec(GetSourceOfMatrices(settings.type));
    const ColorMatrix daylight = GetCameraToAdobeRgb(colors, kDaylight);
    const ColorEnds ends{{GetCameraToAdobeRgb(colors, kTungsten), {}}, {daylight, {}}};
    return {MakeLambdaGrid(*MakeColorSpec(gains), GetMeasuredGains(gains)),
            MakePresets(settings.presets, colors),
            MakePresets(settings.fidelityPresets, colors),
            ends,
            ends,
            daylight,
            settings.toneCurve.empty() ? toneCurve : MakeToneCurve(settings.toneCurve)};
}
