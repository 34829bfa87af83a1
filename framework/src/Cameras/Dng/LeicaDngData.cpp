#include "Cameras/Dng/DngBodyData.h"

namespace
{

// clang-format off
constexpr DngBodyData kBodies[] = {
    {.bodies = {LeicaM9},
     .localizedName = kModelTag,
     .exposures = {{80, -150}, {2500, -50}}, .whiteLevels = {{2500, 16383}}},
    {.bodies = {LeicaM},
     .antiAliasStrength = 0,
     .exposures = {{6400, 0}}, .whiteLevels = {{6400, 15000}}},
    {.bodies = {LeicaXVarioTyp107, LeicaT},
     .antiAliasStrength = 70,
     .exposures = {{12500, 0}}, .whiteLevels = {{12500, 4095}}},
    {.bodies = {LeicaCTyp112},
     .baselineNoise = 300, .baselineSharpness = 133,
     .exposures = {{12800, -25}}, .whiteLevels = {{400, 3971}, {3200, 3956}, {6400, 3941}, {12800, 3912}}},
    {.bodies = {LeicaQ},
     .antiAliasStrength = 7,
     .exposures = {{50000, 0}}, .whiteLevels = {{50000, 16383}}},
    {.bodies = {LeicaSL},
     .antiAliasStrength = 70,
     .exposures = {{50000, 0}}, .whiteLevels = {{50000, 16383}}},
    {.bodies = {LeicaD},
     .baselineNoise = 300, .baselineSharpness = 133,
     .exposures = {{25000, -25}}, .whiteLevels = {{25000, 4095}}},
    {.bodies = {LeicaM10, LeicaM10D, LeicaM10P},
     .antiAliasStrength = 0,
     .exposures = {{100, -78}, {50000, 0}}, .whiteLevels = {{20000, 15000}, {50000, 14000}}},
    {.bodies = {LeicaDLux7},
     .baselineNoise = 300, .baselineSharpness = 133, .serialNumber = kExifSerialNumber,
     .exposures = {{25000, 25}}, .whiteLevels = {{25000, 4095}}},
    {.bodies = {LeicaQ2, LeicaSL2},
     .antiAliasStrength = 70, .serialNumber = kExifSerialNumber,
     .exposures = {{50, -51}, {50000, 0}}, .whiteLevels = {{50, 11500}, {50000, 16383}}},
    {.bodies = {LeicaCL, LeicaTL2},
     .antiAliasStrength = 70, .serialNumber = kExifSerialNumber, .levelsFrom = BaseExpCalcType::kUsingExif,
     .exposures = {{50000, 0}}, .whiteLevels = {{50000, 16383}}},
    {.bodies = {LeicaM10R},
     .antiAliasStrength = 0, .serialNumber = kExifSerialNumber, .levelsFrom = BaseExpCalcType::kUsingExif,
     .exposures = {{50000, 0}}, .whiteLevels = {{20000, 15000}, {50000, 14000}}},
    {.bodies = {LeicaSL2S},
     .antiAliasStrength = 70, .serialNumber = kExifSerialNumber,
     .exposures = {{50, -100}, {100000, 0}}, .whiteLevels = {{50, 9000}, {100000, 16383}}},
    {.bodies = {LeicaM11},
     .antiAliasStrength = 0, .serialNumber = kExifSerialNumber,
     .exposures = {{50000, 0}}, .whiteLevels = {{50000, 16383}}},
    {.bodies = {LeicaQ3},
     .antiAliasStrength = 70,
     .exposures = {{50, -100}, {100000, 0}}, .whiteLevels = {{50, 8191}, {100000, 16383}}},
};
// clang-format on

}  // namespace

std::span<const DngBodyData> GetLeicaDngData() { return kBodies; }
