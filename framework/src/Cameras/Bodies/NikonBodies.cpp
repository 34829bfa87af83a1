#include "Cameras/Bodies/BuiltInBodies.h"

namespace
{

constexpr IsoStep kNikon1BlackLevel[] = {{3200, 0}};
constexpr SizeCrop kNikon1Crops[] = {{3904, 2604, {11, 5, 21, 7}}};

using enum StringPresetID;

constexpr CameraPreset kNikon1Presets[] = {{Tungsten, 3000},       {CoolWhiteFluo, 4200}, {Daylight, 5200},
                                           {Flash, 6000},          {Cloudy, 5400},        {Shade, 8000},
                                           {Underwater, 15000, 50}};
constexpr CameraPreset kNikon1FidelityPresets[] = {
    {Tungsten, 3000}, {CoolWhiteFluo, 4200}, {Daylight, 5200},       {Flash, 5400},
    {Cloudy, 6000},   {Shade, 8000},         {Underwater, 15000, 50}};

constexpr CameraPreset kNikonAPresets[] = {
    {Tungsten, 3000},       {CoolWhiteFluo, 4200}, {Daylight, 5200},       {Flash, 6000},
    {Cloudy, 5400},         {Shade, 8000},         {SodiumLampFluo, 2700}, {WarmWhiteFluo, 3000, -2},
    {WhiteFluo, 3700},      {DayWhiteFluo, 5000},  {DaylightFluo, 6500},   {MercuryLampFluo, 7000},
    {Underwater, 15000, 50}};
constexpr CameraPreset kNikonAFidelityPresets[] = {
    {Tungsten, 3000},       {CoolWhiteFluo, 4200}, {Daylight, 5200},       {Flash, 5400},
    {Cloudy, 6000},         {Shade, 8000},         {SodiumLampFluo, 2700}, {WarmWhiteFluo, 3000, -2},
    {WhiteFluo, 3700},      {DayWhiteFluo, 5000},  {DaylightFluo, 6500},   {MercuryLampFluo, 7200},
    {Underwater, 15000, 50}};

constexpr IsoStep kJ5Saturation[] = {{400, 32216}, {800, 30656}, {1600, 32216}, {3200, 32280}};
constexpr IsoStep kASaturation[] = {{199, 31536}, {999, 31558}};

/// The first bodies of the series differ only in their names.
constexpr CameraBodySettings MakeFirstNikon1(BodyType type, const char* name)
{
    return {.type = type,
            .name = name,
            .presets = kNikon1Presets,
            .fidelityPresets = kNikon1FidelityPresets,
            .colors = ColorTransition{3450, 4700},
            .jpegCrop = {11, 5, 21, 9},
            .cropsBySize = kNikon1Crops,
            .recordedCrop = CameraBodySettings::AfterSizes,
            .blackLevel = IsoSteps{kNikon1BlackLevel, 32, std::nullopt},
            .saturation = 32760,
            .evBiasToFidelity = 0.7F};
}

constexpr CameraBodySettings kBodies[] = {
    {.type = Nikon1AW1,
     .name = "NIKON 1 AW1",
     .jpegCrop = {6, 6, 6, 6},
     .saturation = 32760,
     .evBiasToFidelity = 0.7F},
    MakeFirstNikon1(Nikon1J1, "Nikon 1 J1"),
    MakeFirstNikon1(Nikon1J2, "Nikon 1 J2"),
    {.type = Nikon1J3,
     .name = "NIKON 1 J3",
     .jpegCrop = {6, 6, 6, 6},
     .saturation = 32760,
     .evBiasToFidelity = 0.7F},
    {.type = Nikon1J4,
     .name = "NIKON 1 J4",
     .jpegCrop = {8, 8, 8, 8},
     .saturation = 32760,
     .evBiasToFidelity = 0.75F,
     .mustBeProperlyLinearized = true},
    {.type = Nikon1J5,
     .name = "NIKON 1 J5",
     .jpegCrop = {8, 7, 8, 7},
     .saturation = {kJ5Saturation, 32696, 32216},
     .evBiasToFidelity = 0.9F,
     .mustBeProperlyLinearized = true},
    MakeFirstNikon1(Nikon1V1, "Nikon 1 V1"),
    {.type = Nikon1V2,
     .name = "NIKON 1 V2",
     .jpegCrop = {6, 6, 6, 6},
     .saturation = 32760,
     .evBiasToFidelity = 0.7F},
    {.type = Nikon1V3,
     .name = "NIKON 1 V3",
     .jpegCrop = {8, 8, 8, 8},
     .saturation = 32760,
     .evBiasToFidelity = 0.8F,
     .mustBeProperlyLinearized = true},
    {.type = NikonA,
     .name = "Nikon A",
     .presets = kNikonAPresets,
     .fidelityPresets = kNikonAFidelityPresets,
     .colors = ColorTransition{3500, 4600},
     .jpegCrop = {8, 8, 56, 8},
     .saturation = {kASaturation, 32764, 32764},
     .evBiasToFidelity = 0.65F,
     .referenceNumber = 41},
};

}  // namespace

std::span<const CameraBodySettings> GetNikonBodies() { return kBodies; }
