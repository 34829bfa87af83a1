#include "Cameras/Bodies/BuiltInBodies.h"

namespace
{

constexpr CameraBodySettings kIPhoneX{.jpegCrop = {2, 2, 2, 2},
                                      .saturation = 32760,
                                      .evBiasToFidelity = 0.2F,
                                      .mustBeProperlyLinearized = true};

constexpr CameraBodySettings kBodies[] = {
    {.type = AppleIPhoneSE,
     .name = "AppleIPhone SE",
     .colors = ColorTransition{3502, 4601},
     .jpegCrop = {4, 4, 2, 4},
     .evBiasToFidelity = 0.75F,
     .mustBeProperlyLinearized = true},
    {.type = AppleIPhone7,
     .name = "AppleIPhone 7",
     .jpegCrop = {4, 4, 4, 4},
     .recordedCrop = CameraBodySettings::Ignored,
     .evBiasToFidelity = -0.3F,
     .mustBeProperlyLinearized = true},
    {.type = AppleIPhone7Plus,
     .name = "AppleIPhone 7 Plus",
     .jpegCrop = {4, 4, 4, 4},
     .recordedCrop = CameraBodySettings::Ignored,
     .mustBeProperlyLinearized = true},
    SameAs(kIPhoneX, AppleIPhone8, "iPhone X"),
    SameAs(kIPhoneX, AppleIPhone8Plus, "iPhone 8 Plus"),
    SameAs(kIPhoneX, AppleIPhoneX, "iPhone X"),
    SameAs(kIPhoneX, AppleIPhone11, "iPhone 11 Pro"),
    SameAs(kIPhoneX, AppleIPhone11Pro, "iPhone 11 Pro"),
    SameAs(kIPhoneX, AppleIPhone11ProMax, "iPhone 11 Pro"),
};

}  // namespace

std::span<const CameraBodySettings> GetAppleBodies() { return kBodies; }
