#include "Cameras/Dng/DngBodyData.h"

namespace
{

// clang-format off
constexpr DngBodyData kBodies[] = {
    {.bodies = {SamsungGX20},
     .exposures = {{6400, 100}}, .whiteLevels = {{6400, 4095}}},
    {.bodies = {SamsungNX10},
     .baselineNoise = 120, .baselineSharpness = 133, .localizedName = kModelTag,
     .exposures = {{800, 0}, {3200, 20}}, .whiteLevels = {{800, 3750}, {3200, 4095}}},
    {.bodies = {SamsungNX100},
     .baselineNoise = 120, .baselineSharpness = 133, .localizedName = kModelTag,
     .exposures = {{6400, 0}}, .whiteLevels = {{800, 3750}, {6400, 4095}}},
    {.bodies = {SamsungNX200},
     .baselineNoise = 120, .baselineSharpness = 133, .localizedName = kModelTag,
     .exposures = {{12800, -50}}, .whiteLevels = {{800, 3750}, {12800, 4095}}},
    {.bodies = {SamsungNX20, SamsungNX210, SamsungNX1000, SamsungNX1100},
     .baselineNoise = 150, .baselineSharpness = 133,
     .exposures = {{12800, -50}}, .whiteLevels = {{800, 3750}, {12800, 4095}}},
    {.bodies = {SamsungNX11},
     .baselineNoise = 120, .baselineSharpness = 133, .localizedName = kModelTag,
     .exposures = {{1250, 0}, {3200, 20}}, .whiteLevels = {{800, 3750}, {3200, 4095}}},
    {.bodies = {SamsungEX2},
     .baselineNoise = 300, .baselineSharpness = 133, .localizedName = kModelTag,
     .exposures = {{3200, -25}}, .whiteLevels = {{3200, 4095}}},
    {.bodies = {SamsungNX300, SamsungNX2000, SamsungNX30},
     .baselineNoise = 150, .baselineSharpness = 133,
     .exposures = {{25600, 0}}, .whiteLevels = {{25600, 4095}}},
    {.bodies = {SamsungEX1},
     .baselineNoise = 320, .baselineSharpness = 133, .localizedName = kModelTag,
     .exposures = {{3200, -50}}, .whiteLevels = {{3200, 15600}}},
    {.bodies = {SamsungNX1, SamsungNX500},
     .baselineNoise = 150, .baselineSharpness = 133,
     .exposures = {{51200, -10}}, .whiteLevels = {{51200, 16100}}},
};
// clang-format on

}  // namespace

std::span<const DngBodyData> GetSamsungDngData() { return kBodies; }
