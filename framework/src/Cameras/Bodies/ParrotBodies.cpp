/*
 * Keeps the Parrot bodies in one compile-time table and hands it out as a span over static
 * storage, while figures that change with ISO speed sit in step tables the entries refer to.
 */
#include "Cameras/Bodies/BuiltInBodies.h"

namespace
{

constexpr IsoStep kAnafiAiSaturation[] = {{640, 32736},  {800, 32733},  {1000, 30770},
                                          {1200, 21134}, {1600, 32734}, {2000, 29701}};
// Limits are inclusive: ISO 1200 falls in the 1599 step and gets 1.3, and speeds past 3199 get the
// 3.7 given in the Anafi entry.
constexpr IsoStep kAnafiFactors[] = {{1199, 1}, {1599, 1.3F}, {2499, 1.7F}, {3199, 3}};

constexpr CameraBodySettings kBodies[] = {
    {.type = ParrotAnafi,
     .name = "Anafi",
     .colors = ColorTransition{3500, 4650},
     .jpegCrop = {4, 4, 4, 4},
     .saturation = 32737,
     .coefficient = {kAnafiFactors, 3.7F, Unchanged{}},
     .evBiasToFidelity = 0.5F,
     .mustBeProperlyLinearized = true,
     .hasDngGainMapSupport = true},
    {.type = ParrotAnafiAi,
     .name = "ANAFI Ai",
     .colors = ColorTransition{3375, 4600},
     .jpegCrop = {4, 4, 4, 4},
     .saturation = {kAnafiAiSaturation, 32736, 32736},
     .evBiasToFidelity = 0.3F,
     .mustBeProperlyLinearized = true,
     .hasDngGainMapSupport = true},
};

}  // namespace

std::span<const CameraBodySettings> GetParrotBodies() { return kBodies; }
