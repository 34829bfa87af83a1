/*
 * Describes the Nikon bodies and one custom body as constants, returned by GetNikonBodies and
 * GetCustomBodies as separate tables. The parts build on one another from top to bottom: lights
 * and presets, then tables by ISO speed, then crops by picture size, then family settings, and
 * last the entries, which take a family through SameAs or are written out. A step holds up to its
 * own speed, and the number after the steps serves the speeds above. Several tables serve more
 * than one family, so look for all uses before changing a number.
 */
#include "Cameras/Bodies/BuiltInBodies.h"
#include "Cameras/Bodies/LampPresets.h"

namespace
{

using enum StringPresetID;

// Fluo and CoolWhiteFluo are both listed because the preset tables below contain one or the other
// for 4200. The sodium and warm white lamps count as Tungsten here, not as Fluorescent.
constexpr PresetLight kThreeLights[] = {
    {Tungsten, Light::Tungsten}, {SodiumLampFluo, Light::Tungsten},   {WarmWhiteFluo, Light::Tungsten},
    {Fluo, Light::Fluorescent},  {CoolWhiteFluo, Light::Fluorescent}, {WhiteFluo, Light::Fluorescent}};
// Extends kThreeLights by the Shade light, which serves Underwater too. The settings that use this
// for colors use kThreeLights for fidelityColors, so a Shade preset has an entry in the first and
// none in the second.
constexpr PresetLight kFourLights[] = {
    {Tungsten, Light::Tungsten}, {SodiumLampFluo, Light::Tungsten},   {WarmWhiteFluo, Light::Tungsten},
    {Fluo, Light::Fluorescent},  {CoolWhiteFluo, Light::Fluorescent}, {WhiteFluo, Light::Fluorescent},
    {Shade, Light::Shade},       {Underwater, Light::Shade}};
// Covers the presets of kFluoPresets except Daylight, which has no entry. Flash and Cloudy have
// lights of their own here, unlike in the two tables above.
constexpr PresetLight kD70Lights[] = {{Tungsten, Light::Tungsten}, {Fluo, Light::Fluorescent},
                                      {Flash, Light::Flash},       {Cloudy, Light::Cloudy},
                                      {Shade, Light::Shade},       {Underwater, Light::Shade}};
// Used by the D3 family for fidelityColors alone. The fluorescent presets listed go to Tungsten,
// including CoolWhiteFluo and WhiteFluo, which the tables above send to Fluorescent. WarmWhiteFluo
// also sets the third member.
constexpr PresetLight kD3FidelityLights[] = {{Tungsten, Light::Tungsten},
                                             {CoolWhiteFluo, Light::Tungsten},
                                             {SodiumLampFluo, Light::Tungsten},
                                             {WhiteFluo, Light::Tungsten},
                                             {WarmWhiteFluo, Light::Tungsten, true}};

// The level is 0 up to ISO 3200, and kFirstNikon1 gives 32 for the speeds above.
constexpr IsoStep kNikon1BlackLevel[] = {{3200, 0}};
// Differs from the jpegCrop of kFirstNikon1 in the last number alone, 7 against 9, and is meant
// for pictures of 3904 x 2604.
constexpr SizeCrop kNikon1Crops[] = {{3904, 2604, {11, 5, 21, 7}}};

constexpr CameraPreset kNikon1Presets[] = {{Tungsten, 3000},       {CoolWhiteFluo, 4200}, {Daylight, 5200},
                                           {Flash, 6000},          {Cloudy, 5400},        {Shade, 8000},
                                           {Underwater, 15000, 50}};
// Flash is 5400 and Cloudy 6000 here, the other way round from kNikon1Presets. The two lists are
// otherwise equal, so the one can't stand in for the other.
constexpr CameraPreset kNikon1FidelityPresets[] = {
    {Tungsten, 3000}, {CoolWhiteFluo, 4200}, {Daylight, 5200},       {Flash, 5400},
    {Cloudy, 6000},   {Shade, 8000},         {Underwater, 15000, 50}};

// The step for 800 is lower than its neighbours: ISO 400 and 1600 give 32216, ISO 800 gives 30656.
// Above 3200 the body's entry gives 32696.
constexpr IsoStep kJ5Saturation[] = {{400, 32216}, {800, 30656}, {1600, 32216}, {3200, 32280}};

// Shared by the D200 and the custom body at the end, so a new tint for Fluo changes both.
constexpr CameraPreset kD200Presets[] = {{Tungsten, 3000},       {Fluo, 4200, -45}, {Daylight, 5200},
                                         {Flash, 5400},          {Cloudy, 6000},    {Shade, 8000},
                                         {Underwater, 15000, 50}};
constexpr CameraPreset kD2XPresets[] = {{Tungsten, 3000, 15},   {Fluo, 4200, 30}, {Daylight, 5200},
                                        {Flash, 5400, -5},      {Cloudy, 6000},   {Shade, 8000},
                                        {Underwater, 15000, 50}};
// Has Fluo where kLampPresets has CoolWhiteFluo. The D70 family, the D40 and the D50 use it, and
// their light tables list Fluo.
constexpr CameraPreset kFluoPresets[] = {{Tungsten, 3000},       {Fluo, 4200},   {Daylight, 5200},
                                         {Flash, 5400},          {Cloudy, 6000}, {Shade, 8000},
                                         {Underwater, 15000, 50}};
// kD600 sets this as fidelityPresets and leaves presets at its default, so these numbers don't
// reach the other renderings through presets.
constexpr CameraPreset kD600FidelityPresets[] = {{Daylight, 5200},       {Cloudy, 6000}, {Tungsten, 2850},
                                                 {Fluo, 4000},           {Flash, 6100},  {Shade, 8000},
                                                 {Underwater, 15000, 50}};
constexpr CameraPreset kP7000Presets[] = {{Tungsten, 3000},     {CoolWhiteFluo, 4200},  {Daylight, 5200},
                                          {Flash, 6000},        {Cloudy, 5400},         {DayWhiteFluo, 5000},
                                          {DaylightFluo, 6500}, {Underwater, 15000, 50}};

// Members left out keep their defaults from LampPresets, so a change to a default there reaches
// this list and the ones below that don't name the member. Here the tint of WarmWhiteFluo is the
// one difference from kLampPresets.
constexpr auto kD300Presets = MakeLampPresets({.warmWhiteTint = -5});
constexpr auto kD3200Presets = MakeLampPresets({.tungsten = 2850, .fluo = {CoolWhiteFluo, 4000}});
// Replaces the preset and not just its temperature: the list has Fluo at 4200 and no
// CoolWhiteFluo.
constexpr auto kD40XPresets = MakeLampPresets({.fluo = {Fluo, 4200}, .warmWhiteTint = -5});
constexpr auto kD5100Presets = MakeLampPresets({.flash = 6000, .cloudy = 5400, .mercury = 7000});
constexpr auto kD7000Presets =
    MakeLampPresets({.flash = 6000, .cloudy = 5400, .warmWhiteTint = -10, .mercury = 7000});
// Keeps the tint of -10 from kD7000Presets but returns to the default temperatures for Flash,
// Cloudy and MercuryLampFluo, that is 5400, 6000 and 7200 instead of 6000, 5400 and 7000.
constexpr auto kD7000FidelityPresets = MakeLampPresets({.warmWhiteTint = -10});
constexpr auto kD800Presets =
    MakeLampPresets({.tungsten = 2850, .fluo = {CoolWhiteFluo, 4000}, .flash = 6000, .cloudy = 5400});

constexpr IsoStep kD100Saturation[] = {{200, 31087},  {250, 31086}, {320, 31078}, {400, 31086},
                                       {500, 31081},  {640, 31076}, {800, 31072}, {1000, 31097},
                                       {1250, 31071}, {1600, 31102}};
// Rises from 32167 at ISO 100 to 32263 at ISO 1600, and is 32767 above that. The custom body uses
// the same table and the same two numbers after it.
constexpr IsoStep kD200Saturation[] = {{100, 32167}, {250, 32175}, {400, 32183},  {500, 32191},
                                       {640, 32199}, {800, 32207}, {1250, 32235}, {1600, 32263}};
// The limits lie between the usual speeds, and the last one stays just below 160. ISO 100 gives
// 0.5, ISO 125 gives 0.65, and ISO 160 is past 158 and gets the full gain of 1.
constexpr IsoStep kD3Factors[] = {{100, 0.5F}, {125, 0.65F}, {141, 0.7F}, {158, 0.75F}};
constexpr IsoStep kD3Saturation[] = {
    {100, 32125},  {125, 32117},  {250, 32119},  {320, 32125},  {400, 32101},  {500, 32105},
    {640, 32111},  {800, 32091},  {1000, 32093}, {1250, 32095}, {1600, 32119}, {2000, 32111},
    {2500, 32109}, {4000, 32097}, {5000, 32093}, {6400, 32127}, {8000, 32745}};
constexpr IsoStep kD300Factors[] = {{100, 0.6F}, {125, 0.8F}, {141, 0.9F}, {158, 0.95F}};
constexpr IsoStep kD300Saturation[] = {{1600, 30620}};
constexpr IsoStep kD3000Saturation[] = {
    {100, 31979}, {200, 31975}, {400, 31973}, {800, 31969}, {1600, 31845}};
constexpr IsoStep kD3200Saturation[] = {{3200, 30456}};
constexpr IsoStep kD3SFactors[] = {{100, 0.5F}, {125, 0.65F}, {158, 0.75F}};
constexpr IsoStep kD3SSaturation[] = {{2500, 31286}, {3200, 31270},  {5000, 31260},
                                      {8000, 31130}, {10000, 31096}, {12800, 31073}};
constexpr IsoStep kD3XFactors[] = {{50, 0.5F}, {80, 0.65F}};
// Starts with 32767 up to ISO 160 and drops to about 30770 from ISO 200 to 1600. Above the last
// step it is 32767 again, so the lower level applies to the middle range alone.
constexpr IsoStep kD3XSaturation[] = {{160, 32767}, {200, 30775},  {250, 30771},  {320, 30775},
                                      {400, 30779}, {500, 30775},  {560, 30783},  {640, 30767},
                                      {800, 30775}, {1000, 30763}, {1100, 30779}, {1600, 30763}};
// Serves the D4 family and the D4S. ISO 50 gives 0.5, ISO 80 lies in the step for 85 and gives
// 0.8, and ISO 100 gives 1.
constexpr IsoStep kD4Factors[] = {{50, 0.5F}, {65, 0.6F}, {85, 0.8F}};
constexpr IsoStep kD4Saturation[] = {{800, 31160},  {1250, 31155},  {4000, 31140},
                                     {8000, 31125}, {10000, 31112}, {12800, 31088}};
constexpr IsoStep kD40XSaturation[] = {{1600, 32347}};
constexpr IsoStep kD5Factors[] = {{50, 0.5F}, {65, 0.65F}, {85, 0.8F}};
constexpr IsoStep kD5000Factors[] = {{100, 0.6F}, {125, 0.8F}, {158, 0.95F}};
constexpr IsoStep kD5000Saturation[] = {{1250, 30727}};
// The limits end one below a full speed, unlike most saturation tables here. ISO 200 therefore
// gives 31558 and not 31536, and ISO 1000 is past the table and takes 32764 from kD5100.
constexpr IsoStep kD5100Saturation[] = {{199, 31536}, {999, 31558}};
// Shared by the D600 and D800 families and the D750, so it can't be tuned for one of them alone.
constexpr IsoStep kD600Factors[] = {{50, 0.5F}, {65, 0.62F}, {72, 0.7F}, {85, 0.79F}};
constexpr IsoStep kD600Saturation[] = {{100, 31553}, {125, 31555}, {1250, 31561}, {1600, 32660}};
// The steps for 125, 250, 500 and 1000 are lower than those around them: ISO 200 gives 31566, ISO
// 250 gives 30683 and ISO 320 returns to 31564 through the step for 400. Above ISO 1000 the value
// is 32764.
constexpr IsoStep kD7000Saturation[] = {{100, 31562}, {125, 30124}, {160, 31564}, {200, 31566}, {250, 30683},
                                        {400, 31564}, {500, 30824}, {800, 31564}, {1000, 30939}};
constexpr IsoStep kD800Saturation[] = {{100, 31560}, {1250, 31564}};
constexpr IsoStep kD810Factors[] = {{32, 0.5F}, {40, 0.65F}, {50, 0.8F}};
// The same three gains as for the D810, at higher speeds. ISO 64 gives 0.5 on the D810A, but 1 on
// the D810, whose last step ends at 50.
constexpr IsoStep kD810AFactors[] = {{100, 0.5F}, {125, 0.65F}, {160, 0.8F}};
constexpr IsoStep kD850Factors[] = {{35, 0.5F}, {40, 0.65F}, {55, 0.8F}};
constexpr IsoStep kD850Saturation[] = {{100, 32360},  {160, 32362},  {250, 32376},  {400, 32384},
                                       {640, 32392},  {800, 32408},  {1000, 32400}, {1250, 32392},
                                       {1600, 32404}, {2000, 32378}, {2500, 32402}, {3200, 32462},
                                       {4000, 32484}, {5000, 32490}, {6400, 32480}};
constexpr IsoStep kP1000Saturation[] = {{200, 32751}, {400, 32743}, {800, 32759}};
// The black level climbs with the speed, from 1594 up to ISO 100 to 1770 at 6400, and the entry of
// the P330 gives 1809 above that.
constexpr IsoStep kP330BlackLevel[] = {{100, 1594},  {400, 1604},  {800, 1620},
                                       {1600, 1645}, {3200, 1706}, {6400, 1770}};
// Doesn't rise throughout as in kP330BlackLevel: it goes from 1600 up to 1640 at ISO 800, then
// down to 1576 and 1555, and the P340 has 1500 above ISO 3200.
constexpr IsoStep kP340BlackLevel[] = {{320, 1600}, {400, 1620}, {800, 1640}, {1600, 1576}, {3200, 1555}};
constexpr IsoStep kP340Saturation[] = {{80, 32253}, {100, 32508}, {1600, 32752}, {3200, 32743}};
// The one gain table here that raises the low speeds instead of lowering them: ISO 80 gives 1.8,
// and ISO 100 gives 1. The P7000 and P7100 share it.
constexpr IsoStep kP7000Factors[] = {{99, 1.8F}};
constexpr IsoStep kP7700BlackLevel[] = {{400, 1598}, {800, 1612}, {1600, 1630}, {3200, 1663}};
constexpr IsoStep kP7800BlackLevel[] = {{80, 1600},   {500, 1616},  {1000, 1624}, {1250, 1632},
                                        {2000, 1648}, {2500, 1664}, {3200, 1696}};
// Used by the Z 7 family and the Z 9. The limits lie one below those of kZ8Factors in the first
// two steps, which matters at the exact speeds: ISO 32 gives 0.6 here and 0.5 there, ISO 40 gives
// 0.8 here and 0.6 there.
constexpr IsoStep kZ7Factors[] = {{31, 0.5F}, {39, 0.6F}, {50, 0.8F}};
constexpr IsoStep kZ8Factors[] = {{32, 0.5F}, {40, 0.6F}, {50, 0.8F}};
// The level falls from 23189 at ISO 50 to 12605 at ISO 125 and then drifts upwards with small
// setbacks. Above ISO 32000 it is 13966. The last number in the entry, 12634, is the same as the
// step for 200.
constexpr IsoStep kZFSaturation[] = {
    {50, 23189},    {64, 18806},    {80, 15399},    {100, 12664},   {125, 12605},  {160, 12626},
    {200, 12634},   {250, 12616},   {320, 12639},   {400, 12592},   {500, 12514},  {640, 12600},
    {800, 12655},   {1000, 12697},  {1250, 12715},  {1600, 12786},  {2000, 12828}, {2500, 12911},
    {3200, 12960},  {4000, 13136},  {5000, 12902},  {6400, 13312},  {8000, 13618}, {10000, 13680},
    {12800, 14156}, {16000, 14412}, {20000, 14624}, {25600, 14347}, {32000, 14404}};
// The row for the Z 6, D780, Z 5 and Z 6II in kIsoFactors has the same steps. ISO 50 gives 0.5,
// ISO 64 gives 0.6, ISO 80 gives 0.8 and ISO 100 gives 1.
constexpr IsoStep kZ6Factors[] = {{61, 0.5F}, {78, 0.6F}, {99, 0.8F}};

constexpr SizeCrop kD200Crops[] = {{3900, 2616, {14, 12, 14, 12}}};
// Sizes come in pairs, the second being half the first: 3264 x 2152 and 1632 x 1076. The crop
// numbers stay the same for both and aren't halved.
constexpr SizeCrop kD2XCrops[] = {{3264, 2152, {9, 9, 39, 7}}, {1632, 1076, {9, 9, 39, 7}}};
constexpr SizeCrop kD3Crops[] = {{2816, 1872, {15, 10, 17, 14}}, {1408, 936, {15, 10, 17, 14}}};
// The first two rows repeat kD3Crops. The third, for 4284 x 2844, has no partner at half size.
constexpr SizeCrop kD3SCrops[] = {
    {2816, 1872, {15, 10, 17, 14}}, {1408, 936, {15, 10, 17, 14}}, {4284, 2844, {13, 6, 15, 6}}};
// Two pairs of sizes with one and the same crop, which differs from the general jpegCrop of the
// D3X, {15, 6, 17, 6}.
constexpr SizeCrop kD3XCrops[] = {{4032, 2652, {31, 6, 33, 6}},
                                  {2016, 1326, {31, 6, 33, 6}},
                                  {5120, 4044, {31, 6, 33, 6}},
                                  {2560, 2022, {31, 6, 33, 6}}};
constexpr SizeCrop kD4Crops[] = {{3264, 2140, {32, 6, 32, 6}}, {1632, 1070, {32, 6, 32, 6}},
                                 {4160, 2732, {32, 6, 32, 6}}, {2080, 1366, {32, 6, 32, 6}},
                                 {4160, 3292, {32, 6, 32, 6}}, {2080, 1646, {32, 6, 32, 6}}};
// The last pair, 4140 x 3288 and its half, has the width of the first but is taller, and its crop
// has 4 where the others have 8 in the second and fourth place. Both numbers of the size are
// needed to tell the rows apart.
constexpr SizeCrop kD4SCrops[] = {{4140, 2736, {36, 8, 8, 8}}, {2070, 1368, {36, 8, 8, 8}},
                                  {3244, 2144, {36, 8, 8, 8}}, {1622, 1072, {36, 8, 8, 8}},
                                  {4140, 3288, {36, 4, 8, 4}}, {2070, 1644, {36, 4, 8, 4}}};
constexpr SizeCrop kD600Crops[] = {{6080, 4028, {8, 6, 56, 6}}, {3040, 2014, {8, 6, 56, 6}}};
constexpr SizeCrop kD7100Crops[] = {{4812, 3212, {6, 6, 6, 6}}, {2406, 1606, {6, 6, 6, 6}}};
constexpr SizeCrop kD7200Crops[] = {{4840, 3208, {32, 4, 8, 4}}, {2420, 1604, {32, 4, 8, 4}}};
// Two pairs that differ in the first crop number, 24 for the smaller sizes and 32 for the larger
// ones, while the general jpegCrop of the D750 is 8 on all four.
constexpr SizeCrop kD750Crops[] = {{3968, 2640, {24, 8, 8, 8}},
                                   {1984, 1320, {24, 8, 8, 8}},
                                   {5048, 3352, {32, 8, 8, 8}},
                                   {2524, 1676, {32, 8, 8, 8}}};
// The first and third numbers add up to 64, as they do in the jpegCrop of kD800, but are split 8
// and 56 instead of 32 and 32.
constexpr SizeCrop kD800Crops[] = {{7424, 4924, {8, 6, 56, 6}}, {3712, 2462, {8, 6, 56, 6}}};

// For the J1, J2 and V1. The crop by size and the black level by speed are tied to this family;
// the later Nikon 1 bodies have kSecondNikon1 or entries of their own, with neither.
constexpr CameraBodySettings kFirstNikon1{.presets = kNikon1Presets,
                                          .fidelityPresets = kNikon1FidelityPresets,
                                          .colors = ColorTransition{3450, 4700},
                                          .jpegCrop = {11, 5, 21, 9},
                                          .cropsBySize = kNikon1Crops,
                                          .recordedCrop = CameraBodySettings::AfterSizes,
                                          .blackLevel = IsoSteps{kNikon1BlackLevel, 32, std::nullopt},
                                          .saturation = 32760,
                                          .evBiasToFidelity = 0.7F};

// Sets no saturation, so the default of CameraBodySettings applies to the D2X and D2Xs. The
// transition for colors runs from 3400 to 3600, much narrower than the 3800 to 4500 for
// fidelityColors.
constexpr CameraBodySettings kD2X{.presets = kD2XPresets,
                                  .colors = ColorTransition{3400, 3600, 6, kFourLights},
                                  .fidelityColors = {3800, 4500, 6, kThreeLights},
                                  .hasOneColorMatrix = true,
                                  .jpegCrop = {15, 10, 17, 10},
                                  .cropsBySize = kD2XCrops,
                                  .recordedCrop = CameraBodySettings::Ignored,
                                  .evBiasToFidelity = -0.14F,
                                  .referenceNumber = 12};

// Used for the D3 and the D700, so a change made for one also alters the other. The limits 3800
// and 4800 stand both in fidelityColors and in twoToneCurves and are written out twice; nothing
// links them.
constexpr CameraBodySettings kD3{.presets = kLampPresets,
                                 .colors = ColorTransition{0, 0, 13},
                                 .fidelityColors = {3800, 4800, 13, kD3FidelityLights},
                                 .twoToneCurves = TemperatureRange{3800, 4800},
                                 .jpegCrop = {15, 6, 17, 6},
                                 .cropsBySize = kD3Crops,
                                 .saturation = {kD3Saturation, 32743, 32767},
                                 .coefficient = {kD3Factors, 1, 1},
                                 .evBiasToFidelity = 0.7F,
                                 .referenceNumber = 24,
                                 .crossTalkIntensity = 60};

constexpr CameraBodySettings kD300{.presets = kD300Presets,
                                   .colors = ColorTransition{0, 0, 13, kFourLights},
                                   .fidelityColors = {3800, 4800, 13, kThreeLights},
                                   .jpegCrop = {15, 10, 49, 10},
                                   .saturation = {kD300Saturation, 32669, 32767},
                                   .coefficient = {kD300Factors, 1, 1},
                                   .evBiasToFidelity = 0.7F,
                                   .referenceNumber = 23};

constexpr CameraBodySettings kD5300{.jpegCrop = {8, 8, 8, 8},
                                    .saturation = 32766,
                                    .evBiasToFidelity = 0.65F,
                                    .referenceNumber = 42,
                                    .mustBeProperlyLinearized = true};

constexpr CameraBodySettings kD4{.presets = kLampPresets,
                                 .colors = ColorTransition{3600, 4700},
                                 .jpegCrop = {8, 6, 56, 6},
                                 .cropsBySize = kD4Crops,
                                 .saturation = {kD4Saturation, 32767, 31160},
                                 .coefficient = {kD4Factors, 1, 1},
                                 .evBiasToFidelity = 0.8F,
                                 .referenceNumber = 42};

// For the D40X, D60 and D80. Its preset list contains Fluo rather than CoolWhiteFluo, and
// kThreeLights, used for fidelityColors, covers either.
constexpr CameraBodySettings kD40X{.presets = kD40XPresets,
                                   .colors = ColorTransition{0, 0, 13, kOnlyFluo},
                                   .fidelityColors = {3800, 4500, 13, kThreeLights},
                                   .jpegCrop = {14, 9, 18, 15},
                                   .saturation = {kD40XSaturation, 32767, 32447},
                                   .evBiasToFidelity = -0.1F,
                                   .referenceNumber = 16};

// Shared by seven bodies: the D5, D500, D6 and D7500 and the Z50, ZFC and Z30. It sets no crop and
// no presets, so those stay at their defaults for each of them.
constexpr CameraBodySettings kD5{.saturation = 31040,
                                 .coefficient = {kD5Factors, 1, 1},
                                 .evBiasToFidelity = 1,
                                 .referenceNumber = 58,
                                 .mustBeProperlyLinearized = true};

// The range from 3800 to 4800 is given three times, for both colour transitions and the tone
// curves, and all three have to be changed to move it. The D90 uses these settings as well.
constexpr CameraBodySettings kD5000{.presets = kLampPresets,
                                    .colors = ColorTransition{3800, 4800},
                                    .fidelityColors = {3800, 4800, 13},
                                    .twoToneCurves = TemperatureRange{3800, 4800},
                                    .jpegCrop = {11, 10, 53, 10},
                                    .saturation = {kD5000Saturation, 32767, 30727},
                                    .coefficient = {kD5000Factors, 1, 1},
                                    .evBiasToFidelity = 0.7F,
                                    .referenceNumber = 34};

constexpr CameraBodySettings kD600{.fidelityPresets = kD600FidelityPresets,
                                   .jpegCrop = {8, 6, 24, 6},
                                   .cropsBySize = kD600Crops,
                                   .saturation = {kD600Saturation, 32764, 32767},
                                   .coefficient = {kD600Factors, 1, 1},
                                   .evBiasToFidelity = 0.75F,
                                   .referenceNumber = 42};

constexpr CameraBodySettings kD70{.presets = kFluoPresets,
                                  .colors = ColorTransition{3800, 4500, 6, kD70Lights},
                                  .fidelityColors = {3800, 4500, 6, kThreeLights},
                                  .hasOneColorMatrix = true,
                                  .jpegCrop = {15, 7, 17, 7},
                                  .evBiasToFidelity = -0.2F,
                                  .referenceNumber = 11};

// The gain ends in Unchanged{} and not in 1 as in the other Nikon families with a gain. The four
// bodies that use it are also the Nikon bodies listed in kIsoFactors, with the same steps and a 1
// above them.
constexpr CameraBodySettings kZ6{.saturation = 32743,
                                 .coefficient = {kZ6Factors, 1, Unchanged{}},
                                 .evBiasToFidelity = 0.95F,
                                 .referenceNumber = 67,
                                 .mustBeProperlyLinearized = true};

// Borrows the gain steps of the D600 but has its own presets, crops and saturation. ISO 50 gives
// 0.5, ISO 64 gives 0.62 and ISO 100 gives 1.
constexpr CameraBodySettings kD800{.presets = kD800Presets,
                                   .colors = ColorTransition{3500, 4600},
                                   .jpegCrop = {32, 6, 32, 6},
                                   .cropsBySize = kD800Crops,
                                   .saturation = {kD800Saturation, 32767, 32767},
                                   .coefficient = {kD600Factors, 1, 1},
                                   .evBiasToFidelity = 0.85F,
                                   .referenceNumber = 42};

constexpr CameraBodySettings kP950{.colors = ColorTransition{3430, 4600},
                                   .jpegCrop = {8, 7, 8, 7},
                                   .saturation = {kP1000Saturation, 32766, 32751},
                                   .evBiasToFidelity = 0.3F,
                                   .mustBeProperlyLinearized = true};

// Ends its gain in 1 where kZ6 has Unchanged{}, and its bodies have no row in kIsoFactors. Moving
// it to the other form would call for a row there as well.
constexpr CameraBodySettings kZ7{.jpegCrop = {16, 8, 16, 8},
                                 .saturation = 32766,
                                 .coefficient = {kZ7Factors, 1, 1},
                                 .evBiasToFidelity = 1,
                                 .referenceNumber = 67,
                                 .mustBeProperlyLinearized = true};

constexpr CameraBodySettings kSecondNikon1{
    .jpegCrop = {6, 6, 6, 6}, .saturation = 32760, .evBiasToFidelity = 0.7F};

// The Nikon A uses this too. The fidelity presets are the plain kLampPresets, so Flash is 5400
// there and 6000 in presets.
constexpr CameraBodySettings kD5100{.presets = kD5100Presets,
                                    .fidelityPresets = kLampPresets,
                                    .colors = ColorTransition{3500, 4600},
                                    .jpegCrop = {8, 8, 56, 8},
                                    .saturation = {kD5100Saturation, 32764, 32764},
                                    .evBiasToFidelity = 0.65F,
                                    .referenceNumber = 41};

// An entry made with SameAs follows its family in everything but type and name, so a body that
// needs one different value needs a new family or an entry in full, as the D3X and the D3S have
// beside kD3. Entries written out leave members unset where the default of CameraBodySettings is
// to apply; the D100, for instance, sets no presets.
constexpr CameraBodySettings kBodies[] = {
    SameAs(kSecondNikon1, Nikon1AW1, "NIKON 1 AW1"),
    SameAs(kFirstNikon1, Nikon1J1, "Nikon 1 J1"),
    SameAs(kFirstNikon1, Nikon1J2, "Nikon 1 J2"),
    SameAs(kSecondNikon1, Nikon1J3, "NIKON 1 J3"),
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
    SameAs(kFirstNikon1, Nikon1V1, "Nikon 1 V1"),
    SameAs(kSecondNikon1, Nikon1V2, "NIKON 1 V2"),
    {.type = Nikon1V3,
     .name = "NIKON 1 V3",
     .jpegCrop = {8, 8, 8, 8},
     .saturation = 32760,
     .evBiasToFidelity = 0.8F,
     .mustBeProperlyLinearized = true},
    SameAs(kD5100, NikonA, "Nikon A"),
    {.type = NikonD100,
     .name = "NIKON D100",
     .jpegCrop = {13, 12, 13, 12},
     .saturation = {kD100Saturation, 32766, 31087},
     .evBiasToFidelity = -0.3F,
     .mustBeProperlyLinearized = true},
    {.type = NikonD200,
     .name = "Nikon D200",
     .presets = kD200Presets,
     .colors = ColorTransition{0, 0, 6, kFourLights},
     .fidelityColors = {3800, 4800, 6, kThreeLights},
     .jpegCrop = {15, 12, 17, 12},
     .cropsBySize = kD200Crops,
     .recordedCrop = CameraBodySettings::AfterSizes,
     .saturation = {kD200Saturation, 32767, 32175},
     .referenceNumber = 13},
    SameAs(kD2X, NikonD2X, "Nikon D2X"),
    SameAs(kD2X, NikonD2Xs, "Nikon D2Xs"),
    SameAs(kD3, NikonD3, "Nikon D3"),
    SameAs(kD300, NikonD300, "Nikon D300"),
    SameAs(kD300, NikonD300s, "Nikon D300s"),
    {.type = NikonD3000,
     .name = "Nikon D3000",
     .presets = kLampPresets,
     .colors = ColorTransition{3600, 4700},
     .jpegCrop = {14, 9, 18, 15},
     .saturation = {kD3000Saturation, 32763, 32335},
     .evBiasToFidelity = 0.45F,
     .referenceNumber = 34},
    {.type = NikonD3100,
     .name = "Nikon D3100",
     .presets = kLampPresets,
     .colors = ColorTransition{3500, 4600},
     .jpegCrop = {24, 6, 40, 6},
     .saturation = 30720,
     .evBiasToFidelity = 0.5F,
     .referenceNumber = 34},
    {.type = NikonD3200,
     .name = "Nikon D3200",
     .presets = kD3200Presets,
     .jpegCrop = {8, 6, 56, 6},
     .saturation = {kD3200Saturation, 32760, 30456},
     .evBiasToFidelity = 0.85F,
     .referenceNumber = 41},
    SameAs(kD5300, NikonD3300, "NIKON D3300"),
    {.type = NikonD3400,
     .name = "NIKON D3400",
     .jpegCrop = {8, 8, 8, 8},
     .saturation = 32703,
     .evBiasToFidelity = 1,
     .referenceNumber = 41,
     .mustBeProperlyLinearized = true},
    {.type = NikonD3500,
     .name = "NIKON D3500",
     .saturation = 32703,
     .evBiasToFidelity = 0.9F,
     .referenceNumber = 41,
     .mustBeProperlyLinearized = true},
    {.type = NikonD3X,
     .name = "Nikon D3X",
     .presets = kLampPresets,
     .colors = ColorTransition{0, 0, 13, kThreeLights},
     .fidelityColors = {3800, 4800, 13, kThreeLights},
     .jpegCrop = {15, 6, 17, 6},
     .cropsBySize = kD3XCrops,
     .recordedCrop = CameraBodySettings::Ignored,
     .saturation = {kD3XSaturation, 32767, 32767},
     .coefficient = {kD3XFactors, 1, 1},
     .evBiasToFidelity = 0.7F,
     .referenceNumber = 37},
    {.type = NikonD3S,
     .name = "NIKON D3S",
     .colors = ColorTransition{3600, 4700},
     .jpegCrop = {15, 6, 17, 6},
     .cropsBySize = kD3SCrops,
     .recordedCrop = CameraBodySettings::Ignored,
     .saturation = {kD3SSaturation, 32617, 31286},
     .coefficient = {kD3SFactors, 1, 1},
     .evBiasToFidelity = 0.7F,
     .referenceNumber = 24},
    SameAs(kD4, NikonD4, "Nikon D4"),
    {.type = NikonD40,
     .name = "Nikon D40",
     .presets = kFluoPresets,
     .colors = ColorTransition{0, 0, 6, kFourLights},
     .fidelityColors = {3800, 4500, 6, kThreeLights},
     .jpegCrop = {16, 9, 16, 5},
     .evBiasToFidelity = 0.2F,
     .referenceNumber = 17},
    SameAs(kD40X, NikonD40X, "Nikon D40X"),
    {.type = NikonD4S,
     .name = "NIKON D4S",
     .jpegCrop = {4, 4, 4, 4},
     .cropsBySize = kD4SCrops,
     .recordedCrop = CameraBodySettings::Ignored,
     .coefficient = {kD4Factors, 1, 1},
     .evBiasToFidelity = 1,
     .referenceNumber = 53,
     .mustBeProperlyLinearized = true},
    SameAs(kD5, NikonD5, "NIKON D5"),
    {.type = NikonD50,
     .name = "Nikon D50",
     .presets = kFluoPresets,
     .colors = ColorTransition{3400, 3600, 6, kFourLights},
     .fidelityColors = {3800, 4500, 6, kThreeLights},
     .hasOneColorMatrix = true,
     .jpegCrop = {15, 7, 17, 7},
     .saturation = 31271,
     .evBiasToFidelity = 0.2F,
     .referenceNumber = 11},
    SameAs(kD5, NikonD500, "NIKON D500"),
    SameAs(kD5000, NikonD5000, "Nikon D5000"),
    SameAs(kD5100, NikonD5100, "Nikon D5100"),
    {.type = NikonD5200,
     .name = "NIKON D5200",
     .jpegCrop = {18, 10, 18, 10},
     .evBiasToFidelity = 0.75F,
     .referenceNumber = 42},
    SameAs(kD5300, NikonD5300, "NIKON D5300"),
    SameAs(kD5300, NikonD5500, "NIKON D5500"),
    SameAs(kD5300, NikonD5600, "NIKON D5600"),
    SameAs(kD5, NikonD6, "NIKON D6"),
    SameAs(kD40X, NikonD60, "Nikon D60"),
    SameAs(kD600, NikonD600, "NIKON D600"),
    SameAs(kD600, NikonD610, "NIKON D610"),
    SameAs(kD70, NikonD70, "Nikon D70"),
    SameAs(kD70, NikonD70s, "Nikon D70s"),
    SameAs(kD3, NikonD700, "Nikon D700"),
    {.type = NikonD7000,
     .name = "Nikon D7000",
     .presets = kD7000Presets,
     .fidelityPresets = kD7000FidelityPresets,
     .colors = ColorTransition{3500, 4600},
     .twoToneCurves = TemperatureRange{3500, 4600},
     .jpegCrop = {8, 8, 56, 8},
     .saturation = {kD7000Saturation, 32764, 32767},
     .evBiasToFidelity = 0.6F,
     .referenceNumber = 41},
    {.type = NikonD7100,
     .name = "NIKON D7100",
     .jpegCrop = {18, 10, 18, 10},
     .cropsBySize = kD7100Crops,
     .recordedCrop = CameraBodySettings::Ignored,
     .evBiasToFidelity = 0.75F,
     .referenceNumber = 42},
    {.type = NikonD7200,
     .name = "NIKON D7200",
     .jpegCrop = {8, 8, 8, 8},
     .cropsBySize = kD7200Crops,
     .recordedCrop = CameraBodySettings::Ignored,
     .saturation = 32766,
     .evBiasToFidelity = 1,
     .referenceNumber = 42,
     .mustBeProperlyLinearized = true},
    SameAs(kD5, NikonD7500, "NIKON D7500"),
    {.type = NikonD750,
     .name = "NIKON D750",
     .jpegCrop = {8, 8, 8, 8},
     .cropsBySize = kD750Crops,
     .recordedCrop = CameraBodySettings::Ignored,
     .coefficient = {kD600Factors, 1, 1},
     .evBiasToFidelity = 0.7F,
     .referenceNumber = 53,
     .mustBeProperlyLinearized = true},
    SameAs(kZ6, NikonD780, "NIKON D780"),
    SameAs(kD40X, NikonD80, "Nikon D80"),
    SameAs(kD800, NikonD800, "Nikon D800"),
    SameAs(kD800, NikonD800E, "Nikon D800E"),
    {.type = NikonD810,
     .name = "NIKON D810",
     .jpegCrop = {12, 8, 8, 8},
     .saturation = 32766,
     .coefficient = {kD810Factors, 1, 1},
     .evBiasToFidelity = 1,
     .referenceNumber = 53,
     .mustBeProperlyLinearized = true},
    {.type = NikonD810A,
     .name = "NIKON D810A",
     .colors = ColorTransition{3450, 4600},
     .jpegCrop = {12, 8, 8, 8},
     .saturation = 32766,
     .coefficient = {kD810AFactors, 1, 1},
     .evBiasToFidelity = 1,
     .referenceNumber = 53,
     .mustBeProperlyLinearized = true},
    {.type = NikonD850,
     .name = "NIKON D850",
     .saturation = {kD850Saturation, 32767, 32376},
     .coefficient = {kD850Factors, 1, 1},
     .evBiasToFidelity = 1.05F,
     .referenceNumber = 58,
     .mustBeProperlyLinearized = true},
    SameAs(kD5000, NikonD90, "Nikon D90"),
    SameAs(kD4, NikonDf, "Nikon Df"),
    {.type = NikonP330,
     .name = "COOLPIX P330",
     .jpegCrop = {16, 11, 16, 13},
     .blackLevel = IsoSteps{kP330BlackLevel, 1809, Guess{0}},
     .saturation = 32744,
     .evBiasToFidelity = 0.2F},
    {.type = NikonP340,
     .name = "COOLPIX P340",
     .jpegCrop = {16, 12, 16, 12},
     .blackLevel = IsoSteps{kP340BlackLevel, 1500, 0},
     .saturation = {kP340Saturation, 32752, 32752},
     .evBiasToFidelity = 0.25F,
     .mustBeProperlyLinearized = true},
    SameAs(kP950, NikonP950, "Nikon Coolpix P950"),
    SameAs(kP950, NikonP1000, "Nikon Coolpix P1000"),
    {.type = NikonP7000,
     .name = "COOLPIX P7000",
     .presets = kP7000Presets,
     .colors = ColorTransition{3600, 4700},
     .jpegCrop = {8, 2, 8, 4},
     .saturation = 32752,
     .coefficient = {kP7000Factors, 1, std::nullopt}},
    {.type = NikonP7100,
     .name = "COOLPIX P7100",
     .presets = kP7000Presets,
     .colors = ColorTransition{3600, 4700},
     .jpegCrop = {8, 3, 8, 5},
     .saturation = 32752,
     .coefficient = {kP7000Factors, 1, std::nullopt}},
    {.type = NikonP7700,
     .name = "COOLPIX P7700",
     .jpegCrop = {16, 12, 16, 12},
     .blackLevel = IsoSteps{kP7700BlackLevel, 1737, Guess{0}},
     .saturation = 32744,
     .evBiasToFidelity = 0.2F},
    {.type = NikonP7800,
     .name = "COOLPIX P7800",
     .jpegCrop = {16, 12, 16, 12},
     .blackLevel = IsoSteps{kP7800BlackLevel, 1728, 0},
     .saturation = 32752,
     .evBiasToFidelity = 0.25F},
    SameAs(kZ6, NikonZ5, "NIKON Z 5"),
    SameAs(kZ6, NikonZ6, "NIKON Z 6"),
    SameAs(kZ7, NikonZ7, "NIKON Z 7"),
    SameAs(kD5, NikonZ50, "NIKON Z50"),
    SameAs(kD5, NikonZFC, "NIKON ZFC"),
    SameAs(kZ6, NikonZ6II, "NIKON Z 6_2"),
    SameAs(kZ7, NikonZ7II, "NIKON Z 7_2"),
    {.type = NikonZ9,
     .name = "NIKON Z 9",
     .colors = ColorTransition{3450, 4600},
     .jpegCrop = {16, 8, 16, 8},
     .saturation = 32766,
     .coefficient = {kZ7Factors, 1, 1},
     .evBiasToFidelity = 1,
     .referenceNumber = 68,
     .mustBeProperlyLinearized = true},
    SameAs(kD5, NikonZ30, "NIKON Z30"),
    {.type = NikonZ8,
     .name = "NIKON Z 8",
     .colors = ColorTransition{3450, 4600},
     .jpegCrop = {16, 8, 16, 8},
     .saturation = 32766,
     .coefficient = {kZ8Factors, 1, 1},
     .evBiasToFidelity = 1,
     .referenceNumber = 89,
     .mustBeProperlyLinearized = true},
    {.type = NikonZF,
     .name = "NIKON Z f",
     .saturation = {kZFSaturation, 13966, 12634},
     .evBiasToFidelity = 0.95F,
     .mustBeProperlyLinearized = true},
};

/// A body that renders colours like the D200.
constexpr CameraBodySettings kCustomBodies[] = {
    {.type = RGBCustom,
     .name = "RGB Custom Body",
     .presets = kD200Presets,
     .colors = ColorTransition{0, 0, 6},
     .fidelityColors = {3800, 4800, 6, kThreeLights},
     .jpegCrop = {15, 12, 17, 12},
     .saturation = {kD200Saturation, 32767, 32175},
     .referenceNumber = 3003},
};

}  // namespace

// The custom body isn't part of this span, so a caller that wants it must ask GetCustomBodies as
// well.
std::span<const CameraBodySettings> GetNikonBodies() { return kBodies; }

// Kept apart from the Nikon table although the entry uses the D200's presets, saturation and crop.
// It has no light table for colors, where the D200 has kFourLights, and its own referenceNumber,
// 3003.
std::span<const CameraBodySettings> GetCustomBodies() { return kCustomBodies; }
