/*
 * Describes two Minolta bodies to DNG files; they differ only in their names, and the localized
 * name is a fixed text here, not the path of a tag.
 */
#include "Cameras/Dng/DngBodyData.h"

namespace
{

// clang-format off
constexpr DngBodyData kBodies[] = {
    {.cameras = {{MinoltaDynax7D, "Konica Minolta Maxxum 7D"}},
     .baselineNoise = 133, .baselineSharpness = 133, .localizedName = "Konica Minolta Dynax 7D",
     .exposures = {{3200, -50}}, .whiteLevels = {{3200, 4095}}},
    {.cameras = {{Minolta5D, "Konica Minolta Maxxum 5D"}},
     .baselineNoise = 133, .baselineSharpness = 133, .localizedName = "Konica Minolta Dynax 5D",
     .exposures = {{3200, -50}}, .whiteLevels = {{3200, 4095}}},
};
// clang-format on

}  // namespace

// One entry in each table makes the levels the same at every ISO speed.
std::span<const DngBodyData> GetMinoltaDngData() { return kBodies; }
