/*
 * Describes the Leica bodies as constants, which GetLeicaBodies returns as one table. Tables by
 * ISO speed give saturation, gain or black level; a step holds up to its own speed and the number
 * after the steps serves the speeds above. Most bodies are written out in full, and just the M10-D
 * and M10-P share a family, kM10D. Where a coefficient ends in Unchanged{}, kIsoFactors holds the
 * same gain for that body.
 */
#include "Cameras/Bodies/BuiltInBodies.h"

namespace
{

using enum StringPresetID;

constexpr CameraPreset kM9Presets[] = {{Daylight, 5200}, {Cloudy, 6000}, {Tungsten, 2850},       {Fluo, 4000},
                                       {Flash, 5400},    {Shade, 8000},  {Underwater, 15000, 50}};

// The values jump between neighbouring speeds: ISO 250 gives 32766, ISO 320 gives 31713 and ISO
// 400 is back at 32766 through the step for 500. At the top they fall to 16539 for ISO 20000, and
// above that the body's entry gives 20410.
constexpr IsoStep kDLux7Saturation[] = {
    {100, 26349},  {125, 32618},  {160, 32742},   {250, 32766},   {320, 31713},   {500, 32766},
    {640, 31535},  {1000, 32766}, {1250, 31446},  {2000, 32766},  {2500, 31092},  {4000, 32766},
    {5000, 31218}, {8000, 32766}, {10000, 31206}, {12800, 32765}, {16000, 24924}, {20000, 16539}};
// ISO 250, 500, 1000 and 2000 have steps of their own with clearly lower values, such as 25939 for
// 250 between 31587 for 200 and 31585 for 400. Merging steps would give those speeds a level that
// is too high.
constexpr IsoStep kMSaturation[] = {{200, 31587},  {250, 25939},  {400, 31585},  {500, 26948},  {800, 31575},
                                    {1000, 28211}, {1250, 31567}, {1600, 31559}, {2000, 27581}, {2500, 31555},
                                    {3200, 31546}, {4000, 31533}, {5000, 31524}};
constexpr IsoStep kM10Saturation[] = {{100, 31649},   {320, 31648},   {640, 31647},   {10000, 31648},
                                      {20000, 31649}, {25000, 30588}, {32000, 30580}, {40000, 30577}};
constexpr IsoStep kM10RSaturation[] = {
    {100, 32091},   {125, 32092},   {160, 32099},   {200, 32091},   {250, 32092},   {320, 32099},
    {400, 32091},   {500, 32094},   {640, 32098},   {1000, 32099},  {1600, 32098},  {2500, 32099},
    {3200, 32098},  {6400, 32099},  {8000, 32100},  {10000, 32097}, {12500, 32101}, {16000, 32100},
    {20000, 30999}, {25000, 30997}, {32000, 30987}, {40000, 30964}};
// ISO 64 gives 32766, but ISO 80 drops to 29505, and the values climb back unevenly from there.
// The last number in the body's entry, 30414, is the same as the step for 200.
constexpr IsoStep kM11Saturation[] = {
    {64, 32766},   {80, 29505},   {100, 30452},  {125, 30223},   {160, 30373},   {200, 30414},
    {250, 30132},  {320, 30230},  {400, 30968},  {500, 30680},   {640, 31178},   {800, 31962},
    {1000, 32324}, {1250, 32692}, {1600, 32763}, {2500, 32765},  {3200, 32747},  {4000, 32710},
    {5000, 32728}, {6400, 32709}, {8000, 32710}, {10000, 32765}, {20000, 32766}, {25000, 32706}};
// With a single step just the lowest speeds differ: up to ISO 100 the Q gives 31926, and above it
// 32766. The tables for the Q2, Q3, SL2, SL2-S and X Vario have the same form.
constexpr IsoStep kQSaturation[] = {{100, 31926}};
constexpr IsoStep kQ2Saturation[] = {{50, 28002}};
constexpr IsoStep kQ3Saturation[] = {{50, 24884}};
constexpr IsoStep kSL2Saturation[] = {{50, 26428}};
constexpr IsoStep kSL2SSaturation[] = {{50, 17499}};
constexpr IsoStep kXVarioSaturation[] = {{100, 32188}};
// Used by the LEICA M and M10. ISO 100 itself still gets half the gain; ISO 125 gets 1.
constexpr IsoStep kHalfUpTo100[] = {{100, 0.5F}};
constexpr IsoStep kHalfUpTo80[] = {{80, 0.5F}};
// The black level rises with the speed: 0 up to ISO 800, 10 at 1600, 35 at 3200, 70 at 6400 and 90
// above that. The Leica T is the one body here that sets a black level.
constexpr IsoStep kTBlackLevel[] = {{800, 0}, {1600, 10}, {3200, 35}, {6400, 70}};
// Reaches further than kHalfUpTo100: at ISO 160 the M10-D and M10-P get 0.5 where the M10 gets 1.
constexpr IsoStep kM10DFactors[] = {{199, 0.5F}};
constexpr IsoStep kDLux7Factors[] = {{15999, 1}};

// The second row is the first at half size, 3024 x 3008 and 1512 x 1504, with the same crop
// numbers. They differ from the general jpegCrop of the body in the third number alone, 25 against
// 137.
constexpr SizeCrop kCCrops[] = {{3024, 3008, {7, 7, 25, 9}}, {1512, 1504, {7, 7, 25, 9}}};
constexpr SizeCrop kSLCrops[] = {{3960, 2640, {8, 8, 16, 8}}, {1980, 1320, {8, 8, 16, 8}}};

// Shares the crop and the saturation with the LEICA M10 but not its gain, evBiasToFidelity or
// referenceNumber, which is why the M10 has an entry of its own below.
constexpr CameraBodySettings kM10D{.jpegCrop = {4, 4, 4, 4},
                                   .saturation = {kM10Saturation, 30580, 31648},
                                   .coefficient = {kM10DFactors, 1, Unchanged{}},
                                   .evBiasToFidelity = 0.65F,
                                   .referenceNumber = 70,
                                   .mustBeProperlyLinearized = true};

// The M10-R, SL2 and SL2-S have a coefficient without steps, which gives 1 at every speed. It
// isn't redundant: it matches the row without steps in kIsoFactors. The M and M9 are the two
// entries that leave mustBeProperlyLinearized at its default.
constexpr CameraBodySettings kBodies[] = {
    {.type = LeicaCTyp112,
     .name = "C (Typ 112)",
     .jpegCrop = {7, 7, 137, 9},
     .cropsBySize = kCCrops,
     .saturation = 32760,
     .evBiasToFidelity = 0.15F,
     .mustBeProperlyLinearized = true},
    {.type = LeicaCL,
     .name = "LEICA CL",
     .colors = ColorTransition{3450, 4450},
     .jpegCrop = {8, 4, 112, 12},
     .saturation = 32766,
     .evBiasToFidelity = 0.35F,
     .mustBeProperlyLinearized = true},
    {.type = LeicaD,
     .name = "D-LUX (Typ 109)",
     .saturation = 32760,
     .evBiasToFidelity = 0.5F,
     .mustBeProperlyLinearized = true},
    {.type = LeicaDLux7,
     .name = "D-Lux 7",
     .saturation = {kDLux7Saturation, 20410, 32766},
     .coefficient = {kDLux7Factors, 2, Unchanged{}},
     .evBiasToFidelity = 0.5F,
     .mustBeProperlyLinearized = true},
    {.type = LeicaM,
     .name = "LEICA M",
     .jpegCrop = {10, 10, 22, 22},
     .saturation = {kMSaturation, 31496, 31586},
     .coefficient = {kHalfUpTo100, 1, 1},
     .evBiasToFidelity = 0.6F,
     .referenceNumber = 47},
    {.type = LeicaM9,
     .name = "LEICA M9",
     .presets = kM9Presets,
     .jpegCrop = {3, 3, 3, 3},
     .saturation = 32761,
     .coefficient = {kHalfUpTo80, 1, 1},
     .evBiasToFidelity = 0.2F,
     .referenceNumber = 45,
     .variant = 1,
     .crossTalkIntensity = 40},
    {.type = LeicaM10,
     .name = "LEICA M10",
     .jpegCrop = {4, 4, 4, 4},
     .saturation = {kM10Saturation, 30580, 31648},
     .coefficient = {kHalfUpTo100, 1, 1},
     .evBiasToFidelity = 0.45F,
     .referenceNumber = 45,
     .mustBeProperlyLinearized = true},
    SameAs(kM10D, LeicaM10D, "LEICA M10-D"),
    SameAs(kM10D, LeicaM10P, "LEICA M10-P"),
    {.type = LeicaM10R,
     .name = "LEICA M10-R",
     .jpegCrop = {5, 5, 27, 19},
     .saturation = {kM10RSaturation, 31229, 32091},
     .coefficient = {{}, 1, Unchanged{}},
     .evBiasToFidelity = 0.45F,
     .referenceNumber = 81,
     .mustBeProperlyLinearized = true},
    {.type = LeicaM11,
     .name = "LEICA M11",
     .saturation = {kM11Saturation, 32766, 30414},
     .evBiasToFidelity = 0.7F,
     .referenceNumber = 86,
     .mustBeProperlyLinearized = true},
    {.type = LeicaQ,
     .name = "LEICA Q (Typ 116)",
     .jpegCrop = {8, 8, 112, 8},
     .saturation = {kQSaturation, 32766, 32766},
     .evBiasToFidelity = 0.4F,
     .referenceNumber = 60,
     .mustBeProperlyLinearized = true},
    {.type = LeicaQ2,
     .name = "LEICA Q2",
     .colors = ColorTransition{3600, 4600},
     .jpegCrop = {12, 24, 44, 24},
     .saturation = {kQ2Saturation, 32766, 32766},
     .evBiasToFidelity = 0.4F,
     .referenceNumber = 71,
     .mustBeProperlyLinearized = true},
    {.type = LeicaQ3,
     .name = "LEICA Q3",
     .saturation = {kQ3Saturation, 32766, 32766},
     .evBiasToFidelity = 0.45F,
     .referenceNumber = 86,
     .mustBeProperlyLinearized = true},
    {.type = LeicaSL,
     .name = "LEICA SL (Typ 601)",
     .jpegCrop = {8, 8, 112, 8},
     .cropsBySize = kSLCrops,
     .recordedCrop = CameraBodySettings::Ignored,
     .saturation = 32764,
     .evBiasToFidelity = 0.45F,
     .referenceNumber = 57,
     .mustBeProperlyLinearized = true},
    {.type = LeicaSL2,
     .name = "LEICA SL2",
     .jpegCrop = {13, 24, 43, 24},
     .saturation = {kSL2Saturation, 32766, 32766},
     .coefficient = {{}, 1, Unchanged{}},
     .evBiasToFidelity = 0.4F,
     .referenceNumber = 83,
     .mustBeProperlyLinearized = true},
    {.type = LeicaSL2S,
     .name = "LEICA SL2-S",
     .colors = ColorTransition{3450, 4450},
     .jpegCrop = {13, 24, 35, 24},
     .saturation = {kSL2SSaturation, 32766, 32766},
     .coefficient = {{}, 1, Unchanged{}},
     .evBiasToFidelity = 0.4F,
     .referenceNumber = 83,
     .mustBeProperlyLinearized = true},
    {.type = LeicaT,
     .name = "LEICA T (Typ 701)",
     .jpegCrop = {8, 7, 8, 7},
     .blackLevel = IsoSteps{kTBlackLevel, 90, 0},
     .saturation = 32760,
     .evBiasToFidelity = -0.05F,
     .mustBeProperlyLinearized = true},
    {.type = LeicaTL2,
     .name = "LEICA TL2",
     .colors = ColorTransition{3450, 4450},
     .jpegCrop = {8, 7, 8, 7},
     .saturation = 32766,
     .evBiasToFidelity = 0.35F,
     .mustBeProperlyLinearized = true},
    {.type = LeicaXVarioTyp107,
     .name = "LEICA X VARIO (Typ 107)",
     .jpegCrop = {7, 4, 9, 6},
     .saturation = {kXVarioSaturation, 32760, 32760},
     .mustBeProperlyLinearized = true},
};

}  // namespace

// The name kBodies is used again for other makes; the unnamed namespace keeps each one to its own
// source file, and the span returned here covers the Leica table.
std::span<const CameraBodySettings> GetLeicaBodies() { return kBodies; }
