/*
 * Describes several phone bodies as constant data and hands them out as one span. The gain is the
 * part that can't be a constant: an entry points to a function that works it out from the metadata
 * of the image at hand. Bodies that behave alike share one block of settings.
 */
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/DNG/DngRenderingTags.h>

#include "Cameras/Bodies/BuiltInBodies.h"
#include "Cameras/IsoSpeed.h"

#include <algorithm>
#include <cmath>

namespace
{

template <int percent>
bool GetBaselineGain(const VYKExif& exif, float& gain)
{
    // Starts at 0, where the power of two is 1 and the gain is just the percentage. With 135
    // percent, an exposure of 1 gives 1.35 * 2 = 2.7.
    float exposure = 0;
    Vyk::GetDNGBaselineExposure(Vyk::DngPropertyID(exif), exposure);
    gain = percent / 100.0F * std::exp2(exposure);
    return true;
}

bool GetIPhoneSEGain(const VYKExif& exif, float& gain)
{
    // An unknown speed counts as 0 and is raised to 200, so the gain is at least 0.65. ISO 400
    // gives 1.3.
    gain = 0.65F * static_cast<float>(std::max(ReadIsoSpeed(exif).value_or(0), 200U)) / 200;
    return true;
}

constexpr CameraBodySettings kIPhoneX{.jpegCrop = {2, 2, 2, 2},
                                      .saturation = 32760,
                                      .coefficientRule = &GetBaselineGain<135>,
                                      .evBiasToFidelity = 0.2F,
                                      .mustBeProperlyLinearized = true};

constexpr CameraBodySettings kBodies[] = {
    {.type = AppleIPhoneSE,
     .name = "AppleIPhone SE",
     .colors = ColorTransition{3502, 4601},
     .jpegCrop = {4, 4, 2, 4},
     .coefficientRule = &GetIPhoneSEGain,
     .evBiasToFidelity = 0.75F,
     .mustBeProperlyLinearized = true},
    {.type = AppleIPhone7,
     .name = "AppleIPhone 7",
     .jpegCrop = {4, 4, 4, 4},
     .recordedCrop = CameraBodySettings::Ignored,
     .coefficientRule = &GetBaselineGain<169>,
     .evBiasToFidelity = -0.3F,
     .mustBeProperlyLinearized = true},
    {.type = AppleIPhone7Plus,
     .name = "AppleIPhone 7 Plus",
     .jpegCrop = {4, 4, 4, 4},
     .recordedCrop = CameraBodySettings::Ignored,
     .coefficientRule = &GetBaselineGain<169>,
     .mustBeProperlyLinearized = true},
    SameAs(kIPhoneX, AppleIPhone8, "iPhone X"),
    SameAs(kIPhoneX, AppleIPhone8Plus, "iPhone 8 Plus"),
    SameAs(kIPhoneX, AppleIPhoneX, "iPhone X"),
    SameAs(kIPhoneX, AppleIPhone11, "iPhone 11 Pro"),
    SameAs(kIPhoneX, AppleIPhone11Pro, "iPhone 11 Pro"),
    SameAs(kIPhoneX, AppleIPhone11ProMax, "iPhone 11 Pro"),
};

}  // namespace

// The table is static, so the span stays valid while the program runs.
std::span<const CameraBodySettings> GetAppleBodies() { return kBodies; }
