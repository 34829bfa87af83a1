/*
 * Describes two Sigma bodies to DNG files, with exposures chosen by ISO speed and one white level
 * for all speeds.
 */
#include "Cameras/Dng/DngBodyData.h"

namespace
{

// clang-format off
constexpr DngBodyData kBodies[] = {
    {.cameras = {{SigmaFPL, "SIGMA fp L"}},
     .baselineSharpness = 130, .serialNumber = kExifSerialNumber,
     .exposures = {{6, 26}, {8, 58}, {10, 94}, {12, 26}, {16, 58}, {20, 94}, {25, 26}, {32, 58}, {40, 94},
                   {50, 26}, {64, 58}, {80, 94}, {100, 26}, {125, 58}, {400, 94}, {102400, 100}},
     .whiteLevels = {{102400, 16383}}},
    {.cameras = {{SigmaFP, "SIGMA fp"}},
     .serialNumber = kExifSerialNumber,
     .exposures = {{6, 0}, {8, 32}, {10, 68}, {12, 0}, {16, 32}, {20, 68}, {25, 0}, {32, 32}, {40, 68},
                   {50, 0}, {64, 32}, {80, 68}, {100, 0}, {125, 32}, {160, 68}, {320, 100}, {400, 68},
                   {500, 32}, {640, 0}, {800, 32}, {1000, 68}, {102400, 100}},
     .whiteLevels = {{102400, 16383}}},
};
// clang-format on

}  // namespace

// The exposures go up and down, so the entries must stay in order of ISO speed. For SigmaFP, ISO
// 320 gives 100, ISO 640 gives 0 and ISO 1250 gives 100 again.
std::span<const DngBodyData> GetSigmaDngData() { return kBodies; }
