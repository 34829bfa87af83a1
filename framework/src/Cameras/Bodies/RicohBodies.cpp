/*
 * Lists the Ricoh bodies in a compile-time table and returns it as a span, with the bodies that
 * differ just in type and name made from one shared template.
 */
#include "Cameras/Bodies/BuiltInBodies.h"

namespace
{

constexpr IsoStep kGRSaturation[] = {{100, 32760}};

// Has no type or name, so it describes no body until SameAs supplies both; a change here reaches
// the GR III and the GR IIIx.
constexpr CameraBodySettings kGRIII{.jpegCrop = {68, 40, 44, 24},
                                    .saturation = 32504,
                                    .evBiasToFidelity = 0.1F,
                                    .mustBeProperlyLinearized = true};

constexpr CameraBodySettings kBodies[] = {
    {.type = RicohGR,
     .name = "Ricoh GR            ",
     .jpegCrop = {8, 8, 24, 8},
     .saturation = {kGRSaturation, 32753, 32760},
     .evBiasToFidelity = 0.05F},
    {.type = RicohGRII,
     .name = "Ricoh GR II            ",
     .jpegCrop = {8, 8, 24, 8},
     .saturation = {kGRSaturation, 32753, 32760},
     .evBiasToFidelity = 0.05F,
     .mustBeProperlyLinearized = true},
    SameAs(kGRIII, RicohGRIII, "RICOH GR III       "),
    SameAs(kGRIII, RicohGRIIIx, "RICOH GR IIIx"),
};

}  // namespace

std::span<const CameraBodySettings> GetRicohBodies() { return kBodies; }
