#pragma once

#include <Vyk/Foundation/Samples/SampleFormat.h>

#include <memory>

class VYKColorManagementProfile;
class VYKExif;

/// False for an RGB image with the profile of other colours, or with a damaged one. Programs that convert
/// photographs often leave the old profile in them.
bool FitsPixels(const std::shared_ptr<const VYKColorManagementProfile>& profile, Vyk::SampleLayout layout);

/// Puts sRGB in the place of an embedded profile that does not fit.
bool ReplaceFaultyProfile(VYKExif& exif, Vyk::SampleLayout layout);
