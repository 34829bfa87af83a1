/*
 * Finds the DNG number for the colours of a preview by comparing its profile with a few known
 * ones. A profile matches if it is the same as a known one, or if a handful of test colours come
 * through a transform between the two nearly unchanged. The first match wins, and a missing or
 * unmatched profile gives Unknown.
 */
#include "ImageIO/Dng/PreviewColorSpace.h"

#include <Vyk/Color/Profiles/ColorManagementProfile.h>
#include <Vyk/Color/Profiles/ColorSpace.h>
#include <Vyk/Color/Transforms/IccTransformCache.h>
#include <Vyk/Core/Pixels/PixelData.h>

#include <algorithm>
#include <array>
#include <cstdlib>

namespace Vyk
{

namespace
{

using Profile = VYKColorManagementProfile;

/// Whether both make nearly the same colours of the same samples.
bool LookAlike(const Profile::Pointer& profile, const Profile::Pointer& known)
{
    // In steps of 8-bit samples, for each channel: 200 may become 203 but not 204.
    constexpr int kTolerance = 3;
    constexpr auto kType = kSampleType8u;
    constexpr auto kRgb = kSampleLayoutRGB_Interlaced;
    const bool isGray = profile->IsGrayColorSpaceProfile();
    if (!isGray && !profile->IsRGBColorSpaceProfile()) return false;
    const auto transform = ICCTransformCache::GetTransform(
        {profile, kType, isGray ? kSampleLayoutY : kRgb}, {known, kType, kRgb},
        RenderingIntent::RelativeColorimetric, VYKColorManagementTransform::CompensateBlackPoint::No);
    using Color = std::array<std::uint8_t, 3>;
    constexpr Color kColors[] = {{200, 100, 100}, {100, 200, 100}, {100, 100, 200}, {60, 60, 60}};
    // Dark, middle and light, to test the tone curve. The three samples are equal because a gray
    // input reads only the first, while the RGB output is compared with all three.
    constexpr Color kGrays[] = {{40, 40, 40}, {100, 100, 100}, {200, 200, 200}};
    const auto isKept = [&](const Color& color) {
        Color input = color;
        Color output{};
        void* inputPlane = input.data();
        void* outputPlane = output.data();
        const auto from =
            PixelData::CreateNoOwnership(&inputPlane, 1, kType, isGray ? kSampleLayoutY : kRgb, 1, 1, 3);
        const auto to = PixelData::CreateNoOwnership(&outputPlane, 1, kType, kRgb, 1, 1, 3);
        return from && to && transform->Transform(*from, *to) &&
               std::ranges::equal(color, output, [](int a, int b) { return std::abs(a - b) <= kTolerance; });
    };
    // Without a transform nothing can be compared, which counts as no match.
    return transform && (isGray ? std::ranges::all_of(kGrays, isKept) : std::ranges::all_of(kColors, isKept));
}

}  // namespace

PreviewColorSpace FindPreviewColorSpace(const ColorSpace& colorSpace)
{
    using ID = VYKColorManagementProfileID;
    const Profile::Pointer profile = colorSpace.GetVYKColorManagementProfile();
    if (!profile) return PreviewColorSpace::Unknown;
    const auto looksLike = [&](ID id) {
        const Profile::Pointer known = Profile::Create_FromID(id, VYKColorManagementAPI_ID::LCMS);
        // The cheaper test for identity comes first and spares the transform.
        return profile->IsSameAs(*known) || LookAlike(profile, known);
    };
    // The gray of Adobe RGB has a gamma of 2.2.
    if (profile->IsGrayColorSpaceProfile())
        return looksLike(ID::AdobeRGB) ? PreviewColorSpace::GrayGamma22 : PreviewColorSpace::Unknown;
    if (looksLike(ID::sRGB)) return PreviewColorSpace::sRGB;
    if (looksLike(ID::AdobeRGB)) return PreviewColorSpace::AdobeRGB;
    return looksLike(ID::ProPhotoRGB) ? PreviewColorSpace::ProPhotoRGB : PreviewColorSpace::Unknown;
}

}  // namespace Vyk
