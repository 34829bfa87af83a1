/*
 * Judges a profile by whether Little CMS can really build a transform with it. A profile for
 * reading must lead to both working spaces, AdobeRGB and VykWideGamut; one for exporting must be
 * reachable from both. CanTransform does the trial and throws the transform away.
 */
#include <Vyk/Color/Profiles/ColorManagementProfile.h>

#include "Color/Transforms/LcmsFormat.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <lcms2.h>

namespace
{

using ID = VYKColorManagementProfileID;

/// The layout to try the profile with; unknown for a profile that no layout fits.
Vyk::SampleLayout GetPlanarLayout(const VYKColorManagementProfile& profile)
{
    // Spaces other than RGB and CMYK get no layout, and CanTransform then refuses them.
    if (profile.IsRGBColorSpaceProfile()) return Vyk::kSampleLayoutRGB_Planar;
    if (profile.IsCMYKColorSpaceProfile()) return Vyk::kSampleLayoutCMYK_Planar;
    return Vyk::kSampleLayoutUnknown;
}

VYKColorManagementProfile::Pointer GetWorkingProfile(ID id)
{
    return VYKColorManagementProfile::Create_FromID(id, VYKColorManagementAPI_ID::LCMS);
}

}  // namespace

// Both pointers must be non-null. The order of the two matters, as the input is tested for reading
// and the output for exporting.
bool VYKColorManagementProfile::CanTransform(Pointer input, Pointer output)
{
    if (input->GetAPI_ID() != output->GetAPI_ID()) return false;
    // A profile paired with itself passes before its colour space or its support is looked at.
    if (input->IsSameAs(*output)) return true;

    const Vyk::SampleLayout inputLayout = GetPlanarLayout(*input);
    if (!inputLayout) return Vyk::FailFmt("{} - unsupported input color targetProfile type", VYK_FUNCTION);
    const Vyk::SampleLayout outputLayout = GetPlanarLayout(*output);
    if (!outputLayout) return Vyk::FailFmt("{} - unsupported output color targetProfile type", VYK_FUNCTION);
    // Declined without a message, unlike the other failures from here on.
    if (!input->IsSupportedForReadingData() || !output->IsSupportedForExportingData()) return false;
    // Nobody uses it, so it is neither optimized, which takes most of the time and memory, nor kept.
    const std::unique_ptr<void, decltype(&cmsDeleteTransform)> transform(
        cmsCreateTransform(
            input->GetCMSProfile(input->GetAPI_ID()), GetCMSImageType(Vyk::kSampleType8u, inputLayout),
            output->GetCMSProfile(output->GetAPI_ID()), GetCMSImageType(Vyk::kSampleType8u, outputLayout),
            INTENT_PERCEPTUAL, cmsFLAGS_NOOPTIMIZE | cmsFLAGS_NOCACHE),
        cmsDeleteTransform);
    return transform || Vyk::FailFmt("{} - failed creating LCMS transform", VYK_FUNCTION);
}

bool VYKColorManagementProfile::IsValidForReadingData(Pointer profile)
{
    // The cheap tests come first, so the trial transforms are built only for a profile that passes
    // them, and the second only if the first succeeds.
    return profile && profile->IsSupportedForReadingData() &&
           CanTransform(profile, GetWorkingProfile(ID::AdobeRGB)) &&
           CanTransform(profile, GetWorkingProfile(ID::VykWideGamut));
}

bool VYKColorManagementProfile::IsValidForExportingData(Pointer profile)
{
    // The profile is now the output, so the working spaces stand on the input side.
    return profile && profile->IsSupportedForExportingData() &&
           CanTransform(GetWorkingProfile(ID::AdobeRGB), profile) &&
           CanTransform(GetWorkingProfile(ID::VykWideGamut), profile);
}
