/*
 * Describes the Fuji bodies as constants and hands them out as one table through GetFujiBodies.
 * Small tables by ISO speed feed shared family settings, WithGain pairs a family with a gain
 * table, and SameAs gives the result a type and a name in kBodies. A step holds for the speeds up
 * to its own, and the number after the steps serves the speeds above the last one. Where a
 * coefficientRule is set it is ApplyDynamicRange, which adapts the gain to one picture from its
 * Exif data. A change to a family reaches each body built from it.
 */
#include <Vyk/Metadata/Exif/ExifStore.h>

#include "Cameras/Bodies/BuiltInBodies.h"
#include "Metadata/Exif/TagPaths.h"

namespace
{

using enum StringPresetID;

/// The camera exposes less to keep highlights.
bool ApplyDynamicRange(const VYKExif& exif, float& gain)
{
    // A picture without this tag leaves percent empty. An empty optional compares less than any
    // number, so the range test below fails before percent is dereferenced, and the gain stays as
    // it came in.
    const auto percent = exif.GetTagValueIfPresent<std::uint16_t>(Tags::kVykFujiDynamicRange);
    // The gain is a float, so nothing is lost to integer division: a gain of 1.3 at 200 percent
    // becomes 2.6, while 100 percent changes nothing. Outside 100 to 400 the tag is passed over
    // and the gain is kept.
    if (percent >= 100 && percent <= 400) gain = gain * *percent / 100;
    // A gain of zero is reported as false. The percentage can't bring it about, since the smallest
    // factor applied is 1, so a zero must have come in with the argument.
    return gain != 0;
}

constexpr CameraPreset kX100Presets[] = {{Daylight, 5200}, {Tungsten, 3000},       {CoolWhiteFluo, 4200},
                                         {Shade, 8000},    {DaylightFluo, 6500},   {Underwater, 15000, 50},
                                         {Fluo, 4000},     {Underwater, 15000, 50}};

// The X100 uses these with 4 above the last step: ISO 1600 gives 1, ISO 3200 gives 2 and ISO 6400
// gives 4.
constexpr IsoStep kX100Factors[] = {{1600, 1}, {3200, 2}};
// These steps end on the speed itself, while the gain steps for the same bodies end one below it.
// At ISO 100 the saturation comes from the step for 100, but the gain is already past the step for
// 99 and is 1.
constexpr IsoStep kGfx100Saturation[] = {
    {50, 23331}, {100, 32674}, {12800, 32675}, {25600, 26190}, {51200, 27006}};
constexpr IsoStep kXSaturation[] = {{250, 32751},  {400, 32753},  {640, 32755}, {1000, 32757},
                                    {1250, 32759}, {1600, 32763}, {2000, 32765}};
// The step for 100 stands apart: ISO 100 gives 32766, ISO 125 only 29157. The values then go up
// and down from step to step, so a missing speed can't be filled in from a trend.
constexpr IsoStep kXH2Saturation[] = {
    {100, 32766},  {125, 29157},  {160, 29570},  {200, 29568},  {250, 29822},  {320, 29437},  {400, 29591},
    {500, 29701},  {640, 29439},  {800, 29705},  {1000, 29710}, {1250, 29189}, {1600, 29723}, {2000, 29235},
    {2500, 29840}, {3200, 29285}, {4000, 29245}, {5000, 29733}, {6400, 29665}, {8000, 29835}};
constexpr IsoStep kX20Factors[] = {{51199, 1}};
// The limit 159 keeps ISO 160 at full gain: 125 gives 0.54, 160 gives 1, and 51200 is past the
// last step and takes the 2.42 that kXS10 adds.
constexpr IsoStep kXS10Factors[] = {{159, 0.54F}, {25599, 1}, {51199, 1.3F}};
constexpr IsoStep kXS20Factors[] = {{159, 0.6F}, {25599, 1}, {51199, 1.4F}};
constexpr IsoStep kXE2Factors[] = {{3199, 1}, {3999, 1.35F}, {4999, 1.75F}, {6399, 2}};
constexpr IsoStep kXT2Factors[] = {{199, 0.5F}, {51199, 1}};
constexpr IsoStep kXE4Factors[] = {{159, 0.5F}, {51199, 1}};
constexpr IsoStep kXH1Factors[] = {{199, 0.6F}, {51199, 1}};
constexpr IsoStep kXH2SFactors[] = {{159, 0.5F}, {25599, 1}, {51199, 1.3F}};
constexpr IsoStep kXPro3Factors[] = {{159, 0.6F}, {25599, 1}, {51199, 1.3F}};
constexpr IsoStep kXE1Factors[] = {{159, 0.6F}, {3199, 1}, {3999, 1.3F}, {4999, 1.6F}, {6399, 2}};
// The gain doesn't grow steadily with the speed. ISO 12800 gives 10.126053, but ISO 25600 lies in
// the step for 51199 and drops to 2.5315132. The same numbers stand in the FujiGFX50R row of
// kIsoFactors, so the two have to change together.
constexpr IsoStep kGfx50RFactors[] = {
    {99, 0.5F},         {249, 1},           {1599, 1.172835F},   {1999, 1.2657566F},  {2499, 1.5910729F},
    {3199, 2.013911F},  {3999, 2.5315132F}, {4999, 3.1821458F},  {6399, 4.027822F},   {7999, 5.0630264F},
    {9999, 6.3642917F}, {12799, 8.055644F}, {25599, 10.126053F}, {51199, 2.5315132F}, {102399, 5.0630264F}};
constexpr IsoStep kGfx50SFactors[] = {
    {99, 0.49311635F},  {199, 0.952638F},   {1599, 1.1019051F},  {1999, 1.3103935F}, {2499, 1.6245048F},
    {3199, 2.0562277F}, {3999, 2.620787F},  {4999, 3.294364F},   {6399, 4.169863F},  {7999, 5.241574F},
    {9999, 6.588728F},  {12799, 8.339726F}, {25599, 10.483148F}, {51199, 2.620787F}, {102399, 5.241574F}};
constexpr IsoStep kGfx50SIIFactors[] = {{99, 0.5F}, {25599, 1.1F}, {51199, 2.6F}, {102399, 5.3F}};
constexpr IsoStep kGfx100Factors[] = {
    {99, 0.5F}, {249, 1}, {25599, 1.172835F}, {51199, 1.4742693F}, {102399, 2.9485385F}};
// Differs from kGfx100Factors in the first limit alone. ISO 80 gives 1 here, as it is past 79, but
// 0.5 there, where the step reaches 99.
constexpr IsoStep kGfx100IIFactors[] = {
    {79, 0.5F}, {249, 1}, {25599, 1.172835F}, {51199, 1.4742693F}, {102399, 2.9485385F}};
constexpr IsoStep kXH2Factors[] = {{124, 0.5F}, {25599, 1}, {51199, 2}};

constexpr CameraBodySettings kX20{.saturation = 32755,
                                  .coefficient = {kX20Factors, 2, Unchanged{}},
                                  .coefficientRule = &ApplyDynamicRange,
                                  .evBiasToFidelity = 0.5F,
                                  .mustBeProperlyLinearized = true,
                                  .smallCrfSize = 5};

// Unlike kXSeries, this has no coefficientRule and no smallCrfSize, and its bodies get no gain
// table either. The dynamic range tag therefore plays no part in their settings.
constexpr CameraBodySettings kXWithBayerSensor{.jpegCrop = {8, 7, 8, 7},
                                               .saturation = {kXSaturation, 32766, 32751},
                                               .evBiasToFidelity = 0.6F,
                                               .referenceNumber = 80,
                                               .mustBeProperlyLinearized = true};

// A base without a coefficient: it goes into kBodies by way of the WithGain constants below, which
// supply one. Its saturation steps are shared with kXWithBayerSensor, so a change there touches
// both families.
constexpr CameraBodySettings kXSeries{.jpegCrop = {8, 7, 8, 7},
                                      .saturation = {kXSaturation, 32766, 32751},
                                      .coefficientRule = &ApplyDynamicRange,
                                      .evBiasToFidelity = 0.6F,
                                      .referenceNumber = 77,
                                      .mustBeProperlyLinearized = true,
                                      .smallCrfSize = 5};

constexpr CameraBodySettings kFirstXSeries{.colors = ColorTransition{3425, 4650},
                                           .saturation = 32755,
                                           .coefficient = {kXE1Factors, 2.6F, Unchanged{}},
                                           .coefficientRule = &ApplyDynamicRange,
                                           .evBiasToFidelity = 0.6F,
                                           .referenceNumber = 77,
                                           .mustBeProperlyLinearized = true,
                                           .smallCrfSize = 5};

constexpr CameraBodySettings kGfx50{.saturation = 32752,
                                    .coefficientRule = &ApplyDynamicRange,
                                    .evBiasToFidelity = 0.4F,
                                    .referenceNumber = 73,
                                    .mustBeProperlyLinearized = true};

constexpr CameraBodySettings kGfx100{.saturation = {kGfx100Saturation, 23973, 32675},
                                     .coefficient = {kGfx100Factors, 5.897077F, Unchanged{}},
                                     .coefficientRule = &ApplyDynamicRange,
                                     .evBiasToFidelity = 0.2F,
                                     .referenceNumber = 73,
                                     .mustBeProperlyLinearized = true};

// Each gain that ends in Unchanged{} is repeated with the same steps and upper value in
// kIsoFactors, under the bodies that use it. Changing one side alone makes the two disagree.
constexpr CameraBodySettings kXS10 = WithGain(kXSeries, {kXS10Factors, 2.42F, Unchanged{}});
constexpr CameraBodySettings kXS20 = WithGain(kXSeries, {kXS20Factors, 2.5F, Unchanged{}});
constexpr CameraBodySettings kXE2 = WithGain(kXSeries, {kXE2Factors, 2.5F, Unchanged{}});
constexpr CameraBodySettings kXT2 = WithGain(kXSeries, {kXT2Factors, 2, Unchanged{}});
constexpr CameraBodySettings kXE4 = WithGain(kXSeries, {kXE4Factors, 2, Unchanged{}});
constexpr CameraBodySettings kXH1 = WithGain(kXSeries, {kXH1Factors, 2, Unchanged{}});
constexpr CameraBodySettings kXH2S = WithGain(kXSeries, {kXH2SFactors, 2.5F, Unchanged{}});
// Takes the steps of kXS20 but 2.8 instead of 2.5 above the last one, so the two differ from ISO
// 51200 on.
constexpr CameraBodySettings kXT30 = WithGain(kXSeries, {kXS20Factors, 2.8F, Unchanged{}});
constexpr CameraBodySettings kXPro3 = WithGain(kXSeries, {kXPro3Factors, 2.3F, Unchanged{}});
constexpr CameraBodySettings kGfx50R = WithGain(kGfx50, {kGfx50RFactors, 10.126053F, Unchanged{}});
constexpr CameraBodySettings kGfx50S = WithGain(kGfx50, {kGfx50SFactors, 10.338822F, Unchanged{}});
constexpr CameraBodySettings kGfx50SII = WithGain(kGfx50, {kGfx50SIIFactors, 10.3F, Unchanged{}});
constexpr CameraBodySettings kGfx100II = WithGain(kGfx100, {kGfx100IIFactors, 5.897077F, Unchanged{}});

// The X-H2 and the X-T5 are written out in full because they fit no family above. They share the
// gain steps and differ in saturation: the X-H2 has a table, the X-T5 the single value 32766.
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
    SameAs(kXS10, FujiXS10, "X-S10"),
    SameAs(kXS20, FujiXS20, "X-S20"),
    SameAs(kXWithBayerSensor, FujiXT100, "X-T100"),
    SameAs(kXWithBayerSensor, FujiXT200, "X-T200"),
    SameAs(kFirstXSeries, FujiXE1, "X-E1"),
    SameAs(kXE2, FujiXE2, "X-E2"),
    SameAs(kXE2, FujiXE2S, "X-E2S"),
    SameAs(kFirstXSeries, FujiXM1, "X-M1"),
    SameAs(kXE2, FujiXT1, "X-T1"),
    SameAs(kXT2, FujiXT2, "X-T2"),
    SameAs(kXS10, FujiXT3, "X-T3"),
    SameAs(kXE2, FujiX70, "X70"),
    SameAs(kXS10, FujiXF10, "X-F10"),
    SameAs(kXT2, FujiX100F, "X100F"),
    SameAs(kXT2, FujiXE3, "X-E3"),
    SameAs(kXE4, FujiXE4, "X-E4"),
    SameAs(kXH1, FujiXH1, "X-H1"),
    {.type = FujiXH2,
     .name = "X-H2",
     .jpegCrop = {8, 7, 8, 7},
     .saturation = {kXH2Saturation, 29882, 29568},
     .coefficient = {kXH2Factors, 3, Unchanged{}},
     .coefficientRule = &ApplyDynamicRange,
     .evBiasToFidelity = 0.95F,
     .referenceNumber = 77,
     .mustBeProperlyLinearized = true,
     .smallCrfSize = 5},
    SameAs(kXH2S, FujiXH2S, "X-H2S"),
    SameAs(kXE2, FujiXT10, "X-T10"),
    SameAs(kXT2, FujiXT20, "X-T20"),
    SameAs(kXS20, FujiXT4, "X-T4"),
    {.type = FujiXT5,
     .name = "X-T5",
     .jpegCrop = {8, 7, 8, 7},
     .saturation = 32766,
     .coefficient = {kXH2Factors, 3, Unchanged{}},
     .coefficientRule = &ApplyDynamicRange,
     .evBiasToFidelity = 0.95F,
     .referenceNumber = 77,
     .mustBeProperlyLinearized = true,
     .smallCrfSize = 5},
    SameAs(kXT30, FujiXT30, "X-T30"),
    SameAs(kXT30, FujiXT30II, "X-T30 II"),
    SameAs(kFirstXSeries, FujiXPro1, "X-Pro1"),
    SameAs(kXT2, FujiXPro2, "X-PRO2"),
    SameAs(kXPro3, FujiXPro3, "X-Pro3"),
    SameAs(kXE2, FujiX100S, "X100S"),
    SameAs(kXE2, FujiX100T, "X100T"),
    SameAs(kXE4, FujiX100V, "X100V"),
    SameAs(kGfx50R, FujiGFX50R, "GFX 50R"),
    SameAs(kGfx50S, FujiGFX50S, "GFX 50S"),
    SameAs(kGfx50SII, FujiGFX50SII, "GFX50S II"),
    SameAs(kGfx100, FujiGFX100, "GFX 100"),
    SameAs(kGfx100, FujiGFX100S, "GFX 100S"),
    SameAs(kGfx100II, FujiGFX100II, "GFX100 II"),
};

}  // namespace

// The span points into a constant with static storage, so it stays valid for the whole run and the
// caller has nothing to free.
std::span<const CameraBodySettings> GetFujiBodies() { return kBodies; }
