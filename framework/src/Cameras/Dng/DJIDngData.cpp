#include "Cameras/Dng/DngBodyData.h"

namespace
{

// clang-format off
constexpr DngBodyData kBodies[] = {
    {.bodies = {DJIPhantom4, DJIMavicPro},
     .exposures = {{1600, 0}}, .whiteLevels = {{1600, 16383}}},
    {.bodies = {DJIPhantom4Pro},
     .exposures = {{12800, 0}}, .whiteLevels = {{12800, 65535}}},
    {.bodies = {DJIMavic2Pro},
     .exposures = {{1600, 0}, {3200, 100}, {6400, 200}, {12800, 300}}, .whiteLevels = {{12800, 65535}}},
    {.bodies = {DJIMavic2Zoom},
     .exposures = {{1600, 0}, {3200, 100}}, .whiteLevels = {{3200, 65520}}},
    {.bodies = {DJIMavicAir},
     .exposures = {{3200, 0}}, .whiteLevels = {{3200, 65535}}},
    {.bodies = {DJIMavicAir2},
     .serialNumber = kExifSerialNumber,
     .exposures = {{3200, -40}, {6400, -18}}, .whiteLevels = {{6400, 65472}}},
    {.bodies = {DJIAir2S},
     .serialNumber = kExifSerialNumber,
     .exposures = {{400, 0}, {800, 1}, {1600, 2}, {3200, 99}, {6400, 201}, {12800, 301}},
     .whiteLevels = {{12800, 65535}}},
    {.bodies = {DJIMini2, DJIMini2SE},
     .exposures = {{3200, -75}}, .whiteLevels = {{3200, 16383}}},
    {.bodies = {DJIMavic3, DJIMavic3E},
     .serialNumber = kExifSerialNumber,
     .exposures = {{1600, 0}, {3200, 100}, {6400, 200}}, .whiteLevels = {{6400, 65472}}},
    {.bodies = {DJIMini3Pro},
     .serialNumber = kExifSerialNumber,
     .exposures = {{800, 0}, {1600, 1}, {3200, 101}, {6400, 201}}, .whiteLevels = {{6400, 65472}}},
    {.bodies = {DJIMini3},
     .serialNumber = kExifSerialNumber,
     .exposures = {{1600, 0}, {3200, 100}}, .whiteLevels = {{3200, 16383}}},
    {.bodies = {DJIMavic3ProFC4370},
     .baselineSharpness = 150, .serialNumber = kExifSerialNumber,
     .exposures = {{3200, 0}, {6400, 16}}, .whiteLevels = {{6400, 65472}}},
    {.bodies = {DJIMavic3ProFC4382},
     .serialNumber = kExifSerialNumber,
     .exposures = {{800, 0}, {1600, 4}, {3200, 104}, {6400, 204}}, .whiteLevels = {{6400, 65472}}},
    {.bodies = {DJIAir3FC8282, DJIAir3FC8284, DJIMini4Pro},
     .serialNumber = kExifSerialNumber,
     .exposures = {{800, 0}, {1600, 3}, {3200, 103}, {6400, 203}}, .whiteLevels = {{6400, 65472}}},
};
// clang-format on

}  // namespace

std::span<const DngBodyData> GetDJIDngData() { return kBodies; }
