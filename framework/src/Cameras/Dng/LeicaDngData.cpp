/*
 * Describes Leica cameras to DNG files, with one row for the bodies that share their values. Most
 * rows choose levels by ISO speed, but those of LeicaCL, LeicaTL2 and LeicaM10R take them from the
 * image's own tags. Exposures and white levels are looked up separately, so their limits need not
 * agree. In the LeicaM10 row the exposure changes above ISO 100 and the white level above ISO
 * 20000.
 */
#include "Cameras/Dng/DngBodyData.h"

namespace
{

// clang-format off
constexpr DngBodyData kBodies[] = {
    {.cameras = {{LeicaM9, "M9 Digital Camera"}},
     .localizedName = kModelTag,
     .exposures = {{80, -150}, {2500, -50}}, .whiteLevels = {{2500, 16383}}},
    {.cameras = {{LeicaM, "LEICA M (Typ 240)"}},
     .antiAliasStrength = 0,
     .exposures = {{6400, 0}}, .whiteLevels = {{6400, 15000}}},
    {.cameras = {{LeicaXVarioTyp107, "LEICA X VARIO (Typ 107)"}, {LeicaT, "LEICA T (Typ 701)"}},
     .antiAliasStrength = 70,
     .exposures = {{12500, 0}}, .whiteLevels = {{12500, 4095}}},
    {.cameras = {{LeicaCTyp112, "Leica C (Typ 112)"}},
     .baselineNoise = 300, .baselineSharpness = 133,
     .exposures = {{12800, -25}}, .whiteLevels = {{400, 3971}, {3200, 3956}, {6400, 3941}, {12800, 3912}}},
    {.cameras = {{LeicaQ, "LEICA Q (Typ 116)"}},
     .antiAliasStrength = 7,
     .exposures = {{50000, 0}}, .whiteLevels = {{50000, 16383}}},
    {.cameras = {{LeicaSL, "LEICA SL (Typ 601)"}},
     .antiAliasStrength = 70,
     .exposures = {{50000, 0}}, .whiteLevels = {{50000, 16383}}},
    {.cameras = {{LeicaD, "Leica D-LUX (Typ 109)"}},
     .baselineNoise = 300, .baselineSharpness = 133,
     .exposures = {{25000, -25}}, .whiteLevels = {{25000, 4095}}},
    {.cameras = {{LeicaM10, "LEICA M10"}, {LeicaM10D, "LEICA M10-D"}, {LeicaM10P, "LEICA M10-P"}},
     .antiAliasStrength = 0,
     .exposures = {{100, -78}, {50000, 0}}, .whiteLevels = {{20000, 15000}, {50000, 14000}}},
    {.cameras = {{LeicaDLux7, "Leica D-Lux 7"}},
     .baselineNoise = 300, .baselineSharpness = 133, .serialNumber = kExifSerialNumber,
     .exposures = {{25000, 25}}, .whiteLevels = {{25000, 4095}}},
    {.cameras = {{LeicaQ2, "LEICA Q2"}, {LeicaSL2, "LEICA SL2"}},
     .antiAliasStrength = 70, .serialNumber = kExifSerialNumber,
     .exposures = {{50, -51}, {50000, 0}}, .whiteLevels = {{50, 11500}, {50000, 16383}}},
    {.cameras = {{LeicaCL, "LEICA CL"}, {LeicaTL2, "LEICA TL2"}},
     .antiAliasStrength = 70, .serialNumber = kExifSerialNumber, .levelsFrom = BaseExpCalcType::kUsingExif,
     .exposures = {{50000, 0}}, .whiteLevels = {{50000, 16383}}},
    {.cameras = {{LeicaM10R, "LEICA M10-R"}},
     .antiAliasStrength = 0, .serialNumber = kExifSerialNumber, .levelsFrom = BaseExpCalcType::kUsingExif,
     .exposures = {{50000, 0}}, .whiteLevels = {{20000, 15000}, {50000, 14000}}},
    {.cameras = {{LeicaSL2S, "LEICA SL2-S"}},
     .antiAliasStrength = 70, .serialNumber = kExifSerialNumber,
     .exposures = {{50, -100}, {100000, 0}}, .whiteLevels = {{50, 9000}, {100000, 16383}}},
    {.cameras = {{LeicaM11, "LEICA M11"}},
     .antiAliasStrength = 0, .serialNumber = kExifSerialNumber,
     .exposures = {{50000, 0}}, .whiteLevels = {{50000, 16383}}},
    {.cameras = {{LeicaQ3, "LEICA Q3"}},
     .antiAliasStrength = 70,
     .exposures = {{50, -100}, {100000, 0}}, .whiteLevels = {{50, 8191}, {100000, 16383}}},
};
// clang-format on

}  // namespace

// Where the lowest ISO speed has a lower white level, its exposure is lower too, and the two
// entries should be changed together. LeicaQ3 at ISO 50 has a white level of 8191, half of the
// usual 16383, and an exposure of -100, one stop less. For LeicaCTyp112 only the white level
// varies: ISO 400 gives 3971, ISO 500 gives 3956 and ISO 12800 gives 3912.
std::span<const DngBodyData> GetLeicaDngData() { return kBodies; }
