#include "Cameras/Bodies/BuiltInBodies.h"

namespace
{

using enum StringPresetID;

constexpr CameraPreset kX100Presets[] = {{Daylight, 5200}, {Tungsten, 3000},       {CoolWhiteFluo, 4200},
                                         {Shade, 8000},    {DaylightFluo, 6500},   {Underwater, 15000, 50},
                                         {Fluo, 4000},     {Underwater, 15000, 50}};

constexpr IsoStep kX100Factors[] = {{1600, 1}, {3200, 2}};
constexpr IsoStep kGfx100Saturation[] = {
    {50, 23331}, {100, 32674}, {12800, 32675}, {25600, 26190}, {51200, 27006}};
constexpr IsoStep kXSaturation[] = {{250, 32751},  {400, 32753},  {640, 32755}, {1000, 32757},
                                    {1250, 32759}, {1600, 32763}, {2000, 32765}};
constexpr IsoStep kXH2Saturation[] = {
    {100, 32766},  {125, 29157},  {160, 29570},  {200, 29568},  {250, 29822},  {320, 29437},  {400, 29591},
    {500, 29701},  {640, 29439},  {800, 29705},  {1000, 29710}, {1250, 29189}, {1600, 29723}, {2000, 29235},
    {2500, 29840}, {3200, 29285}, {4000, 29245}, {5000, 29733}, {6400, 29665}, {8000, 29835}};

constexpr CameraBodySettings kX20{
    .saturation = 32755, .evBiasToFidelity = 0.5F, .mustBeProperlyLinearized = true, .smallCrfSize = 5};

constexpr CameraBodySettings kXWithBayerSensor{.jpegCrop = {8, 7, 8, 7},
                                               .saturation = {kXSaturation, 32766, 32751},
                                               .evBiasToFidelity = 0.6F,
                                               .referenceNumber = 80,
                                               .mustBeProperlyLinearized = true};

constexpr CameraBodySettings kXSeries{.jpegCrop = {8, 7, 8, 7},
                                      .saturation = {kXSaturation, 32766, 32751},
                                      .evBiasToFidelity = 0.6F,
                                      .referenceNumber = 77,
                                      .mustBeProperlyLinearized = true,
                                      .smallCrfSize = 5};

constexpr CameraBodySettings kFirstXSeries{.colors = ColorTransition{3425, 4650},
                                           .saturation = 32755,
                                           .evBiasToFidelity = 0.6F,
                                           .referenceNumber = 77,
                                           .mustBeProperlyLinearized = true,
                                           .smallCrfSize = 5};

constexpr CameraBodySettings kGfx50{
    .saturation = 32752, .evBiasToFidelity = 0.4F, .referenceNumber = 73, .mustBeProperlyLinearized = true};

constexpr CameraBodySettings kGfx100{.saturation = {kGfx100Saturation, 23973, 32675},
                                     .evBiasToFidelity = 0.2F,
                                     .referenceNumber = 73,
                                     .mustBeProperlyLinearized = true};

constexpr CameraBodySettings kBodies[] = {
    SameAs(kX20, FujiX20, "X20"),
    SameAs(kX20, FujiX30, "X30"),
    {.type = FujiX100,
     .name = "Fuji X100",
     .presets = kX100Presets,
     .colors = kAlwaysDaylight,
     .fidelityColors = {3400, 4650},
     .jpegCrop = {78, 11, 82, 11},
     .saturation = 32744,
     .coefficient = {kX100Factors, 4, 1},
     .evBiasToFidelity = 1},
    SameAs(kXWithBayerSensor, FujiXA5, "X-A5"),
    SameAs(kXWithBayerSensor, FujiXA7, "X-A7"),
    SameAs(kXSeries, FujiXS10, "X-S10"),
    SameAs(kXSeries, FujiXS20, "X-S20"),
    SameAs(kXWithBayerSensor, FujiXT100, "X-T100"),
    SameAs(kXWithBayerSensor, FujiXT200, "X-T200"),
    SameAs(kFirstXSeries, FujiXE1, "X-E1"),
    SameAs(kXSeries, FujiXE2, "X-E2"),
    SameAs(kXSeries, FujiXE2S, "X-E2S"),
    SameAs(kFirstXSeries, FujiXM1, "X-M1"),
    SameAs(kXSeries, FujiXT1, "X-T1"),
    SameAs(kXSeries, FujiXT2, "X-T2"),
    SameAs(kXSeries, FujiXT3, "X-T3"),
    SameAs(kXSeries, FujiX70, "X70"),
    SameAs(kXSeries, FujiXF10, "X-F10"),
    SameAs(kXSeries, FujiX100F, "X100F"),
    SameAs(kXSeries, FujiXE3, "X-E3"),
    SameAs(kXSeries, FujiXE4, "X-E4"),
    SameAs(kXSeries, FujiXH1, "X-H1"),
    {.type = FujiXH2,
     .name = "X-H2",
     .jpegCrop = {8, 7, 8, 7},
     .saturation = {kXH2Saturation, 29882, 29568},
     .evBiasToFidelity = 0.95F,
     .referenceNumber = 77,
     .mustBeProperlyLinearized = true,
     .smallCrfSize = 5},
    SameAs(kXSeries, FujiXH2S, "X-H2S"),
    SameAs(kXSeries, FujiXT10, "X-T10"),
    SameAs(kXSeries, FujiXT20, "X-T20"),
    SameAs(kXSeries, FujiXT4, "X-T4"),
    {.type = FujiXT5,
     .name = "X-T5",
     .jpegCrop = {8, 7, 8, 7},
     .saturation = 32766,
     .evBiasToFidelity = 0.95F,
     .referenceNumber = 77,
     .mustBeProperlyLinearized = true,
     .smallCrfSize = 5},
    SameAs(kXSeries, FujiXT30, "X-T30"),
    SameAs(kXSeries, FujiXT30II, "X-T30 II"),
    SameAs(kFirstXSeries, FujiXPro1, "X-Pro1"),
    SameAs(kXSeries, FujiXPro2, "X-PRO2"),
    SameAs(kXSeries, FujiXPro3, "X-Pro3"),
    SameAs(kXSeries, FujiX100S, "X100S"),
    SameAs(kXSeries, FujiX100T, "X100T"),
    SameAs(kXSeries, FujiX100V, "X100V"),
    SameAs(kGfx50, FujiGFX50R, "GFX 50R"),
    SameAs(kGfx50, FujiGFX50S, "GFX 50S"),
    SameAs(kGfx50, FujiGFX50SII, "GFX50S II"),
    SameAs(kGfx100, FujiGFX100, "GFX 100"),
    SameAs(kGfx100, FujiGFX100S, "GFX 100S"),
    SameAs(kGfx100, FujiGFX100II, "GFX100 II"),
};

}  // namespace

std::span<const CameraBodySettings> GetFujiBodies() { return kBodies; }
