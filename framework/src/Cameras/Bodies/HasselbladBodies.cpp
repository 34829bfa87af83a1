/*
 * Holds the settings of three Hasselblad bodies as constants, with their gain and saturation by
 * ISO speed, and returns them as a span over static storage.
 */
#include "Cameras/Bodies/BuiltInBodies.h"

namespace
{

// ISO 3200 lies in the step for 6400 and gives 2.23; above 25600 the gain is 1.
constexpr IsoStep kX1DFactors[] = {{1600, 1.12F}, {6400, 2.23F}, {12800, 4.47F}, {25600, 8.94F}};
constexpr IsoStep kX2DSaturation[] = {{12800, 32766}};
// The FujiGFX-style limits end one below the next speed, so ISO 6400 already gives 2. The
// HasselbladX1DMk2 row of kIsoFactors repeats these steps and the 8 above them.
constexpr IsoStep kX1DMk2Factors[] = {{6399, 1}, {12799, 2}, {25599, 4}};
constexpr IsoStep kX2D100cFactors[] = {{25599, 1}};

constexpr CameraBodySettings kBodies[] = {
    {.type = HasselbladX1D,
     .name = "Hasselblad X1D",
     .jpegCrop = {50, 100, 62, 4},
     .coefficient = {kX1DFactors, 1, 1},
     .evBiasToFidelity = 0.55F,
     .referenceNumber = 66,
     .mustBeProperlyLinearized = true},
    {.type = HasselbladX1DMk2,
     .name = "X1D II 50C",
     .colors = ColorTransition{3450, 4600},
     .jpegCrop = {50, 100, 62, 4},
     .coefficient = {kX1DMk2Factors, 8, Unchanged{}},
     .evBiasToFidelity = 0.55F,
     .referenceNumber = 66,
     .mustBeProperlyLinearized = true},
    {.type = HasselbladX2D100c,
     .name = "X2D 100C",
     .colors = ColorTransition{3325, 4650},
     .saturation = {kX2DSaturation, 32765, 32766},
     .coefficient = {kX2D100cFactors, 1.5F, Unchanged{}},
     .evBiasToFidelity = 0.5F,
     .referenceNumber = 66,
     .mustBeProperlyLinearized = true},
};

}  // namespace

std::span<const CameraBodySettings> GetHasselbladBodies() { return kBodies; }
