/*
 * Holds the settings of two Konica Minolta bodies and returns them as a span over static storage.
 * Both have their own presets with tints, and the tables by ISO speed serve the 5D alone, while
 * the 7D has one black level and one saturation for all speeds.
 */
#include "Cameras/Bodies/BuiltInBodies.h"

namespace
{

using enum StringPresetID;

constexpr CameraPreset kDynax5DPresets[] = {{Daylight, 5200},       {Cloudy, 6000},     {Tungsten, 3200},
                                            {Fluo, 4000, 15},       {Flash, 6500, -20}, {Shade, 7000},
                                            {Underwater, 15000, 50}};
constexpr CameraPreset kDynax7DPresets[] = {{Daylight, 5200, -5},    {Cloudy, 6000},    {Tungsten, 3200, 10},
                                            {Fluo, 4000, 15},        {Flash, 6000, 60}, {Shade, 7000},
                                            {Underwater, 15000, 150}};
// Equal to kDynax7DPresets but for the tint of Underwater, 50 here and 150 there, so the two lists
// can't be merged.
constexpr CameraPreset kDynax7DFidelityPresets[] = {
    {Daylight, 5200, -5}, {Cloudy, 6000}, {Tungsten, 3200, 10},   {Fluo, 4000, 15},
    {Flash, 6000, 60},    {Shade, 7000},  {Underwater, 15000, 50}};

constexpr PresetLight kDynax5DLights[] = {{Tungsten, Light::Tungsten}};

// ISO 400 gives 12, ISO 800 gives 30, ISO 1600 gives 50, and anything above gives the 100 from the
// body's entry.
constexpr IsoStep kDynax5DBlackLevel[] = {{400, 12}, {800, 30}, {1600, 50}};
constexpr IsoStep kDynax5DSaturation[] = {{200, 32719}};

constexpr CameraBodySettings kBodies[] = {
    {.type = Minolta5D,
     .name = "Konica Minolta DYNAX 5D or MAXXUM 5D or ALPHA SweeT DIGITAL",
     .presets = kDynax5DPresets,
     .colors = ColorTransition{3400, 3800, 6, kDynax5DLights},
     .fidelityColors = {3800, 4500, 6, kTungstenAndFluo},
     .jpegCrop = {4, 4, 4, 4},
     .blackLevel = IsoSteps{kDynax5DBlackLevel, 100, 0},
     .saturation = {kDynax5DSaturation, 32735, 32735},
     .evBiasToFidelity = -0.3F,
     .referenceNumber = 10},
    {.type = MinoltaDynax7D,
     .name = "Konica Minolta DYNAX 7D or MAXXUM 7D or ALPHA-7 DIGITAL",
     .presets = kDynax7DPresets,
     .fidelityPresets = kDynax7DFidelityPresets,
     .colors = std::nullopt,
     .fidelityColors = {3800, 4500, 6, kTungstenAndFluo},
     .jpegCrop = {4, 4, 4, 4},
     .blackLevel = 15,
     .saturation = 32735,
     .evBiasToFidelity = -0.35F,
     .referenceNumber = 10},
};

}  // namespace

std::span<const CameraBodySettings> GetMinoltaBodies() { return kBodies; }
