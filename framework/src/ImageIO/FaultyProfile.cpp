/*
 * Finds embedded colour profiles that cannot serve the pixels and puts sRGB in their place.
 * ReplaceFaultyProfile leaves other kinds of profile alone, compares the description with one
 * known faulty profile and otherwise asks FitsPixels, which judges only RGB layouts.
 */
#include "ImageIO/FaultyProfile.h"

#include <Vyk/Color/Profiles/ColorManagementProfile.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Metadata/Query/IccTags.h>

#include "Foundation/Log/FrameworkLog.h"

#include <algorithm>
#include <array>

namespace
{

using Profile = VYKColorManagementProfile;

constexpr std::array kRGBLayouts{Vyk::kSampleLayoutRGB_Planar, Vyk::kSampleLayoutRGB_Interlaced,
                                 Vyk::kSampleLayoutRGBA_Planar, Vyk::kSampleLayoutRGBA_Interlaced};

/// The program of a scanner embeds it in all images.
constexpr const char* kFaultyProfile = "EPSON  Gray - Gamma 1.8";

}  // namespace

bool FitsPixels(const Profile::Pointer& profile, Vyk::SampleLayout layout)
{
    if (std::ranges::find(kRGBLayouts, layout) == kRGBLayouts.end()) return true;
    if (!profile->IsRGBColorSpaceProfile()) return false;
    // Without the framework object nobody can convert the colours.
    return !Vyk::ScopedFramework::GetInstance() ||
           Profile::CanTransform(profile, Profile::Create_FromID(VYKColorManagementProfileID::sRGB,
                                                                 VYKColorManagementAPI_ID::LCMS));
}

bool ReplaceFaultyProfile(VYKExif& exif, Vyk::SampleLayout layout)
{
    if (ReadDeducedICCProfileIDFromExif(exif) != VYKColorManagementProfileID::Embedded) return true;
    const auto profile = Profile::Create_FromExif(exif, VYKColorManagementAPI_ID::LCMS);
    // A profile that cannot be created stays as it is. The description is compared first, so the
    // known faulty profile is replaced for every layout, even those that FitsPixels lets pass.
    if (!profile || (profile->GetDescription() != kFaultyProfile && FitsPixels(profile, layout))) return true;
    Vyk::LogWarningFmt("Something wrong with the colorProfile: \"{}\", we will use sRGB instead",
                       profile->GetDescription());
    // False means that sRGB could not be set. Having nothing to replace counts as success.
    return VYKExif_SetICCProfile_sRGB(&exif);
}
