#include "Metadata/DNG/DngXmpSettings.h"

#include <Vyk/Metadata/DNG/XmpWhiteLevels.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"

#include <algorithm>

namespace Vyk
{

namespace
{

using XmpNamespace::kCrs;
using XmpNamespace::kVyk;

constexpr const char* kName = "SetXMPTags";

bool CheckSet(bool isSet, const URI& ns, const std::string& path)
{
    return isSet || FailFmt("{}: Failed setting tag {} in the namespace {} of xmp data", kName, path, ns);
}

bool Set(XmpMeta& xmp, const URI& ns, const std::string& path, const Value& value)
{
    return CheckSet(xmp.SetProperty(ns, path, value), ns, path);
}

bool Delete(XmpMeta& xmp, const URI& ns, const char* path)
{
    return xmp.DeleteProperty(ns, path) ||
           FailFmt("{}: Failed deleting tag {} in the namespace {} of xmp data", kName, path, ns);
}

bool SwitchOffCorrections(XmpMeta& xmp)
{
    for (const char* path : {"LensProfileEnable", "AutoLateralCA"})
        if (xmp.DoesPropertyExist(kCrs, path) && !Set(xmp, kCrs, path, 0)) return false;
    for (const char* path : {"ColorNoiseReduction", "LuminanceSmoothing", "Sharpness"})
        if (!Set(xmp, kCrs, path, 0)) return false;
    return Set(xmp, kCrs, "AlreadyApplied", false) && Set(xmp, kCrs, "ProcessVersion", "11.0");
}

/// Only the figures that somebody chose stay.
bool ResetWhiteBalance(XmpMeta& xmp)
{
    Value mode = "";
    if (xmp.DoesPropertyExist(kCrs, "WhiteBalance") &&
        !xmp.GetProperty(kCrs, "WhiteBalance", ValueType::String, mode))
        return FailFmt("{}: Failed setting tag crs:WhiteBalance from xmp data", kName);
    return mode.AsString() == "Custom" || (Delete(xmp, kCrs, "Temperature") && Delete(xmp, kCrs, "Tint"));
}

bool SetRating(XmpMeta& xmp, const VYKExif& exif)
{
    // That of a sidecar is newer than the camera's.
    if (xmp.DoesPropertyExist(XmpNamespace::kXmp, "Rating")) return true;
    const Value rating = exif.GetTagValue(Tags::kRating);
    return !rating.IsValid() || xmp.SetProperty(XmpNamespace::kXmp, "Rating", rating) ||
           FailFmt("{}: Failed to set XMP Rating.", kName);
}

bool SetWhiteLevels(XmpMeta& xmp, int whiteLevel, std::optional<int> adobeWhiteLevel)
{
    // The level of an earlier save would darken the image when it is loaded.
    constexpr const char* kPath = "AdobeWhiteLevel";
    return Set(xmp, kVyk, "WhiteLevel", whiteLevel) &&
           (adobeWhiteLevel ? Set(xmp, kVyk, kPath, *adobeWhiteLevel) : Delete(xmp, kVyk, kPath));
}

bool SetToneCurve(XmpMeta& xmp)
{
    static constexpr const char* kPoints[] = {"0, 0",     "22, 16",   "40, 35",  "127, 127",
                                              "224, 230", "240, 246", "255, 255"};
    const std::string path = "Look/crs:Parameters/crs:ToneCurvePV2012";
    const auto append = [&](const char* point) {
        return xmp.AppendArrayItem(kCrs, path) && xmp.SetProperty(kCrs, path + "[last()]", point);
    };
    return CheckSet(xmp.DeleteProperty(kCrs, path) &&
                        xmp.CreateEmptyArray(kCrs, path, XmpMeta::AggregateType::Ordered) &&
                        std::ranges::all_of(kPoints, append),
                    kCrs, path);
}

bool SetDefaultLook(XmpMeta& xmp)
{
    if (xmp.DoesPropertyExist(kCrs, "Look/crs:Name") || xmp.DoesPropertyExist(kCrs, "CameraProfile"))
        return true;
    return Set(xmp, kCrs, "Look/crs:Name", "Adobe Color") && Set(xmp, kCrs, "Look/crs:Amount", 1.0) &&
           Set(xmp, kCrs, "Look/crs:Parameters/crs:CameraProfile", "Adobe Standard") &&
           Set(xmp, kCrs, "Look/crs:Parameters/crs:LookTable", "E1095149FDB39D7A057BAB208837E2E1") &&
           SetToneCurve(xmp);
}

}  // namespace

bool SetXMPTags(VYKExif& exif, std::int16_t whiteLevel, const std::optional<std::int16_t>& adobeWhiteLevel)
{
    XmpMeta xmp;
    const XmpMeta::LoadStatusCode code = xmp.LoadFromExif(&exif, nullptr).code;
    if (code != XmpMeta::LoadStatusCode::Success && code != XmpMeta::LoadStatusCode::NoData)
    {
        // Other programs may still find the keywords in it.
        LogWarningFmt("{}: Failed to load XMP data.", kName);
        return true;
    }
    return SwitchOffCorrections(xmp) && ResetWhiteBalance(xmp) && SetRating(xmp, exif) &&
           SetWhiteLevels(xmp, whiteLevel, adobeWhiteLevel) &&
           (exif.GetCameraProfile() || SetDefaultLook(xmp)) &&
           (xmp.SaveToExif(&exif) || FailFmt("{}: Failed to save XMP data to Exif.", kName));
}

std::optional<std::int16_t> ReadAdobeWhiteLevel(const VYKExif& exif)
{
    if (const auto kept = exif.GetTagValueIfPresent<int>(Tags::kVykWhiteForDng))
        return static_cast<std::int16_t>(*kept);
    XmpMeta xmp;
    if (xmp.LoadFromExif(&exif, nullptr).code != XmpMeta::LoadStatusCode::Success) return std::nullopt;
    return GetAdobeWhiteLevelFromXMP(xmp);
}

}  // namespace Vyk
