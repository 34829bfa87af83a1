#include "Cameras/Bodies/BuiltInBodies.h"

namespace
{

constexpr IsoStep kLumia1020Factors[] = {{1600, 1}, {3200, 2}, {4000, 2.5F}};
constexpr IsoStep kLumia1520Saturation[] = {{100, 32697}};

constexpr CameraBodySettings kBodies[] = {
    {.type = NokiaLumia1020,
     .name = "Lumia 1020",
     .jpegCrop = {8, 2, 8, 2},
     .recordedCrop = CameraBodySettings::Ignored,
     .saturation = 32736,
     .coefficient = {kLumia1020Factors, 1, 1},
     .hasDngGainMapSupport = true},
    {.type = NokiaLumia1520,
     .name = "Lumia 1520",
     .jpegCrop = {3, 4, 3, 4},
     .recordedCrop = CameraBodySettings::Ignored,
     .saturation = {kLumia1520Saturation, 32736, 32736},
     .evBiasToFidelity = -0.6F,
     .variant = 2,
     .mustBeProperlyLinearized = true,
     .hasDngGainMapSupport = true},
};

}  // namespace

std::span<const CameraBodySettings> GetNokiaBodies() { return kBodies; }
