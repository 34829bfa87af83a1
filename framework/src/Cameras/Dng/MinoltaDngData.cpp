#include "Cameras/Dng/DngBodyData.h"

namespace
{

// clang-format off
constexpr DngBodyData kBodies[] = {
    {.bodies = {MinoltaDynax7D},
     .baselineNoise = 133, .baselineSharpness = 133, .localizedName = "Konica Minolta Dynax 7D",
     .exposures = {{3200, -50}}, .whiteLevels = {{3200, 4095}}},
    {.bodies = {Minolta5D},
     .baselineNoise = 133, .baselineSharpness = 133, .localizedName = "Konica Minolta Dynax 5D",
     .exposures = {{3200, -50}}, .whiteLevels = {{3200, 4095}}},
};
// clang-format on

}  // namespace

std::span<const DngBodyData> GetMinoltaDngData() { return kBodies; }
