/*
 * Describes three Hasselblad bodies to DNG files, with levels chosen by ISO speed. The first two
 * share one model text, so a search by it finds HasselbladX1D.
 */
#include "Cameras/Dng/DngBodyData.h"

namespace
{

// clang-format off
constexpr DngBodyData kBodies[] = {
    {.cameras = {{HasselbladX1D, "Hasselblad 50-15-Coated5"}},
     .antiAliasStrength = 0, .hasSecondColorMatrix = false,
     .exposures = {{1600, 16}, {6400, 116}, {12800, 216}, {25600, 316}}, .whiteLevels = {{25600, 65535}}},
    {.cameras = {{HasselbladX1DMk2, "Hasselblad 50-15-Coated5"}},
     .antiAliasStrength = 0,
     .exposures = {{3200, 16}, {6400, 116}, {12800, 216}, {25600, 316}}, .whiteLevels = {{25600, 65535}}},
    {.cameras = {{HasselbladX2D100c, "Hasselblad 100-20-Coated6"}},
     .baselineSharpness = 150, .antiAliasStrength = 0,
     .exposures = {{12800, -25}, {25600, 100}}, .whiteLevels = {{25600, 65535}}},
};
// clang-format on

}  // namespace

// At ISO 3200 HasselbladX1D gets 116 but HasselbladX1DMk2 gets 16, so their rows can't be merged.
std::span<const DngBodyData> GetHasselbladDngData() { return kBodies; }
