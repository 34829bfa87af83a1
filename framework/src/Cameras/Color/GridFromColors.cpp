#include "Cameras/Color/GridFromColors.h"

#include <Vyk/Metadata/DNG/DngColorSpec.h>
#include <Vyk/Metadata/DNG/DngWhitePoint.h>

#include <algorithm>

namespace
{

/// Colour matrices describe a camera in this light only. Beyond it, and with a tint, the white point leaves
/// the colours that they were made for, and a gain may grow without bound.
constexpr float kCommonTemperatures[] = {2500, 2850, 4000, 5200, 6000, 8000};

/// The gains of a temperature as multiples of those of another one.
struct Extension
{
    float temperature;
    float base;
    float red;
    float blue;
};

constexpr Extension kExtensions[] = {{2000, 2850, 0.45F, 1.55F},
                                     {10000, 8000, 1.5F, 0.75F},
                                     {20000, 10000, 1.3F, 0.6F},
                                     {50000, 20000, 2, 0.87F}};

const WhiteGains* Find(std::span<const WhiteGains> rows, float temperature)
{
    const auto found = std::ranges::find(rows, temperature, &WhiteGains::temperature);
    return found != rows.end() ? &*found : nullptr;
}

/// The matrices tell how the gains change from those measured in daylight. Other measurements would mislead:
/// that of 4000 K may be of a fluorescent lamp.
WhiteGains Estimate(const Vyk::DNGColorSpec& colors, std::span<const WhiteGains> measured, float temperature)
{
    const auto [red, green, blue] = ComputeLambdaScales(colors, temperature, 0);
    const WhiteGains* daylight = Find(measured, kDaylight);
    if (!daylight) return {temperature, red, blue};
    const auto there = ComputeLambdaScales(colors, kDaylight, 0);
    return {temperature, daylight->red * (red / there[0]), daylight->blue * (blue / there[2])};
}

LambdaGrid::Temperature AddTints(const WhiteGains& gains)
{
    LambdaGrid::Temperature row{gains.temperature, {}};
    for (std::size_t i = 0; i < kGridTints.size(); ++i)
        row.tints.push_back(
            {kGridTints[i], {gains.red * gains.tints->red[i], 1, gains.blue * gains.tints->blue[i]}});
    return row;
}

}  // namespace

std::array<float, 3> ComputeLambdaScales(const Vyk::DNGColorSpec& colors, float temperature, float tint)
{
    const auto white = Vyk::DNGTemperature(temperature, tint).ComputeXYCoord();
    const auto neutral = Vyk::ComputeInverseWhiteBalance(colors.ComputeXYZToCamera(temperature), white);
    return {neutral[1] / neutral[0], 1, neutral[1] / neutral[2]};
}

LambdaGrid MakeLambdaGrid(const Vyk::DNGColorSpec& colors, std::span<const WhiteGains> measured)
{
    std::vector<WhiteGains> rows(measured.begin(), measured.end());
    // An estimate next to a measurement of the warmest light could lie beyond it.
    for (const float temperature : std::span(kCommonTemperatures).subspan(Find(measured, 2000) ? 1 : 0))
        if (!Find(measured, temperature)) rows.push_back(Estimate(colors, measured, temperature));
    for (const auto& [temperature, baseTemperature, red, blue] : kExtensions)
    {
        const WhiteGains base = *Find(rows, baseTemperature);
        if (!Find(measured, temperature)) rows.push_back({temperature, base.red * red, base.blue * blue});
    }
    std::ranges::sort(rows, {}, &WhiteGains::temperature);

    std::vector<LambdaGrid::Temperature> grid(rows.size());
    std::ranges::transform(rows, grid.begin(), &AddTints);
    return LambdaGrid(std::move(grid));
}
