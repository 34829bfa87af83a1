/*
 * Describes two Nokia phones to DNG files, with a localized name given as the path of a tag.
 */
#include "Cameras/Dng/DngBodyData.h"

namespace
{

// clang-format off
constexpr DngBodyData kBodies[] = {
    {.cameras = {{NokiaLumia1020, "Nokia Lumia 1020"}},
     .baselineNoise = 150, .baselineSharpness = 133, .localizedName = kModelTag,
     .exposures = {{4000, -100}}, .whiteLevels = {{4000, 1023}}},
    {.cameras = {{NokiaLumia1520, "Nokia Lumia 1520"}},
     .localizedName = kModelTag,
     .exposures = {{4000, -100}}, .whiteLevels = {{4000, 1023}}},
};
// clang-format on

}  // namespace

// The single exposure of -100 is one stop down at every ISO speed.
std::span<const DngBodyData> GetNokiaDngData() { return kBodies; }
