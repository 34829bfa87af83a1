#include "Cameras/Dng/DngBodyData.h"

namespace
{

// clang-format off
constexpr DngBodyData kBodies[] = {
    {.bodies = {HasselbladX1D},
     .antiAliasStrength = 0, .hasSecondColorMatrix = false,
     .exposures = {{1600, 16}, {6400, 116}, {12800, 216}, {25600, 316}}, .whiteLevels = {{25600, 65535}}},
    {.bodies = {HasselbladX1DMk2},
     .antiAliasStrength = 0,
     .exposures = {{3200, 16}, {6400, 116}, {12800, 216}, {25600, 316}}, .whiteLevels = {{25600, 65535}}},
    {.bodies = {HasselbladX2D100c},
     .baselineSharpness = 150, .antiAliasStrength = 0,
     .exposures = {{12800, -25}, {25600, 100}}, .whiteLevels = {{25600, 65535}}},
};
// clang-format on

}  // namespace

std::span<const DngBodyData> GetHasselbladDngData() { return kBodies; }
