#include "ImageIO/PreviewColors.h"

#include <Vyk/Color/Profiles/ColorManagementProfile.h>
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Query/IccTags.h>

#include "ImageIO/FaultyProfile.h"
#include "Metadata/Exif/TagPaths.h"

namespace Vyk
{

bool TellsItsColors(const VYKExif& preview)
{
    return preview.HasTag(Tags::kVykColorSpace) &&
           (preview.HasTag(Tags::kIccProfile) || preview.HasTag(Tags::kColorSpace));
}

bool SetColorsOfFile(VYKExif& fileExif, VYKImage& preview)
{
    using ID = VYKColorManagementProfileID;
    using Profile = VYKColorManagementProfile;
    const auto setDeducedProfile = [](VYKExif& exif, ID id) {
        return exif.SetTagValue(Tags::kVykColorSpace, static_cast<unsigned int>(id));
    };
    const std::optional<ID> id = DeduceICCProfileIDFromExif_NoDefault(fileExif);
    // The preview still tells nothing, for its file may itself be the preview of another one.
    if (!id) return setDeducedProfile(preview.GetExif(), ID::sRGB);
    if (!fileExif.HasTag(Tags::kVykColorSpace)) setDeducedProfile(fileExif, *id);
    const Profile::Pointer profile = Profile::Create_FromExif(fileExif, VYKColorManagementAPI_ID::LCMS);
    // The thumbnail of a gray or CMYK image may be an RGB image.
    if (!profile || !FitsPixels(profile, preview.GetSampleLayout()))
        return VYKExif_SetICCProfile_sRGB(&preview.GetExif());
    return profile->SetToVYKExif(preview.GetExif());
}

}  // namespace Vyk
