#pragma once

#include <Vyk/Cameras/ICameraBody.h>

/// The kinds of light that a body may have colours for, by their temperature in kelvin.
enum class Light
{
    Tungsten = 2850,
    Fluorescent = 4000,
    Daylight = 5200,
    Flash = 5400,
    Cloudy = 6000,
    Shade = 7000,
};

/// Whose colours a preset has. Those that a list does not name have the colours of daylight.
struct PresetLight
{
    StringPresetID preset;
    Light light;
    bool hasNormalMatrix = false;  ///< also among the fidelity presets
};

inline constexpr PresetLight kLampsAsTungsten[] = {
    {StringPresetID::Tungsten, Light::Tungsten},      {StringPresetID::Fluo, Light::Tungsten},
    {StringPresetID::CoolWhiteFluo, Light::Tungsten}, {StringPresetID::SodiumLampFluo, Light::Tungsten},
    {StringPresetID::WarmWhiteFluo, Light::Tungsten}, {StringPresetID::WhiteFluo, Light::Tungsten}};

inline constexpr PresetLight kTungstenAndFluo[] = {{StringPresetID::Tungsten, Light::Tungsten},
                                                   {StringPresetID::Fluo, Light::Fluorescent}};

inline constexpr PresetLight kOnlyFluo[] = {{StringPresetID::Fluo, Light::Fluorescent}};
