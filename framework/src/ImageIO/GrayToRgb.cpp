/*
 * Turns an image with one gray plane into planar RGB, in place. The conversion keeps a copy of the
 * gray image, creates the RGB image in its stead, marks the metadata and then fills the planes. An
 * embedded gray profile leads through a colour transform to sRGB. Without one, or when that
 * transform fails, a plain pixel conversion does the work.
 */
#include "ImageIO/GrayToRgb.h"

#include <Vyk/Color/Profiles/ColorManagementProfile.h>
#include <Vyk/Color/Transforms/IccTransformCache.h>
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Query/IccTags.h>
#include <Vyk/PixelProcessing/Conversion/PixelConversion.h>

#include "Foundation/Log/FrameworkLog.h"
#include "ImageIO/SizeGuard.h"
#include "Metadata/Exif/TagPaths.h"

namespace
{

using Profile = VYKColorManagementProfile;

/// The gray profile in the file; null when there is none.
Profile::Pointer FindGrayProfile(const VYKExif& exif)
{
    // The profile is built only when the metadata tells of an embedded one. An embedded profile
    // for another colour space counts as none.
    if (ReadDeducedICCProfileIDFromExif(exif) != VYKColorManagementProfileID::Embedded) return nullptr;
    const Profile::Pointer profile = Profile::Create_FromExif(exif, VYKColorManagementAPI_ID::LCMS);
    return profile && profile->IsGrayColorSpaceProfile() ? profile : nullptr;
}

bool ConvertColors(const Profile::Pointer& grayProfile, const Vyk::PixelData& gray, Vyk::PixelData& rgb)
{
    const auto sRgb =
        Profile::Create_FromID(VYKColorManagementProfileID::sRGB, VYKColorManagementAPI_ID::LCMS);
    const auto transform = ICCTransformCache::GetTransform(
        {grayProfile, gray.SampleType(), gray.SampleLayout()}, {sRgb, rgb.SampleType(), rgb.SampleLayout()},
        RenderingIntent::Perceptual, VYKColorManagementTransform::CompensateBlackPoint::No);
    return transform && transform->Transform(gray, rgb);
}

}  // namespace

bool ConvertFromYToRGB(VYKImage& image)
{
    // Taken before the image is created anew below, because both conversions still read the gray
    // pixels from here.
    const VYKMemoryImage gray = image;
    VYKExif& exif = image.GetExif();
    // This has to come before the metadata gets its sRGB profile, which would otherwise be found
    // here instead of the gray one.
    const Profile::Pointer grayProfile = FindGrayProfile(exif);
    if (!Vyk::IsAcceptableImageSize(gray.GetWidth(), gray.GetHeight(), gray.GetSampleType(),
                                    Vyk::kSampleLayoutRGB_Planar) ||
        !VYKImage_Create(&image, gray.GetSize(), gray.GetSampleType(), Vyk::kSampleLayoutRGB_Planar, nullptr,
                         ""))
        return Vyk::FailFmt("ConvertFromYToRGB: failed creating RGB image");

    constexpr int kGrayscale = 1;
    if (!exif.SetTagValue(Tags::kVykIsMadeFromGray, kGrayscale) || !VYKExif_SetICCProfile_sRGB(&exif))
        return Vyk::FailFmt("ConvertFromYToRGB: failed copying and updating exif");

    const auto from = gray.GetPixelData();
    const auto to = image.GetPixelData();
    // A photograph opens also with a damaged profile.
    return (grayProfile && ConvertColors(grayProfile, *from, *to)) || Vyk::ConvertPixelData(*from, *to) ||
           Vyk::FailFmt("ConvertFromYToRGB: Failed copying channel pixel data");
}
