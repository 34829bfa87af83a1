/*
 * Describes two Parrot cameras to DNG files, with levels chosen by ISO speed.
 */
#include "Cameras/Dng/DngBodyData.h"

namespace
{

// clang-format off
constexpr DngBodyData kBodies[] = {
    {.cameras = {{ParrotAnafi, "Parrot Anafi"}},
     .exposures = {{800, 0}, {1201, 65}, {1600, 85}, {2509, 150}, {3200, 170}},
     .whiteLevels = {{3200, 16383}}},
    {.cameras = {{ParrotAnafiAi, "Parrot Anafi2"}},
     .serialNumber = kExifSerialNumber,
     .exposures = {{6400, 0}}, .whiteLevels = {{6400, 65472}}},
};
// clang-format on

}  // namespace

// The odd limits count: for ParrotAnafi, ISO 1200 gives 65 but ISO 1250 gives 85.
std::span<const DngBodyData> GetParrotDngData() { return kBodies; }
