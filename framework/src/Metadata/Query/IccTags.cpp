#include <Vyk/Color/Profiles/ColorManagementProfile.h>
#include <Vyk/Foundation/Values/ByteArray.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Query/IccTags.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/TagPaths.h"

#include <cstring>

namespace
{

using ID = VYKColorManagementProfileID;

constexpr VYKPropertyID kChromaticities[] = {Tags::kWhitePoint, Tags::kPrimaryChromaticities, Tags::kGamma};

bool SetColorSpace(VYKExif* exif, ExifColorSpace colorSpace)
{
    return VYKExif_SetTagValue(exif, Tags::kColorSpace, Vyk::Value(static_cast<int>(colorSpace)));
}

bool SetDeducedProfileID(VYKExif* exif, ID id)
{
    return VYKExif_SetTagValue(exif, Tags::kVykColorSpace, Vyk::Value(static_cast<unsigned int>(id)));
}

bool IsMarkedAsAdobeRGB(const VYKExif* exif)
{
    const VYKPropertyItem* index = nullptr;
    return VYKExif_GetPropertyItemReference(exif, Tags::kInteroperabilityIndex, &index) && index &&
           index->value && index->size >= 4 && std::memcmp(index->value, VYKExif::kInteropIndexR03, 4) == 0;
}

bool Fail(const std::string& function, const std::string& step)
{
    return Vyk::FailFmt("{}: failed to set {}.", function, step);
}

}  // namespace

VYKICCProfile VYKExif_GetICCProfileNoCopy(const VYKExif* exif)
{
    const VYKPropertyItem* item = nullptr;
    if (!exif || !VYKExif_GetPropertyItemReference(exif, Tags::kIccProfile, &item) || !item) return {};
    return {item->size, item->value};
}

bool VYKExif_SetICCProfile_sRGB(VYKExif* exif)
{
    if (!exif) return false;
    VYKExif_RemovePropertyItem(exif, Tags::kIccProfile, false);
    if (IsMarkedAsAdobeRGB(exif))
    {
        if (!VYKExif_SetTagValue(exif, Tags::kInteroperabilityIndex, Vyk::Value("R98")))
            return Fail(VYK_FUNCTION, "tag " + Tags::kInteroperabilityIndex.ToString());
        for (const VYKPropertyID& path : kChromaticities)
            VYKExif_RemovePropertyItem(exif, path, false);
    }
    if (!SetDeducedProfileID(exif, ID::sRGB))
        return Fail(VYK_FUNCTION, "tag " + Tags::kVykColorSpace.ToString());
    if (!SetColorSpace(exif, ExifColorSpace::sRGB))
        return Fail(VYK_FUNCTION, "tag " + Tags::kColorSpace.ToString());
    return true;
}

bool VYKExif_SetICCProfileOrSRGB(VYKExif* exif, const void* data, std::uint32_t size)
{
    if (!exif) return false;

    // Copied first: the bytes may be those of the profile that the next step removes.
    const bool hasBytes = data && size != 0;
    const Vyk::ByteArray bytes = hasBytes ? Vyk::ByteArray(data, static_cast<int>(size)) : Vyk::ByteArray();
    if (!VYKExif_SetICCProfile_sRGB(exif)) return Fail(VYK_FUNCTION, "embedded sRGB profile");
    if (!hasBytes) return false;
    if (!VYKExif_SetTagValue(exif, Tags::kIccProfile, Vyk::Value(bytes)))
        return Fail(VYK_FUNCTION, "ICC profile");
    if (!SetColorSpace(exif, ExifColorSpace::Uncalibrated)) return Fail(VYK_FUNCTION, "colorspace");
    return SetDeducedProfileID(exif, ID::Embedded) || Fail(VYK_FUNCTION, "color space tag");
}

bool VYKExif_SetICCProfile_adobeRGB(VYKExif* exif)
{
    if (!exif) return false;
    const auto [data, size] = Vyk::GetHardCodedICCProfile(ID::AdobeRGB);
    if (!VYKExif_SetICCProfileOrSRGB(exif, data, static_cast<std::uint32_t>(size)))
        return Fail(VYK_FUNCTION, "embedded AdobeRGB profile");
    if (!VYKExif_SetTagValue(exif, Tags::kInteroperabilityIndex, Vyk::Value(VYKExif::kInteropIndexR03)))
        return Fail(VYK_FUNCTION, "Interop index");
    return SetDeducedProfileID(exif, ID::AdobeRGB) || Fail(VYK_FUNCTION, "color space tag");
}
