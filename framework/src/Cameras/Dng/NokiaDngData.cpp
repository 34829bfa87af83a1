#include "Cameras/Dng/DngBodyData.h"

namespace
{

// clang-format off
constexpr DngBodyData kBodies[] = {
    {.bodies = {NokiaLumia1020},
     .baselineNoise = 150, .baselineSharpness = 133, .localizedName = kModelTag,
     .exposures = {{4000, -100}}, .whiteLevels = {{4000, 1023}}},
    {.bodies = {NokiaLumia1520},
     .localizedName = kModelTag,
     .exposures = {{4000, -100}}, .whiteLevels = {{4000, 1023}}},
};
// clang-format on

}  // namespace

std::span<const DngBodyData> GetNokiaDngData() { return kBodies; }
