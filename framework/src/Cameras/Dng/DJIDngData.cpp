/*
 * Describes DJI cameras to DNG files, with one row for the bodies that share their values. The
 * rows keep the default source of levels, so the exposure and white level are picked by the ISO
 * speed of the image. Each row has a single white level, which thus serves every ISO speed, but an
 * image without an ISO speed gets none. DJIMavic3 and DJIMavic3E share one model text, so a search
 * by that text finds DJIMavic3, and swapping the two would change the answer.
 */
#include "Cameras/Dng/DngBodyData.h"

namespace
{

// clang-format off
constexpr DngBodyData kBodies[] = {
    {.cameras = {{DJIPhantom4, "FC330"}, {DJIMavicPro, "FC220"}},
     .exposures = {{1600, 0}}, .whiteLevels = {{1600, 16383}}},
    {.cameras = {{DJIPhantom4Pro, "FC6310"}},
     .exposures = {{12800, 0}}, .whiteLevels = {{12800, 65535}}},
    {.cameras = {{DJIMavic2Pro, "Hasselblad L1D-20c"}},
     .exposures = {{1600, 0}, {3200, 100}, {6400, 200}, {12800, 300}}, .whiteLevels = {{12800, 65535}}},
    {.cameras = {{DJIMavic2Zoom, "DJI FC2204"}},
     .exposures = {{1600, 0}, {3200, 100}}, .whiteLevels = {{3200, 65520}}},
    {.cameras = {{DJIMavicAir, "FC2103"}},
     .exposures = {{3200, 0}}, .whiteLevels = {{3200, 65535}}},
    {.cameras = {{DJIMavicAir2, "DJI FC3170"}},
     .serialNumber = kExifSerialNumber,
     .exposures = {{3200, -40}, {6400, -18}}, .whiteLevels = {{6400, 65472}}},
    {.cameras = {{DJIAir2S, "DJI FC3411"}},
     .serialNumber = kExifSerialNumber,
     .exposures = {{400, 0}, {800, 1}, {1600, 2}, {3200, 99}, {6400, 201}, {12800, 301}},
     .whiteLevels = {{12800, 65535}}},
    {.cameras = {{DJIMini2, "FC7303"}, {DJIMini2SE, "FC7503"}},
     .exposures = {{3200, -75}}, .whiteLevels = {{3200, 16383}}},
    {.cameras = {{DJIMavic3, "Hasselblad L2D-20c"}, {DJIMavic3E, "Hasselblad L2D-20c"}},
     .serialNumber = kExifSerialNumber,
     .exposures = {{1600, 0}, {3200, 100}, {6400, 200}}, .whiteLevels = {{6400, 65472}}},
    {.cameras = {{DJIMini3Pro, "DJI FC3582"}},
     .serialNumber = kExifSerialNumber,
     .exposures = {{800, 0}, {1600, 1}, {3200, 101}, {6400, 201}}, .whiteLevels = {{6400, 65472}}},
    {.cameras = {{DJIMini3, "FC3682"}},
     .serialNumber = kExifSerialNumber,
     .exposures = {{1600, 0}, {3200, 100}}, .whiteLevels = {{3200, 16383}}},
    {.cameras = {{DJIMavic3ProFC4370, "DJI FC4370 Mavic3Pro"}},
     .baselineSharpness = 150, .serialNumber = kExifSerialNumber,
     .exposures = {{3200, 0}, {6400, 16}}, .whiteLevels = {{6400, 65472}}},
    {.cameras = {{DJIMavic3ProFC4382, "DJI FC4382 Mavic3Pro"}},
     .serialNumber = kExifSerialNumber,
     .exposures = {{800, 0}, {1600, 4}, {3200, 104}, {6400, 204}}, .whiteLevels = {{6400, 65472}}},
    {.cameras = {{DJIAir3FC8282, "DJI FC8282 Air3"}, {DJIAir3FC8284, "DJI FC8284 Air3"},
                 {DJIMini4Pro, "DJI FC8482 Mini4 Pro"}},
     .serialNumber = kExifSerialNumber,
     .exposures = {{800, 0}, {1600, 3}, {3200, 103}, {6400, 203}}, .whiteLevels = {{6400, 65472}}},
};
// clang-format on

}  // namespace

// With the DJIMavic2Pro row, ISO 100 takes the first entry, 0, and ISO 3200 takes 100, which is
// one stop. ISO 25600 lies above the last entry and still takes its 300, or three stops.
std::span<const DngBodyData> GetDJIDngData() { return kBodies; }
