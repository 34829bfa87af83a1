/*
 * Describes Samsung cameras to DNG files, with one row for the bodies that share their values. The
 * rows choose exposures and white levels by the ISO speed of the image. Several have a lower white
 * level up to ISO 800: there it is 3750, and from the next speed on 4095. Model texts are matched
 * letter by letter, so the capitals of "SAMSUNG GX20" and the last letter of "Samsung EX2F"
 * matter.
 */
#include "Cameras/Dng/DngBodyData.h"

namespace
{

// clang-format off
constexpr DngBodyData kBodies[] = {
    {.cameras = {{SamsungGX20, "SAMSUNG GX20"}},
     .exposures = {{6400, 100}}, .whiteLevels = {{6400, 4095}}},
    {.cameras = {{SamsungNX10, "Samsung NX10"}},
     .baselineNoise = 120, .baselineSharpness = 133, .localizedName = kModelTag,
     .exposures = {{800, 0}, {3200, 20}}, .whiteLevels = {{800, 3750}, {3200, 4095}}},
    {.cameras = {{SamsungNX100, "Samsung NX100"}},
     .baselineNoise = 120, .baselineSharpness = 133, .localizedName = kModelTag,
     .exposures = {{6400, 0}}, .whiteLevels = {{800, 3750}, {6400, 4095}}},
    {.cameras = {{SamsungNX200, "Samsung NX200"}},
     .baselineNoise = 120, .baselineSharpness = 133, .localizedName = kModelTag,
     .exposures = {{12800, -50}}, .whiteLevels = {{800, 3750}, {12800, 4095}}},
    {.cameras = {{SamsungNX20, "Samsung NX20"}, {SamsungNX210, "Samsung NX210"},
                 {SamsungNX1000, "Samsung NX1000"}, {SamsungNX1100, "Samsung NX1100"}},
     .baselineNoise = 150, .baselineSharpness = 133,
     .exposures = {{12800, -50}}, .whiteLevels = {{800, 3750}, {12800, 4095}}},
    {.cameras = {{SamsungNX11, "Samsung NX11"}},
     .baselineNoise = 120, .baselineSharpness = 133, .localizedName = kModelTag,
     .exposures = {{1250, 0}, {3200, 20}}, .whiteLevels = {{800, 3750}, {3200, 4095}}},
    {.cameras = {{SamsungEX2, "Samsung EX2F"}},
     .baselineNoise = 300, .baselineSharpness = 133, .localizedName = kModelTag,
     .exposures = {{3200, -25}}, .whiteLevels = {{3200, 4095}}},
    {.cameras = {{SamsungNX300, "Samsung NX300"}, {SamsungNX2000, "Samsung NX2000"},
                 {SamsungNX30, "Samsung NX30"}},
     .baselineNoise = 150, .baselineSharpness = 133,
     .exposures = {{25600, 0}}, .whiteLevels = {{25600, 4095}}},
    {.cameras = {{SamsungEX1, "Samsung EX1"}},
     .baselineNoise = 320, .baselineSharpness = 133, .localizedName = kModelTag,
     .exposures = {{3200, -50}}, .whiteLevels = {{3200, 15600}}},
    {.cameras = {{SamsungNX1, "Samsung NX1"}, {SamsungNX500, "Samsung NX500"}},
     .baselineNoise = 150, .baselineSharpness = 133,
     .exposures = {{51200, -10}}, .whiteLevels = {{51200, 16100}}},
};
// clang-format on

}  // namespace

// The two tables of a row may change at different speeds. For SamsungNX11, ISO 800 gives an
// exposure of 0 with 3750, ISO 1000 still 0 but with 4095, and ISO 1600 gives 20 with 4095.
std::span<const DngBodyData> GetSamsungDngData() { return kBodies; }
