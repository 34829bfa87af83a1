/*
 * Builds a list of thirteen white balance presets in which a body states just the values that
 * differ from the defaults, and offers the list with all defaults as kLampPresets.
 */
#pragma once

#include "Cameras/Bodies/CameraBodySettings.h"

#include <array>

/// In what the presets of bodies differ that have one for each kind of lamp.
struct LampPresets
{
    float tungsten = 3000;
    CameraPreset fluo{StringPresetID::CoolWhiteFluo, 4200};
    float flash = 5400;
    float cloudy = 6000;
    float warmWhiteTint = -2;
    float mercury = 7200;
};

constexpr std::array<CameraPreset, 13> MakeLampPresets(const LampPresets& presets)
{
    using enum StringPresetID;
    // The fluo member replaces the whole preset, ID included, so a body can have Fluo in place of
    // CoolWhiteFluo.
    return {{{Tungsten, presets.tungsten},
             presets.fluo,
             {Daylight, 5200},
             {Flash, presets.flash},
             {Cloudy, presets.cloudy},
             {Shade, 8000},
             {SodiumLampFluo, 2700},
             {WarmWhiteFluo, 3000, presets.warmWhiteTint},
             {WhiteFluo, 3700},
             {DayWhiteFluo, 5000},
             {DaylightFluo, 6500},
             {MercuryLampFluo, presets.mercury},
             {Underwater, 15000, 50}}};
}

inline constexpr auto kLampPresets = MakeLampPresets({});
