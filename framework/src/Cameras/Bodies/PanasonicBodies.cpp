/*
 * Holds fixed processing settings for a range of Panasonic bodies as compile-time data and hands
 * them out as one read-only list. Small tables come first: white balance presets, steps keyed by
 * ISO speed, and crops keyed by image size. Settings records then combine those tables. A record
 * that several bodies share is written once without a type or name, and SameAs turns it into an
 * entry for each of them. One body also needs code, a black level rule that its record points to.
 * Declaration order matters, because later constants are built from earlier ones.
 */
#include "Cameras/Bodies/BuiltInBodies.h"
#include "Cameras/IsoSpeed.h"
#include "ImageIO/RawLoaders/RawLoaders.h"

#include <algorithm>

namespace
{

using enum StringPresetID;

// Used by the FZ150, G5 and GF5 records, so an edit here changes all three. In each of these
// preset tables Underwater is the one entry with a third value.
constexpr CameraPreset kFZ150Presets[] = {{Daylight, 5200}, {Cloudy, 5400}, {Tungsten, 2850},
                                          {Flash, 6000},    {Shade, 6500},  {Underwater, 15000, 50}};
// Identical to kGF1Presets and kLX7Presets except for Flash, which is 4000 here, 6200 and 5400
// there. The G1, G2, G3 and GH1 records share it.
constexpr CameraPreset kG1Presets[] = {{Daylight, 5200}, {Cloudy, 6000}, {Tungsten, 2850},
                                       {Flash, 4000},    {Shade, 8000},  {Underwater, 15000, 50}};
// Reaches GF2 and GF3 through the shared kGF2 record, and is named directly by GF1, GH2 and LX5.
constexpr CameraPreset kGF1Presets[] = {{Daylight, 5200}, {Cloudy, 6000}, {Tungsten, 2850},
                                        {Flash, 6200},    {Shade, 8000},  {Underwater, 15000, 50}};
// Close to kFZ150Presets, but Flash is 6500 instead of 6000 and Shade is 6000 instead of 6500, so
// one table can't stand in for the other.
constexpr CameraPreset kGX1Presets[] = {{Daylight, 5200}, {Cloudy, 5400}, {Tungsten, 2850},
                                        {Flash, 6500},    {Shade, 6000},  {Underwater, 15000, 50}};
constexpr CameraPreset kLX3Presets[] = {{Daylight, 5000}, {Cloudy, 5500}, {Tungsten, 3100},
                                        {Flash, 5700},    {Shade, 6400},  {Underwater, 15000, 50}};
// Differs from kLX3Presets in Shade alone, 6700 instead of 6400. The LX3 record carries both
// tables in separate fields, so a change to a value they have in common must be made twice.
constexpr CameraPreset kLX3FidelityPresets[] = {{Daylight, 5000}, {Cloudy, 5500}, {Tungsten, 3100},
                                                {Flash, 5700},    {Shade, 6700},  {Underwater, 15000, 50}};
constexpr CameraPreset kLX7Presets[] = {{Daylight, 5200}, {Cloudy, 6000}, {Tungsten, 2850},
                                        {Flash, 5400},    {Shade, 8000},  {Underwater, 15000, 50}};

// The step tables from here on pair an ISO speed with a value and are written in ascending order
// of speed; keep that order when adding a step. A table isn't complete by itself: the record that
// uses it adds two further values, such as the two 32760 in kS1.
constexpr IsoStep kS1Saturation[] = {{50, 16400}, {64, 20000}, {80, 26237}};
constexpr IsoStep kS1HSaturation[] = {{50, 16957}, {64, 21039}, {80, 26263}};
constexpr IsoStep kS1RSaturation[] = {{50, 18436}, {64, 22923}, {80, 28647}};
// A single step is enough for a switch between two factors. The table holds the factor 1, and the
// FZ82, FZ300 and TZ80 records supply the other one, 2.
constexpr IsoStep kFZ82Factors[] = {{3200, 1}};
// The second factor differs between the records that share this table: 1.77 for FZ1000 and FZ2000,
// but 2 for TZ200.
constexpr IsoStep kFZ1000Factors[] = {{12800, 1}};
constexpr IsoStep kFZ2000Saturation[] = {{80, 25000}};
constexpr IsoStep kG1BlackLevel[] = {{100, 130}, {400, 140}, {640, 150}, {1000, 180}, {1600, 200}};
// Starts with the same three steps as kG1BlackLevel, then climbs sooner and in finer steps: at
// 1000 it holds 200 where the G1 table holds 180. The two can't be merged.
constexpr IsoStep kG2BlackLevel[] = {{100, 130},  {400, 140},  {640, 150},  {800, 180},
                                     {1000, 200}, {1600, 223}, {2000, 260}, {2500, 285},
                                     {3200, 340}, {4000, 385}, {5000, 445}};
constexpr IsoStep kG2Saturation[] = {{100, 31780}, {125, 31761}, {160, 31739}, {200, 31765}, {250, 31744},
                                     {320, 31717}, {400, 31742}, {500, 31718}, {640, 31685}, {800, 31721}};
constexpr IsoStep kG6Saturation[] = {{400, 32750}};
// The speeds 25599 and 25600 are neighbours. Read as inclusive upper limits, they make the second
// step cover 25600 alone: 12800 gives 1, 25600 gives 1.5, and anything higher falls to the 1 in
// the G6 record.
constexpr IsoStep kG6Factors[] = {{25599, 1}, {25600, 1.5F}};
constexpr IsoStep kG7Saturation[] = {{100, 20358}, {125, 30377}};
constexpr IsoStep kG9Saturation[] = {{100, 26000}};
// The limit sits one below 16000, so that speed is already past the step and takes the factor 2
// from the record. G9, FZ1000M2, GH5Mk2, LX100M2, LX15, kG90 and kGH5 share this table, and moving
// the limit moves it for each of them.
constexpr IsoStep kG9Factors[] = {{15999, 1}};
constexpr IsoStep kG9IISaturation[] = {{500, 32764},  {2500, 32763},  {5000, 32762}, {6400, 32761},
                                       {8000, 32759}, {10000, 32757}, {12800, 32755}};
constexpr IsoStep kG90Saturation[] = {{100, 25000}, {125, 21000}};
constexpr IsoStep kG80Saturation[] = {{100, 20000}, {125, 26632}, {160, 32766}};
constexpr IsoStep kGF1BlackLevel[] = {{800, 120}, {1250, 125}, {1600, 150}, {2000, 160}, {2500, 170}};
constexpr IsoStep kGF1Saturation[] = {{400, 32752}, {500, 32745}, {640, 32717}};
constexpr IsoStep kGF7Saturation[] = {{100, 23474}, {125, 29518}};
// Shared by the kGF10 record and by GX9, which otherwise has settings of its own.
constexpr IsoStep kGF10Saturation[] = {{100, 24437}, {125, 30430}};
constexpr IsoStep kGH2Saturation[] = {{1000, 31840}};
// The values don't grow with speed but repeat in a cycle of three steps: 32767 at 200, 26163 at
// 250, 32490 at 320, then 32767 again at 400. Interpolating between steps or dropping one as
// redundant would give wrong levels for the speeds in between.
constexpr IsoStep kGH3Saturation[] = {
    {125, 26540}, {200, 32767},  {250, 26163},  {320, 32490},  {400, 32767},  {500, 25966}, {640, 32292},
    {800, 32767}, {1000, 25808}, {1250, 32117}, {1600, 32767}, {2000, 25672}, {2500, 31952}};
// With the 4 that the GH3 record adds, this makes three levels: 1 up to 8000, 2 up to 12800 and 4
// beyond, so 10000 gives 2 and 25600 gives 4.
constexpr IsoStep kGH3Factors[] = {{8000, 1}, {12800, 2}};
constexpr IsoStep kGH4Saturation[] = {{100, 23529}, {125, 29192}};
constexpr IsoStep kGH5Saturation[] = {{100, 30167}};
// Nearly flat up to 12800, then the value falls from 32711 to 18297 at 16000. The GH5Mk2 record
// pairs this table with kG9Factors, whose limit of 15999 lies at the same point, so the two should
// be adjusted together.
constexpr IsoStep kGH5Mk2Saturation[] = {{100, 26000},  {125, 32741},   {1000, 32766},  {1250, 32765},
                                         {1600, 32766}, {2500, 32765},  {5000, 32764},  {6400, 32752},
                                         {8000, 32744}, {10000, 32731}, {12800, 32711}, {16000, 18297},
                                         {20000, 18190}};
constexpr IsoStep kGH5SSaturation[] = {{80, 26000}, {200, 30000}};
constexpr IsoStep kGH6Saturation[] = {{50, 17378}, {64, 21470}, {80, 26926}, {160, 32764}, {640, 32765}};
constexpr IsoStep kGM1Saturation[] = {{125, 27222}};
constexpr IsoStep kGM5Saturation[] = {{100, 25784}, {125, 31926}};
// From 200 on the values alternate between 32766 and roughly 28000, for example 32766 at 400,
// 28107 at 500 and 32766 at 800. The repeated 32766 steps are therefore all needed.
constexpr IsoStep kGX80Saturation[] = {{100, 21630},  {125, 26067},  {160, 32732}, {200, 32766},
                                       {250, 27917},  {400, 32766},  {500, 28107}, {800, 32766},
                                       {1000, 27599}, {1600, 32766}, {2000, 28054}};
constexpr IsoStep kGX9Factors[] = {{25599, 1}};
constexpr IsoStep kLX100Saturation[] = {{100, 21300}, {125, 26707}, {160, 32759}};
// Beyond 12800 the value drops in two stages, to 24924 at 16000 and 16539 at 20000. As with
// GH5Mk2, the record combines this with kG9Factors, which leaves the factor 1 at the same point.
constexpr IsoStep kLX100M2Saturation[] = {
    {100, 26349},  {125, 32618},  {160, 32742},   {250, 32766},   {320, 31713},   {500, 32766},
    {640, 31535},  {1000, 32766}, {1250, 31446},  {2000, 32766},  {2500, 31092},  {4000, 32766},
    {5000, 31218}, {8000, 32766}, {10000, 31206}, {12800, 32765}, {16000, 24924}, {20000, 16539}};
// Shared by LX15 and TZ100, although those two records switch their factor at different speeds.
constexpr IsoStep kLX15Saturation[] = {{80, 22849}, {100, 28510}};
constexpr IsoStep kTZ90Saturation[] = {{800, 32767}, {1000, 32508}};
// Switches one step earlier than kG9Factors: 12800 is already past this limit but still within
// 15999. Used by TZ100 and, through kG100, by G100.
constexpr IsoStep kTZ100Factors[] = {{12799, 1}};
constexpr IsoStep kTZ200Saturation[] = {{80, 22000}};
constexpr IsoStep kTZ95Factors[] = {{3999, 1}};

// In the crop tables each image size is followed by exactly half that size in both directions,
// here 4760 x 3464 and 2380 x 1732, with the same four crop numbers. A new size needs both rows,
// and a changed crop must be changed in both.
constexpr SizeCrop kG3Crops[] = {{4760, 3464, {9, 3, 159, 13}},
                                 {2380, 1732, {9, 3, 159, 13}},
                                 {3640, 3440, {15, 4, 201, 12}},
                                 {1820, 1720, {15, 4, 201, 12}}};
// These rows differ from the G5 record's general jpegCrop, {8, 10, 200, 6}, only in the third
// number.
constexpr SizeCrop kG5Crops[] = {{3304, 3472, {8, 10, 8, 6}},
                                 {1652, 1736, {8, 10, 8, 6}},
                                 {3472, 3472, {8, 10, 8, 6}},
                                 {1736, 1736, {8, 10, 8, 6}}};
// Shared by the G6, GH3 and FZ70 records, each of which has the general crop {8, 8, 200, 8}.
constexpr SizeCrop kG6Crops[] = {{3472, 3472, {8, 8, 8, 8}}, {1736, 1736, {8, 8, 8, 8}}};
// Shared by G7, GF6, GF7, GM5 and the kGM1 record. Each of them has the general crop {8, 8, 216,
// 8}, so only the third number, 40, is particular to these sizes.
constexpr SizeCrop kG7Crops[] = {{3472, 3440, {8, 8, 40, 8}}, {1736, 1720, {8, 8, 40, 8}}};
constexpr SizeCrop kGF1Crops[] = {{3192, 3008, {7, 3, 193, 13}}, {1596, 1504, {7, 3, 193, 13}}};
// The three sizes that are 4144 wide share one crop whatever their height; only the narrower 3024
// x 3008 and its half use a third number of 24.
constexpr SizeCrop kGF5Crops[] = {{3024, 3008, {8, 8, 24, 8}},  {1512, 1504, {8, 8, 24, 8}},
                                  {4144, 2264, {8, 8, 136, 8}}, {2072, 1132, {8, 8, 136, 8}},
                                  {4144, 3016, {8, 8, 136, 8}}, {2072, 1508, {8, 8, 136, 8}},
                                  {4144, 2688, {8, 8, 136, 8}}, {2072, 1344, {8, 8, 136, 8}}};
constexpr SizeCrop kGH1Crops[] = {{4396, 2464, {1, 3, 43, 13}},
                                  {2198, 1232, {1, 3, 43, 13}},
                                  {4172, 2768, {1, 3, 43, 13}},
                                  {2086, 1384, {1, 3, 43, 13}}};
constexpr SizeCrop kGX1Crops[] = {{4760, 3464, {7, 7, 161, 9}},
                                  {2380, 1732, {7, 7, 161, 9}},
                                  {3640, 3440, {7, 8, 209, 8}},
                                  {1820, 1720, {7, 8, 209, 8}}};
constexpr SizeCrop kLF1Crops[] = {{3024, 3008, {3, 11, 3, 11}},
                                  {1512, 1504, {3, 11, 3, 11}},
                                  {2992, 3008, {3, 11, 3, 11}},
                                  {1496, 1504, {3, 11, 3, 11}}};
// The crop depends on the shape of the image: each of the three full sizes has its own, which the
// half size below it repeats.
constexpr SizeCrop kLX5Crops[] = {{2968, 2754, {9, 6, 223, 12}}, {1484, 1377, {9, 6, 223, 12}},
                                  {3864, 2538, {8, 3, 80, 15}},  {1932, 1269, {8, 3, 80, 15}},
                                  {4088, 2250, {8, 3, 112, 15}}, {2044, 1125, {8, 3, 112, 15}}};
constexpr SizeCrop kTZ60Crops[] = {{3696, 3688, {8, 8, 24, 16}}, {1848, 1844, {8, 8, 24, 16}}};
constexpr SizeCrop kTZ70Crops[] = {{3024, 3008, {8, 8, 24, 8}}, {1512, 1504, {8, 8, 24, 8}}};

/// At the highest speeds the recorded level is a little off.
bool CorrectGH5SBlackLevel(const VYKExif& exif, unsigned, std::uint16_t& level)
{
    // The unnamed second parameter isn't needed here, but it has to stay so that the function fits
    // the blackLevelRule pointer in the GH5S record. The corrected level is written back through
    // the reference.
    const auto iso = ReadIsoSpeed(exif);
    const int offsetCase = GetGH5SOffsetCase(exif);
    // Applies at exactly 204800 and at no other speed: a level of 512 becomes 572. The two
    // corrections exclude each other, because offsetCase can't be both 1 and 0.
    if (offsetCase == 1 && iso == 204800U) level += 60;
    // Here the test is a range, so 102400 itself is left alone. The subtraction is done in int and
    // clamped before the cast: 512 becomes 392, while 100 becomes 0 instead of wrapping round to
    // 65516.
    if (offsetCase == 0 && iso > 102400U) level = static_cast<std::uint16_t>(std::max(level - 120, 0));
    // Returned on each path, also when neither correction applied, so an unchanged level doesn't
    // count as a failure.
    return true;
}

// Has no type or name, because it is a pattern for S1, S5, S5II and S5IIX; a change here reaches
// those four bodies. S1H and S1R are written out in full since their saturation tables differ.
constexpr CameraBodySettings kS1{.saturation = {kS1Saturation, 32760, 32760},
                                 .evBiasToFidelity = 0.55F,
                                 .referenceNumber = 71,
                                 .mustBeProperlyLinearized = true};

// Serves G90 directly and is the base of kG100, so an edit here reaches G100 as well, apart from
// the coefficient that is replaced there.
constexpr CameraBodySettings kG90{.saturation = {kG90Saturation, 32766, 32766},
                                  .coefficient = {kG9Factors, 2, Unchanged{}},
                                  .evBiasToFidelity = 0.85F,
                                  .mustBeProperlyLinearized = true};

// Shared by GF2 and GF3. It matches the GF1 record except that the third crop number is 81 instead
// of 53 and there is no black level table.
constexpr CameraBodySettings kGF2{.presets = kGF1Presets,
                                  .jpegCrop = {7, 3, 81, 13},
                                  .cropsBySize = kGF1Crops,
                                  .saturation = {kGF1Saturation, 32752, 32752},
                                  .evBiasToFidelity = 0.05F};

constexpr CameraBodySettings kGF10{.jpegCrop = {6, 6, 218, 10},
                                   .saturation = {kGF10Saturation, 32767, 32767},
                                   .evBiasToFidelity = 0.55F,
                                   .mustBeProperlyLinearized = true};

// Shared by GH5 and GX8. The G9 record has the same values apart from its saturation table, which
// holds 26000 at 100 where this one holds 30167.
constexpr CameraBodySettings kGH5{.jpegCrop = {8, 8, 72, 8},
                                  .saturation = {kGH5Saturation, 32760, 32760},
                                  .coefficient = {kG9Factors, 2, 1},
                                  .evBiasToFidelity = 0.75F,
                                  .mustBeProperlyLinearized = true};

// Shared by GM1 and GX7.
constexpr CameraBodySettings kGM1{.jpegCrop = {8, 8, 216, 8},
                                  .cropsBySize = kG7Crops,
                                  .saturation = {kGM1Saturation, 32767, 32767},
                                  .evBiasToFidelity = 0.55F,
                                  .mustBeProperlyLinearized = true};

constexpr CameraBodySettings kTZ90{.jpegCrop = {8, 8, 72, 8},
                                   .saturation = {kTZ90Saturation, 32767, 32767},
                                   .evBiasToFidelity = 0.05F,
                                   .mustBeProperlyLinearized = true};

// Takes kG90 with the factor limit moved from 15999 down to 12799, so 12800 gets the factor 2 here
// but still 1 on G90. It must stay below kG90, since a constexpr value can be built only from
// constants already defined.
constexpr CameraBodySettings kG100 = WithGain(kG90, {kTZ100Factors, 2, Unchanged{}});
// The base kTZ90 sets no coefficient; this variant adds one that leaves the factor 1 above 3999,
// while TZ90 itself stays without it.
constexpr CameraBodySettings kTZ95 = WithGain(kTZ90, {kTZ95Factors, 2, Unchanged{}});

// Each body type appears once, so keep it that way when adding one. Designated initializers must
// follow the order in which the fields are declared, and a field left out keeps its default, as
// saturation does for GH1 and TZ80. A black level comes either from a step table, as for G1, G2
// and GF1, or from a function, as for GH5S. Use SameAs where a body matches a shared record
// completely; a body that differs in one value gets its own entry or a derived record.
constexpr CameraBodySettings kBodies[] = {
    SameAs(kS1, PanasonicS1, "DC-S1"),
    {.type = PanasonicS1H,
     .name = "DC-S1H",
     .saturation = {kS1HSaturation, 32703, 32703},
     .evBiasToFidelity = 0.55F,
     .referenceNumber = 71,
     .mustBeProperlyLinearized = true},
    {.type = PanasonicS1R,
     .name = "DC-S1R",
     .saturation = {kS1RSaturation, 32673, 32673},
     .evBiasToFidelity = 0.9F,
     .referenceNumber = 71,
     .mustBeProperlyLinearized = true},
    SameAs(kS1, PanasonicS5, "DC-S5"),
    SameAs(kS1, PanasonicS5II, "DC-S5M2"),
    SameAs(kS1, PanasonicS5IIX, "DC-S5M2X"),
    {.type = PanasonicFZ82,
     .name = "DC-FZ82",
     .saturation = 32760,
     .coefficient = {kFZ82Factors, 2, 1},
     .evBiasToFidelity = 0.05F,
     .mustBeProperlyLinearized = true},
    {.type = PanasonicFZ1000,
     .name = "DMC-FZ1000",
     .saturation = 32752,
     .coefficient = {kFZ1000Factors, 1.77F, 1},
     .evBiasToFidelity = 0.25F,
     .mustBeProperlyLinearized = true},
    {.type = PanasonicFZ1000M2,
     .name = "DC-FZ1000M2",
     .saturation = 32752,
     .coefficient = {kG9Factors, 2, Unchanged{}},
     .evBiasToFidelity = 0.25F,
     .mustBeProperlyLinearized = true},
    {.type = PanasonicFZ2000,
     .name = "DMC-FZ2000",
     .jpegCrop = {8, 8, 12, 8},
     .saturation = {kFZ2000Saturation, 32752, 32752},
     .coefficient = {kFZ1000Factors, 1.77F, 1},
     .evBiasToFidelity = 0.25F,
     .mustBeProperlyLinearized = true},
    {.type = PanasonicFZ150,
     .name = "DMC-FZ150",
     .presets = kFZ150Presets,
     .jpegCrop = {9, 3, 159, 13},
     .saturation = 32752,
     .evBiasToFidelity = -0.1F},
    {.type = PanasonicFZ200,
     .name = "DMC-FZ200",
     .jpegCrop = {9, 3, 159, 13},
     .saturation = 32752,
     .evBiasToFidelity = 0.05F},
    {.type = PanasonicFZ300,
     .name = "DMC-FZ300",
     .jpegCrop = {10, 4, 158, 12},
     .saturation = 32752,
     .coefficient = {kFZ82Factors, 2, 1},
     .evBiasToFidelity = 0.05F,
     .mustBeProperlyLinearized = true},
    {.type = PanasonicG1,
     .name = "DMC-G1",
     .presets = kG1Presets,
     .colors = ColorTransition{3425, 4000},
     .jpegCrop = {9, 3, 51, 13},
     .blackLevel = IsoSteps{kG1BlackLevel, 220, 1161},
     .saturation = 31888,
     .evBiasToFidelity = 0.05F},
    {.type = PanasonicG2,
     .name = "DMC-G2",
     .presets = kG1Presets,
     .colors = ColorTransition{3425, 4000},
     .jpegCrop = {9, 3, 51, 13},
     .blackLevel = IsoSteps{kG2BlackLevel, 524, 1161},
     .saturation = {kG2Saturation, 32752, 32752},
     .evBiasToFidelity = 0.05F},
    {.type = PanasonicG3,
     .name = "DMC-G3",
     .presets = kG1Presets,
     .colors = ColorTransition{3425, 4000},
     .jpegCrop = {13, 3, 171, 13},
     .cropsBySize = kG3Crops,
     .saturation = 32752,
     .evBiasToFidelity = 0.1F},
    {.type = PanasonicG5,
     .name = "DMC-G5",
     .presets = kFZ150Presets,
     .jpegCrop = {8, 10, 200, 6},
     .cropsBySize = kG5Crops,
     .saturation = 32752,
     .evBiasToFidelity = 0.15F},
    {.type = PanasonicG6,
     .name = "DMC-G6",
     .jpegCrop = {8, 8, 200, 8},
     .cropsBySize = kG6Crops,
     .saturation = {kG6Saturation, 32763, 32767},
     .coefficient = {kG6Factors, 1, 1},
     .evBiasToFidelity = 0.2F},
    {.type = PanasonicG7,
     .name = "DMC-G7",
     .jpegCrop = {8, 8, 216, 8},
     .cropsBySize = kG7Crops,
     .saturation = {kG7Saturation, 32760, 32760},
     .evBiasToFidelity = 0.55F,
     .mustBeProperlyLinearized = true},
    {.type = PanasonicG9,
     .name = "DMC-G9",
     .jpegCrop = {8, 8, 72, 8},
     .saturation = {kG9Saturation, 32760, 32760},
     .coefficient = {kG9Factors, 2, 1},
     .evBiasToFidelity = 0.75F,
     .mustBeProperlyLinearized = true},
    {.type = PanasonicG9II,
     .name = "DC-G9M2",
     .saturation = {kG9IISaturation, 32766, 32764},
     .evBiasToFidelity = 0.6F,
     .referenceNumber = 71,
     .mustBeProperlyLinearized = true},
    SameAs(kG90, PanasonicG90, "DC-G90"),
    SameAs(kG100, PanasonicG100, "DC-G100"),
    {.type = PanasonicG80,
     .name = "DMC-G80",
     .saturation = {kG80Saturation, 32767, 32767},
     .evBiasToFidelity = 0.6F,
     .mustBeProperlyLinearized = true},
    {.type = PanasonicGF1,
     .name = "DMC-GF1",
     .presets = kGF1Presets,
     .jpegCrop = {7, 3, 53, 13},
     .cropsBySize = kGF1Crops,
     .blackLevel = IsoSteps{kGF1BlackLevel, 190, 120},
     .saturation = {kGF1Saturation, 32752, 32752},
     .evBiasToFidelity = 0.05F},
    SameAs(kGF2, PanasonicGF2, "DMC-GF2"),
    SameAs(kGF2, PanasonicGF3, "DMC-GF3"),
    {.type = PanasonicGF5,
     .name = "DMC-GF5",
     .presets = kFZ150Presets,
     .jpegCrop = {9, 3, 159, 13},
     .cropsBySize = kGF5Crops,
     .recordedCrop = CameraBodySettings::AfterSizes,
     .saturation = 32752,
     .evBiasToFidelity = -0.1F},
    {.type = PanasonicGF6,
     .name = "DMC-GF6",
     .jpegCrop = {8, 8, 216, 8},
     .cropsBySize = kG7Crops,
     .saturation = 32752,
     .evBiasToFidelity = 0.15F},
    {.type = PanasonicGF7,
     .name = "DMC-GF7",
     .jpegCrop = {8, 8, 216, 8},
     .cropsBySize = kG7Crops,
     .saturation = {kGF7Saturation, 32760, 32760},
     .evBiasToFidelity = 0.55F,
     .mustBeProperlyLinearized = true},
    SameAs(kGF10, PanasonicGF10, "DC-GF10"),
    {.type = PanasonicGH1,
     .name = "DMC-GH1",
     .presets = kG1Presets,
     .colors = ColorTransition{3425, 4000},
     .jpegCrop = {9, 3, 51, 13},
     .cropsBySize = kGH1Crops,
     .evBiasToFidelity = 0.05F},
    {.type = PanasonicGH2,
     .name = "DMC-GH2",
     .presets = kGF1Presets,
     .saturation = {kGH2Saturation, 32752, Guess{31840}},
     .evBiasToFidelity = 0.2F},
    {.type = PanasonicGH3,
     .name = "DMC-GH3",
     .jpegCrop = {8, 8, 200, 8},
     .cropsBySize = kG6Crops,
     .saturation = {kGH3Saturation, 32767, 32767},
     .coefficient = {kGH3Factors, 4, 1},
     .evBiasToFidelity = 0.5F},
    {.type = PanasonicGH4,
     .name = "DMC-GH4",
     .jpegCrop = {8, 8, 200, 8},
     .saturation = {kGH4Saturation, 32762, 32762},
     .evBiasToFidelity = 0.75F,
     .mustBeProperlyLinearized = true},
    SameAs(kGH5, PanasonicGH5, "DMC-GH5"),
    {.type = PanasonicGH5Mk2,
     .name = "DC-GH5M2",
     .saturation = {kGH5Mk2Saturation, 18238, 32766},
     .coefficient = {kG9Factors, 2, Unchanged{}},
     .evBiasToFidelity = 1.2F,
     .mustBeProperlyLinearized = true},
    {.type = PanasonicGH5S,
     .name = "DC-GH5S",
     .blackLevelRule = &CorrectGH5SBlackLevel,
     .blackLevelError = "CameraBodyPanasonicGH5S::GetOffsetLinLut: Base GetOffsetLinLut function failed.",
     .saturation = {kGH5SSaturation, 32000, 32000},
     .evBiasToFidelity = 0.85F,
     .mustBeProperlyLinearized = true},
    {.type = PanasonicGH6,
     .name = "DC-GH6",
     .saturation = {kGH6Saturation, 32766, 32765},
     .evBiasToFidelity = 0.6F,
     .referenceNumber = 85,
     .mustBeProperlyLinearized = true},
    SameAs(kGM1, PanasonicGM1, "DMC-GM1"),
    {.type = PanasonicGM5,
     .name = "DMC-GM5",
     .jpegCrop = {8, 8, 216, 8},
     .cropsBySize = kG7Crops,
     .saturation = {kGM5Saturation, 32760, 32760},
     .evBiasToFidelity = 0.55F,
     .mustBeProperlyLinearized = true},
    {.type = PanasonicGX1,
     .name = "DMC-GX1",
     .presets = kGX1Presets,
     .jpegCrop = {7, 9, 177, 7},
     .cropsBySize = kGX1Crops,
     .saturation = 32752,
     .evBiasToFidelity = 0.2F},
    SameAs(kGM1, PanasonicGX7, "DMC-GX7"),
    SameAs(kGH5, PanasonicGX8, "DMC-GX8"),
    {.type = PanasonicGX80,
     .name = "DMC-GX80",
     .jpegCrop = {8, 8, 216, 8},
     .saturation = {kGX80Saturation, 32766, 32766},
     .evBiasToFidelity = 0.75F,
     .mustBeProperlyLinearized = true},
    SameAs(kGF10, PanasonicGX800, "DC-GX800"),
    {.type = PanasonicGX9,
     .name = "DC-GX9",
     .saturation = {kGF10Saturation, 32767, 32767},
     .coefficient = {kGX9Factors, 2, 1},
     .evBiasToFidelity = 0.85F,
     .mustBeProperlyLinearized = true},
    {.type = PanasonicLF1,
     .name = "DMC-LF1",
     .jpegCrop = {7, 7, 105, 9},
     .cropsBySize = kLF1Crops,
     .saturation = 32752,
     .evBiasToFidelity = 0.15F},
    {.type = PanasonicLX100,
     .name = "DMC-LX100",
     .saturation = {kLX100Saturation, 32760, 32760},
     .evBiasToFidelity = 0.5F,
     .mustBeProperlyLinearized = true},
    {.type = PanasonicLX100M2,
     .name = "DC-LX100M2",
     .saturation = {kLX100M2Saturation, 20410, 32766},
     .coefficient = {kG9Factors, 2, Unchanged{}},
     .evBiasToFidelity = 0.5F,
     .mustBeProperlyLinearized = true},
    {.type = PanasonicLX3,
     .name = "DMC-LX3",
     .presets = kLX3Presets,
     .fidelityPresets = kLX3FidelityPresets,
     .colors = ColorTransition{3800, 4200},
     .jpegCrop = {7, 3, 69, 15},
     .saturation = 31188,
     .evBiasToFidelity = 1,
     .mustBeProperlyLinearized = true},
    {.type = PanasonicLX5,
     .name = "DMC-LX5",
     .presets = kGF1Presets,
     .jpegCrop = {7, 4, 209, 14},
     .cropsBySize = kLX5Crops,
     .saturation = 32752,
     .evBiasToFidelity = 0.1F},
    {.type = PanasonicLX7,
     .name = "DMC-LX7",
     .presets = kLX7Presets,
     .jpegCrop = {9, 3, 51, 13},
     .saturation = 32752,
     .evBiasToFidelity = 0.15F},
    {.type = PanasonicLX15,
     .name = "DMC-LX15.",
     .jpegCrop = {4, 8, 12, 8},
     .saturation = {kLX15Saturation, 32767, 32767},
     .coefficient = {kG9Factors, 2, 1},
     .evBiasToFidelity = 0.55F,
     .mustBeProperlyLinearized = true},
    {.type = PanasonicTZ60,
     .name = "DMC-TZ60",
     .jpegCrop = {7, 7, 137, 9},
     .cropsBySize = kTZ60Crops,
     .saturation = 32760,
     .evBiasToFidelity = -0.1F,
     .mustBeProperlyLinearized = true},
    {.type = PanasonicTZ70,
     .name = "DMC-TZ70",
     .jpegCrop = {8, 8, 136, 8},
     .cropsBySize = kTZ70Crops,
     .saturation = 32760,
     .evBiasToFidelity = -0.1F,
     .mustBeProperlyLinearized = true},
    {.type = PanasonicTZ80,
     .name = "DMC-TZ80",
     .jpegCrop = {8, 8, 136, 8},
     .coefficient = {kFZ82Factors, 2, 1},
     .evBiasToFidelity = 0.1F,
     .mustBeProperlyLinearized = true},
    SameAs(kTZ90, PanasonicTZ90, "DC-TZ90"),
    SameAs(kTZ95, PanasonicTZ95, "Panasonic Lumix DC-TZ95"),
    {.type = PanasonicFZ70,
     .name = "DMC-FZ72",
     .jpegCrop = {8, 8, 200, 8},
     .cropsBySize = kG6Crops,
     .saturation = 32752,
     .evBiasToFidelity = 0.05F},
    {.type = PanasonicTZ100,
     .name = "DMC-TZ100.",
     .jpegCrop = {8, 6, 8, 10},
     .saturation = {kLX15Saturation, 32767, 32767},
     .coefficient = {kTZ100Factors, 2, 1},
     .evBiasToFidelity = 0.55F,
     .mustBeProperlyLinearized = true},
    {.type = PanasonicTZ200,
     .name = "DMC-TZ200.",
     .jpegCrop = {8, 8, 8, 8},
     .saturation = {kTZ200Saturation, 32767, 32767},
     .coefficient = {kFZ1000Factors, 2, 1},
     .evBiasToFidelity = 0.55F,
     .mustBeProperlyLinearized = true},
};

}  // namespace

// The span points straight at the static table, so nothing is copied, it stays valid for the whole
// run of the program, and its length follows the number of entries. Callers can read the records
// but not change them.
std::span<const CameraBodySettings> GetPanasonicBodies() { return kBodies; }
