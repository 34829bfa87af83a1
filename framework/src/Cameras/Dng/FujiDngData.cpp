/*
 * Describes Fuji cameras to DNG files, with one row for the bodies that share their values. The
 * rows choose exposures and white levels by the ISO speed of the image. Each row has a single
 * white level, which serves every ISO speed, even where its entry ends at 3200 and the exposures
 * go on to 51200. Rows with equal exposures stay apart when another value differs: FujiXH2 and
 * FujiXT5 have the same exposures, but other calibrations and white levels of 16383 and 14353. A
 * single calibration entry serves both lights.
 */
#include "Cameras/Dng/DngBodyData.h"

namespace
{

// clang-format off
/// Exposures were measured for the X100, X-T3, X-T5, GFX 50R, GFX 50S and GFX 100. The other bodies borrow
/// those of the nearest of these.
constexpr DngBodyData kBodies[] = {
    {.bodies = {FujiX100},
     .baselineSharpness = 125,
     .exposures = {{1600, 0}, {3200, 100}, {6400, 200}}, .whiteLevels = {{6400, 4000}}},
    {.bodies = {FujiXA5, FujiXT100, FujiXT200},
     .baselineSharpness = 190,
     .exposures = {{12800, 7}}, .whiteLevels = {{12800, 16383}}},
    {.bodies = {FujiGFX50R},
     .baselineSharpness = 190, .serialNumber = kExifSerialNumber,
     .exposures = {{50, -101}, {200, -1}, {1250, 22}, {1600, 33}, {2000, 66}, {2500, 100}, {3200, 133},
                   {4000, 166}, {5000, 200}, {6400, 233}, {8000, 266}, {10000, 300}, {12800, 333},
                   {25600, 133}, {51200, 233}, {102400, 333}},
     .whiteLevels = {{102400, 16383}}},
    {.bodies = {FujiGFX50S},
     .baselineSharpness = 190, .serialNumber = kExifSerialNumber,
     .exposures = {{50, -101}, {160, -1}, {1250, 22}, {1600, 43}, {2000, 76}, {2500, 110}, {3200, 143},
                   {4000, 176}, {5000, 210}, {6400, 243}, {8000, 276}, {10000, 310}, {12800, 343},
                   {25600, 143}, {51200, 243}, {102400, 343}},
     .whiteLevels = {{102400, 16383}}},
    {.bodies = {FujiGFX100, FujiGFX100S, FujiGFX100II},
     .baselineSharpness = 133, .serialNumber = kExifSerialNumber,
     .exposures = {{50, -101}, {200, -1}, {12800, 22}, {25600, 55}, {51200, 155}, {102400, 255}},
     .whiteLevels = {{102400, 65535}}},
    {.bodies = {FujiXA7},
     .baselineSharpness = 190,
     .exposures = {{3200, 7}}, .whiteLevels = {{3200, 16383}}},
    {.bodies = {FujiXT3, FujiXT2, FujiXPro2, FujiXF10},
     .baselineSharpness = 190,
     .exposures = {{125, -93}, {12800, 7}, {25600, 36}, {51200, 136}}, .whiteLevels = {{3200, 16383}}},
    {.bodies = {FujiXE2, FujiXE2S, FujiXT10, FujiXPro1, FujiXM1, FujiXE1},
     .baselineSharpness = 190,
     .exposures = {{1600, 0}, {3200, 100}, {6400, 200}}, .whiteLevels = {{3200, 16383}}},
    {.bodies = {FujiXT30, FujiXE3, FujiXH1, FujiXT30II},
     .baselineSharpness = 190, .serialNumber = kExifSerialNumber,
     .exposures = {{125, -93}, {12800, 7}, {25600, 36}, {51200, 136}}, .whiteLevels = {{51200, 16383}}},
    {.bodies = {FujiXT4, FujiXPro3, FujiX100V, FujiXE4, FujiXS10, FujiXH2S, FujiXS20},
     .baselineSharpness = 110, .serialNumber = kExifSerialNumber,
     .exposures = {{125, -93}, {12800, 7}, {25600, 36}, {51200, 136}}, .whiteLevels = {{51200, 16383}}},
    {.bodies = {FujiXT20, FujiX100F},
     .baselineSharpness = 190, .serialNumber = kExifSerialNumber,
     .exposures = {{100, -93}, {12800, 7}, {25600, 36}, {51200, 136}}, .whiteLevels = {{51200, 16383}}},
    {.bodies = {FujiX70, FujiX100T, FujiXT1, FujiX100S},
     .baselineNoise = 300, .baselineSharpness = 125,
     .exposures = {{1600, 0}, {3200, 100}, {6400, 200}}, .whiteLevels = {{6400, 16383}}},
    {.bodies = {FujiGFX50SII},
     .baselineSharpness = 133, .serialNumber = kExifSerialNumber, .calibrations = {{9844, 10000, 9442}},
     .exposures = {{50, -101}, {200, -1}, {1250, 22}, {1600, 33}, {2000, 66}, {2500, 100}, {3200, 133},
                   {4000, 166}, {5000, 200}, {6400, 233}, {8000, 266}, {10000, 300}, {12800, 333},
                   {25600, 133}, {51200, 233}, {102400, 333}},
     .whiteLevels = {{102400, 16383}}},
    {.bodies = {FujiX20, FujiX30},
     .baselineNoise = 300, .baselineSharpness = 200,
     .exposures = {{100, -93}, {3200, 7}}, .whiteLevels = {{3200, 4094}}},
    {.bodies = {FujiXH2},
     .baselineSharpness = 110, .serialNumber = kExifSerialNumber, .calibrations = {{9375, 10000, 10122}},
     .exposures = {{100, -138}, {10000, -38}, {12800, -26}, {25600, 74}, {51200, 174}},
     .whiteLevels = {{51200, 16383}}},
    {.bodies = {FujiXT5},
     .baselineSharpness = 110, .serialNumber = kExifSerialNumber, .calibrations = {{9462, 10000, 10310}},
     .exposures = {{100, -138}, {10000, -38}, {12800, -26}, {25600, 74}, {51200, 174}},
     .whiteLevels = {{51200, 14353}}},
};
// clang-format on

}  // namespace

// The exposures don't always rise with the ISO speed, so the entries must stay in the order of
// their speeds and not of their values. For FujiGFX50R, ISO 12800 gives 333 but ISO 16000 falls
// into the next entry and gives 133. The limits matter as much as the values: ISO 200 gives -1 for
// FujiGFX50R, whose entry ends there, but 22 for FujiGFX50S, whose entry of -1 ends at 160. In the
// FujiXT3 row, ISO 125 gives -93 and ISO 160 already gives 7. A body moved to another row takes
// over all of that row's values.
std::span<const DngBodyData> GetFujiDngData() { return kBodies; }
