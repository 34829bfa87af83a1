/*
 * Describes two Lumia bodies in a compile-time settings table and hands it out as a read-only
 * span; one entry gets its gain from a function of the ISO value.
 */
#include "Cameras/Bodies/BuiltInBodies.h"
#include "Cameras/IsoSpeed.h"

namespace
{

bool GetLumia1520Gain(const VYKExif& exif, float& gain)
{
    const auto iso = static_cast<float>(ReadIsoSpeed(exif).value_or(0));
    // The two branches meet at ISO 800, where 800 * 0.00046875 + 0.625 = 1, and ISO 1600 gives
    // 1.375. A missing ISO arrives here as 0 and so gets gain 1.
    gain = iso < 800 ? 1 : iso * 0.00046875F + 0.625F;
    return true;
}

// Each factor is ISO / 1600, for example 4000 / 1600 = 2.5.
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
     .coefficientRule = &GetLumia1520Gain,
     .evBiasToFidelity = -0.6F,
     .variant = 2,
     .mustBeProperlyLinearized = true,
     .hasDngGainMapSupport = true},
};

}  // namespace

std::span<const CameraBodySettings> GetNokiaBodies() { return kBodies; }
