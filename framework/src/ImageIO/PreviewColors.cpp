#include "ImageIO/PreviewColors.h"

#include <Vyk/Color/Profiles/ColorManagementProfile.h>
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Query/IccTags.h>

namespace Vyk
{

namespace
{

constexpr VYKPropertyID kDeducedProfile{9, 9};

}  // namespace

bool TellsItsColors(const VYKExif& preview)
{
    constexpr VYKPropertyID kProfile{0, 34675}, kColorSpace{0, 34665, 40961};
    return preview.HasTag(kDeducedProfile) && (preview.HasTag(kProfile) || preview.HasTag(kColorSpace));
}

bool SetColorsOfFile(VYKExif& fileExif, VYKImage& preview)
{
    using Profile = VYKColorManagementProfile;
    if (!fileExif.HasTag(kDeducedProfile))
        fileExif.SetTagValue(kDeducedProfile,
                             static_cast<unsigned int>(DeduceICCProfileIDFromExif(fileExif)));
    const Profile::Pointer profile = Profile::Create_FromExif(fileExif, VYKColorManagementAPI_ID::LCMS);
    // The thumbnail of a gray or CMYK image may be an RGB image.
    const bool isRGB = GetPlanarSampleLayout(preview.GetSampleLayout()) == kSampleLayoutRGB_Planar;
    if (!profile || (isRGB && !profile->IsRGBColorSpaceProfile()))
        return VYKExif_SetICCProfile_sRGB(&preview.GetExif());
    return profile->SetToVYKExif(preview.GetExif());
}

}  // namespace Vyk
