/*
 * Builds the compile-time settings table for Olympus and OM System bodies and returns it as a
 * read-only span. Preset lists and ISO step tables come first, then templates for bodies that
 * share settings, and last the table, which mixes entries written out in full with entries made by
 * SameAs from a template. Because tables and templates are shared, one edit can change several
 * cameras. The only code that works on an image's metadata is the pair of gain rules, which some
 * entries carry as function pointers and which both go through one helper that reads the sensor
 * calibration tag.
 */
#include <Vyk/Metadata/Exif/ExifStore.h>

#include "Cameras/Bodies/BuiltInBodies.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"

namespace
{

using enum StringPresetID;

/// The camera records how sensitive its sensor is; without a gain, that is the reference.
bool GetSensorGain(const VYKExif& exif, float& gain, float reference, const char* caller)
{
    // Two shorts are read, but only the second, the midpoint, is used. It must be at least the
    // reference, which keeps the gain at or below 1 and, as both references passed in are
    // positive, also rules out division by zero. With reference 290, a midpoint of 580 gives 0.5
    // and one of 289 is rejected with a warning.
    std::array<short, 2> calibration{};
    if (!exif.GetTagValueAs(Tags::Olympus::kSensorCalibration, calibration))
        Vyk::LogWarningFmt("{}:{} : Cannot find tag {}, ISO value is used instead", caller, __LINE__,
                           Tags::Olympus::kSensorCalibration.ToString());
    else if (const auto middle = static_cast<float>(calibration[1]); middle >= reference)
        gain = reference / middle;
    else
        Vyk::LogWarningFmt("{}:{} : Sensor calibration midpoint = {} is invalid, ISO value is used instead",
                           caller, __LINE__, middle);
    // The result is true even when the tag is missing or its midpoint is rejected. On those two
    // paths gain is not written, so it keeps the value the caller put in, and the return value
    // does not tell the cases apart.
    return true;
}

// Gain rule with reference 290, used by the kEM1MkIII template and the OM-5 entry. A midpoint of
// exactly 290 gives gain 1. The string only labels the warnings, while the line number logged with
// it is that of the shared helper.
bool GetRecentGain(const VYKExif& exif, float& gain)
{
    return GetSensorGain(exif, gain, 290, "CameraBodyCalibratedOlympus::GetCoeffScales");
}

// Same calculation with reference 206, used by the E-P7 alone. A midpoint of 412 gives 0.5 here,
// where the 290 rule would give about 0.70, so the two rules are not interchangeable.
bool GetEP7Gain(const VYKExif& exif, float& gain)
{
    return GetSensorGain(exif, gain, 206, "CameraBodyOlympusEP7::GetCoeffScales");
}

// Shared by the nine E-series DSLR entries, which set no separate fidelity presets. This is the
// one list here that splits fluorescent light into Fluo, WhiteFluo and DaylightFluo; the others
// have a single CoolWhiteFluo. Underwater alone gives a third value, and the other presets leave
// it at its default.
constexpr CameraPreset kE3Presets[] = {{Daylight, 5300},  {Cloudy, 6000},       {Tungsten, 3000},
                                       {Fluo, 4000},      {Flash, 5500},        {Shade, 7500},
                                       {WhiteFluo, 4500}, {DaylightFluo, 6600}, {Underwater, 15000, 50}};
// Used by the kEM5 and kTG5 templates and by the PEN-F and TG-4, each of which pairs it with a
// fidelity list.
constexpr CameraPreset kEM5Presets[] = {{Tungsten, 2850},       {CoolWhiteFluo, 4000}, {Daylight, 5200},
                                        {Flash, 6000},          {Cloudy, 5400},        {Shade, 8000},
                                        {Underwater, 15000, 50}};
// Differs from kEM5Presets only in CoolWhiteFluo, 4200 instead of 4000.
constexpr CameraPreset kEM5FidelityPresets[] = {
    {Tungsten, 2850}, {CoolWhiteFluo, 4200}, {Daylight, 5200},       {Flash, 6000},
    {Cloudy, 5400},   {Shade, 8000},         {Underwater, 15000, 50}};
// Serves the E-P1 and E-P2 and, through the kEP3 template, three more bodies.
constexpr CameraPreset kEP1Presets[] = {{Tungsten, 3000},       {CoolWhiteFluo, 4000}, {Daylight, 5300},
                                        {Flash, 6100},          {Cloudy, 6000},        {Shade, 7500},
                                        {Underwater, 15000, 50}};
// Against kEP1Presets, CoolWhiteFluo, Daylight, Flash and Shade change, while Tungsten, Cloudy and
// Underwater stay the same. The E-PL1 and E-PL2 use this list too, although their normal presets
// are kEPL1Presets.
constexpr CameraPreset kEP1FidelityPresets[] = {
    {Tungsten, 3000}, {CoolWhiteFluo, 4200}, {Daylight, 5200},       {Flash, 5400},
    {Cloudy, 6000},   {Shade, 8000},         {Underwater, 15000, 50}};
// Equal to kEP1Presets except for Flash, 5500 instead of 6100.
constexpr CameraPreset kEPL1Presets[] = {{Tungsten, 3000},       {CoolWhiteFluo, 4000}, {Daylight, 5300},
                                         {Flash, 5500},          {Cloudy, 6000},        {Shade, 7500},
                                         {Underwater, 15000, 50}};
// Paired with kEM5Presets wherever it is used; only Flash, Cloudy and Shade differ between the
// two.
constexpr CameraPreset kPENFFidelityPresets[] = {
    {Tungsten, 2850}, {CoolWhiteFluo, 4000}, {Daylight, 5200},       {Flash, 6100},
    {Cloudy, 6000},   {Shade, 7000},         {Underwater, 15000, 50}};
// Holds the kEP1Presets values without a Flash entry.
constexpr CameraPreset kXZ1Presets[] = {{Tungsten, 3000}, {CoolWhiteFluo, 4000}, {Daylight, 5300},
                                        {Cloudy, 6000},   {Shade, 7500},         {Underwater, 15000, 50}};
// Holds the kEP1FidelityPresets values, again without Flash, so that both XZ-1 lists offer the
// same presets.
constexpr CameraPreset kXZ1FidelityPresets[] = {{Tungsten, 3000}, {CoolWhiteFluo, 4200},
                                                {Daylight, 5200}, {Cloudy, 6000},
                                                {Shade, 8000},    {Underwater, 15000, 50}};

// Starts the step tables, each listed by rising ISO; keep that order when adding a step. The E-30
// and E-620 share this one.
constexpr IsoStep kE30Factors[] = {{199, 1}};
constexpr IsoStep kE5Factors[] = {{199, 0.6F}};
// Shared by the kEM1 template and the OM-1, which differ in the last value they put beside it: 1
// for the template, Unchanged for the OM-1.
constexpr IsoStep kEM1Factors[] = {{199, 0.5F}};
// The level does not move in one direction: it drops at ISO 250, 500, 1000 and 2000 and returns to
// 32766 at 400, 800, 1600 and 2500. The steps that repeat 32766 are therefore needed to end each
// dip. Seven bodies depend on this table, four of them through kEM1MkIII.
constexpr IsoStep kEM1MkIISaturation[] = {{200, 32766},  {250, 31620},  {400, 32766},
                                          {500, 31278},  {800, 32766},  {1000, 31125},
                                          {1600, 32766}, {2000, 30888}, {2500, 32766}};
constexpr IsoStep kEM10MkIIFactors[] = {{100, 0.5F}};
// Follows the same pattern as the table above, with dips at ISO 250, 500, 1000 and 2000 and a
// return to 32736 at 400, 800, 1600 and 3200.
constexpr IsoStep kEM5Saturation[] = {{200, 32544},  {250, 31614},  {400, 32736},  {500, 31451}, {800, 32736},
                                      {1000, 31498}, {1600, 32736}, {2000, 31343}, {3200, 32736}};
constexpr IsoStep kEM5Factors[] = {{100, 0.38F}};
// The neighbouring pairs 99/100 and 199/200 give ISO 100 and 200 a level of their own, 32240,
// apart from the 32600 listed just below each.
constexpr IsoStep kEP1Saturation[] = {{99, 32600},   {100, 32240},  {199, 32600},  {200, 32240},
                                      {1250, 32760}, {2500, 31700}, {3200, 31590}, {5000, 31460}};
// From ISO 640 upwards each step lowers the level, from 32744 to 31106 at ISO 5000.
constexpr IsoStep kEP2Saturation[] = {{100, 32715},  {160, 32744},  {200, 32691},  {400, 32744},
                                      {500, 32729},  {640, 32744},  {800, 32728},  {1000, 32433},
                                      {1250, 32120}, {1600, 31517}, {2000, 31474}, {2500, 31419},
                                      {3200, 31294}, {4000, 31206}, {5000, 31106}};
// Here ISO 250, 500 and 1000 carry the high level, 32752, and their neighbours a lower one, the
// reverse of the kEM5Saturation pattern. From 1250 on the level falls with each step.
constexpr IsoStep kEP3Saturation[] = {{200, 32226},  {250, 32752},  {320, 32157},  {500, 32752},
                                      {640, 32141},  {1000, 32752}, {1250, 32108}, {1600, 32070},
                                      {2000, 32029}, {2500, 31979}, {3200, 31885}, {4000, 31813},
                                      {5000, 31714}, {6400, 31544}, {8000, 31386}, {10000, 31189}};
constexpr IsoStep kEP7Factors[] = {{100, 0.33F}};
// The first step is far below the rest, 27189 against 31100 or more, and the E-PL1 and E-PL2 both
// use it.
constexpr IsoStep kEPL1Saturation[] = {
    {200, 27189}, {1250, 32720}, {2500, 31500}, {4000, 31200}, {5000, 31100}};
constexpr IsoStep kPENFFactors[] = {{80, 0.5F}};
constexpr IsoStep kXZ1Saturation[] = {{500, 31761},  {640, 31768},  {1250, 31772}, {1600, 31768},
                                      {2000, 31789}, {2500, 31763}, {3200, 31748}};
constexpr IsoStep kOM1Saturation[] = {{2500, 32766}, {6400, 32759}, {51200, 32766}};
// Accompanies GetRecentGain in both places it is used, so these bodies have ISO factors as well as
// a calibration rule; the helper's warnings refer to this ISO route.
constexpr IsoStep kEM1MkIIIFactors[] = {{199, 0.33F}};
constexpr IsoStep kEM1MkIIFactors[] = {{199, 0.3F}};

// Template for the E-M1 and E-M10. Like the other templates it sets no type or name, which are
// passed to SameAs with it.
constexpr CameraBodySettings kEM1{.jpegCrop = {9, 8, 23, 8},
                                  .saturation = 32752,
                                  .coefficient = {kEM1Factors, 1, 1},
                                  .evBiasToFidelity = 1,
                                  .referenceNumber = 52};

// Template for the E-M1 Mark III, E-M1X, E-M10 Mark IV and E-M5 Mark III. The OM-5 is written out
// separately because it sets no jpegCrop and has another reference number.
constexpr CameraBodySettings kEM1MkIII{.saturation = {kEM1MkIISaturation, 32767, 32766},
                                       .coefficient = {kEM1MkIIIFactors, 1, Unchanged{}},
                                       .coefficientRule = &GetRecentGain,
                                       .evBiasToFidelity = 1,
                                       .referenceNumber = 72,
                                       .mustBeProperlyLinearized = true};

// Template for six bodies, from the E-M10 Mark II to the E-PL10. The E-PL7 is close but has its
// own entry, with saturation 32751 and no reference number.
constexpr CameraBodySettings kEM10MkII{.jpegCrop = {8, 8, 24, 8},
                                       .saturation = 32752,
                                       .coefficient = {kEM10MkIIFactors, 1, 1},
                                       .evBiasToFidelity = 1,
                                       .referenceNumber = 52,
                                       .mustBeProperlyLinearized = true};

// Template for the E-M5, E-P5, E-PL5, E-PL6 and E-PM2, so a change made for one of them reaches
// all five.
constexpr CameraBodySettings kEM5{.presets = kEM5Presets,
                                  .fidelityPresets = kEM5FidelityPresets,
                                  .jpegCrop = {9, 9, 23, 7},
                                  .saturation = {kEM5Saturation, 32752, 27189},
                                  .coefficient = {kEM5Factors, 1, 1},
                                  .evBiasToFidelity = 1};

// Template for the E-P3, E-PL3 and E-PM1. It borrows the E-P1 preset lists but has its own
// saturation steps.
constexpr CameraBodySettings kEP3{.presets = kEP1Presets,
                                  .fidelityPresets = kEP1FidelityPresets,
                                  .colors = ColorTransition{3500, 4650},
                                  .jpegCrop = {8, 8, 40, 8},
                                  .saturation = {kEP3Saturation, 30856, 27189},
                                  .evBiasToFidelity = 0.65F};

// Template for the TG-5 and TG-6. The TG-4 has the same values except for its evBiasToFidelity,
// 0.1 instead of 0.5, and so needs a full entry.
constexpr CameraBodySettings kTG5{.presets = kEM5Presets,
                                  .fidelityPresets = kPENFFidelityPresets,
                                  .jpegCrop = {8, 8, 24, 8},
                                  .saturation = 32752,
                                  .evBiasToFidelity = 0.5F,
                                  .mustBeProperlyLinearized = true};

// Fields left out of an entry take their defaults, and designated initializers must follow the
// order in which the struct declares its members. Saturation is given either as one number or as a
// step table with two further values. Trailing spaces in some names belong to the string, so
// trimming them changes the stored name. As the array is constexpr, the tables, templates and
// rules it uses must be declared above it, and SameAs has to work at compile time.
constexpr CameraBodySettings kBodies[] = {
    {.type = OlympusE3,
     .name = "E-3             ",
     .presets = kE3Presets,
     .colors = ColorTransition{3500, 4650},
     .jpegCrop = {29, 29, 43, 35},
     .saturation = 31656,
     .referenceNumber = 39,
     .mustBeProperlyLinearized = true},
    {.type = OlympusE30,
     .name = "E-30            ",
     .presets = kE3Presets,
     .colors = ColorTransition{3500, 4650},
     .jpegCrop = {27, 29, 41, 31},
     .saturation = 31656,
     .coefficient = {kE30Factors, 2, 1},
     .referenceNumber = 39},
    {.type = OlympusE410,
     .name = "E-410           ",
     .presets = kE3Presets,
     .colors = ColorTransition{3500, 4650},
     .jpegCrop = {56, 20, 16, 44},
     .saturation = 32347,
     .referenceNumber = 40},
    {.type = OlympusE420,
     .name = "E-420           ",
     .presets = kE3Presets,
     .colors = ColorTransition{3500, 4650},
     .jpegCrop = {56, 38, 16, 26},
     .saturation = 32347,
     .referenceNumber = 40},
    {.type = OlympusE450,
     .name = "E-450           ",
     .presets = kE3Presets,
     .colors = ColorTransition{3500, 4650},
     .jpegCrop = {56, 24, 16, 40},
     .saturation = 32347,
     .referenceNumber = 40},
    {.type = OlympusE5,
     .name = "E-5             ",
     .presets = kE3Presets,
     .colors = ColorTransition{3500, 4650},
     .jpegCrop = {45, 23, 23, 37},
     .saturation = 32720,
     .coefficient = {kE5Factors, 1, 1},
     .evBiasToFidelity = 0.85F,
     .referenceNumber = 39},
    {.type = OlympusE510,
     .name = "E-510           ",
     .presets = kE3Presets,
     .colors = ColorTransition{3500, 4650},
     .jpegCrop = {32, 26, 40, 38},
     .saturation = 32347,
     .referenceNumber = 40},
    {.type = OlympusE520,
     .name = "E-520           ",
     .presets = kE3Presets,
     .colors = ColorTransition{3500, 4650},
     .jpegCrop = {20, 40, 52, 24},
     .saturation = 32347,
     .referenceNumber = 40},
    {.type = OlympusE620,
     .name = "E-620           ",
     .presets = kE3Presets,
     .colors = ColorTransition{3500, 4650},
     .jpegCrop = {31, 31, 37, 29},
     .saturation = 32138,
     .coefficient = {kE30Factors, 2, 1},
     .evBiasToFidelity = -0.25F,
     .referenceNumber = 39,
     .opticalBlack = {4096, 142, 4, 2800}},
    SameAs(kEM1, OlympusEM1, "E-M1            "),
    SameAs(kEM1, OlympusEM10, "E-M10"),
    {.type = OlympusEM1MkII,
     .name = "E-M1MarkII      ",
     .jpegCrop = {8, 8, 24, 8},
     .saturation = {kEM1MkIISaturation, 32767, 32766},
     .coefficient = {kEM1MkIIFactors, 1, Unchanged{}},
     .evBiasToFidelity = 1.3F,
     .referenceNumber = 63,
     .mustBeProperlyLinearized = true},
    SameAs(kEM1MkIII, OlympusEM1MkIII, "E-M1MarkIII"),
    SameAs(kEM1MkIII, OlympusEM1X, "E-M1X"),
    SameAs(kEM10MkII, OlympusEM10MkII, "E-M10MarkII      "),
    SameAs(kEM10MkII, OlympusEM10MkIII, "E-M10 MarkIII     "),
    SameAs(kEM1MkIII, OlympusEM10MkIV, "E-M10MarkIV"),
    SameAs(kEM5, OlympusEM5, "Olympus E-M5"),
    SameAs(kEM10MkII, OlympusEM5MkII, "E-M5MarkII      "),
    SameAs(kEM1MkIII, OlympusEM5MkIII, "E-M5MarkIII"),
    {.type = OlympusEP1,
     .name = "Olympus E-P1",
     .presets = kEP1Presets,
     .fidelityPresets = kEP1FidelityPresets,
     .colors = ColorTransition{3500, 4650},
     .jpegCrop = {28, 34, 40, 26},
     .saturation = {kEP1Saturation, 31330, 32760},
     .evBiasToFidelity = 0.8F,
     .opticalBlack = {4096, 142, 4, 2800}},
    {.type = OlympusEP2,
     .name = "Olympus E-P2",
     .presets = kEP1Presets,
     .fidelityPresets = kEP1FidelityPresets,
     .colors = ColorTransition{3500, 4650},
     .jpegCrop = {28, 34, 40, 26},
     .saturation = {kEP2Saturation, 30962, 27189},
     .evBiasToFidelity = -0.15F,
     .opticalBlack = {4096, 142, 4, 2800}},
    SameAs(kEP3, OlympusEP3, "Olympus E-P3"),
    SameAs(kEM5, OlympusEP5, "Olympus E-P5"),
    {.type = OlympusEP7,
     .name = "E-P7",
     .jpegCrop = {8, 8, 24, 8},
     .saturation = {kEM1MkIISaturation, 32767, 32766},
     .coefficient = {kEP7Factors, 1, 1},
     .coefficientRule = &GetEP7Gain,
     .evBiasToFidelity = 1.3F,
     .mustBeProperlyLinearized = true},
    {.type = OlympusEPL1,
     .name = "Olympus E-PL1",
     .presets = kEPL1Presets,
     .fidelityPresets = kEP1FidelityPresets,
     .colors = ColorTransition{3500, 4650},
     .jpegCrop = {30, 30, 38, 30},
     .saturation = {kEPL1Saturation, 30950, 27189},
     .evBiasToFidelity = 0.7F},
    {.type = OlympusEPL2,
     .name = "Olympus E-PL2",
     .presets = kEPL1Presets,
     .fidelityPresets = kEP1FidelityPresets,
     .colors = ColorTransition{3500, 4650},
     .jpegCrop = {30, 30, 38, 30},
     .saturation = {kEPL1Saturation, 30950, 27189},
     .evBiasToFidelity = 0.7F,
     .opticalBlack = {4096, 142, 4, 2800}},
    SameAs(kEP3, OlympusEPL3, "Olympus E-PL3"),
    SameAs(kEM5, OlympusEPL5, "Olympus E-PL5"),
    SameAs(kEM5, OlympusEPL6, "Olympus E-PL6"),
    {.type = OlympusEPL7,
     .name = "E-PL7           ",
     .jpegCrop = {8, 8, 24, 8},
     .saturation = 32751,
     .coefficient = {kEM10MkIIFactors, 1, 1},
     .evBiasToFidelity = 1,
     .mustBeProperlyLinearized = true},
    SameAs(kEM10MkII, OlympusEPL8, "E-PL8"),
    SameAs(kEM10MkII, OlympusEPL9, "E-PL9"),
    SameAs(kEM10MkII, OlympusEPL10, "E-PL10"),
    SameAs(kEP3, OlympusEPM1, "Olympus E-PM1"),
    SameAs(kEM5, OlympusEPM2, "Olympus E-PM2"),
    {.type = OlympusPENF,
     .name = "PEN-F",
     .presets = kEM5Presets,
     .fidelityPresets = kPENFFidelityPresets,
     .jpegCrop = {8, 8, 8, 8},
     .saturation = 32759,
     .coefficient = {kPENFFactors, 1, 1},
     .evBiasToFidelity = 1.05F,
     .referenceNumber = 63,
     .mustBeProperlyLinearized = true},
    {.type = OlympusStylus1,
     .name = "STYLUS1         ",
     .jpegCrop = {9, 9, 23, 7},
     .saturation = 32760,
     .evBiasToFidelity = 0.4F,
     .mustBeProperlyLinearized = true},
    {.type = OlympusTG4,
     .name = "TG-4",
     .presets = kEM5Presets,
     .fidelityPresets = kPENFFidelityPresets,
     .jpegCrop = {8, 8, 24, 8},
     .saturation = 32752,
     .evBiasToFidelity = 0.1F,
     .mustBeProperlyLinearized = true},
    SameAs(kTG5, OlympusTG5, "TG-5"),
    SameAs(kTG5, OlympusTG6, "TG-6"),
    {.type = OlympusXZ1,
     .name = "Olympus XZ-1",
     .presets = kXZ1Presets,
     .fidelityPresets = kXZ1FidelityPresets,
     .colors = ColorTransition{3500, 4650},
     .jpegCrop = {8, 8, 24, 16},
     .saturation = {kXZ1Saturation, 31752, 31761},
     .evBiasToFidelity = 0.3F},
    {.type = OlympusXZ2, .name = "XZ-2            ", .jpegCrop = {8, 5, 8, 5}, .evBiasToFidelity = 0.25F},
    {.type = OlympusOM1,
     .name = "OM-1",
     .colors = ColorTransition{3450, 4600},
     .saturation = {kOM1Saturation, 32765, 32766},
     .coefficient = {kEM1Factors, 1, Unchanged{}},
     .evBiasToFidelity = 0.95F,
     .referenceNumber = 84,
     .mustBeProperlyLinearized = true},
    {.type = OMSystemOM5,
     .name = "OM-5",
     .saturation = {kEM1MkIISaturation, 32767, 32766},
     .coefficient = {kEM1MkIIIFactors, 1, Unchanged{}},
     .coefficientRule = &GetRecentGain,
     .evBiasToFidelity = 1,
     .referenceNumber = 39,
     .mustBeProperlyLinearized = true},
    {.type = OMSystemTG7,
     .name = "TG-7",
     .jpegCrop = {8, 8, 24, 8},
     .saturation = 32752,
     .evBiasToFidelity = 0.35F,
     .mustBeProperlyLinearized = true},
};

}  // namespace

// The array has static storage, so the span stays valid for the whole run and the caller has
// nothing to free. The unnamed namespace lets this kBodies coexist with the array of the same name
// for the Nokia bodies.
std::span<const CameraBodySettings> GetOlympusBodies() { return kBodies; }
