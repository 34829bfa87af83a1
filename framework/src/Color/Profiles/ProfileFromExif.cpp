#include <Vyk/Color/Profiles/ColorManagementProfile.h>
#include <Vyk/Foundation/Math/Rational.h>
#include <Vyk/Metadata/Exif/ExifStore.h>

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/AskMakerNote.h"

#include <array>

namespace
{

using ID = VYKColorManagementProfileID;
using Fraction = Vyk::Rational_T<unsigned int>;

/// Whether white point, primaries and gamma are those of Adobe RGB. Raw files do not write them out.
bool HasAdobeRGBChromaticities(const VYKExif& exif)
{
    constexpr std::array<Fraction, 2> whitePoint{{{313, 1000}, {329, 1000}}};
    constexpr std::array<Fraction, 6> primaries{
        {{640, 1000}, {330, 1000}, {210, 1000}, {710, 1000}, {150, 1000}, {60, 1000}}};
    const auto fits = [&exif](const VYKPropertyID& path, const auto& expected) {
        auto value = expected;
        return !exif.HasTag(path) || (exif.GetTagValueAs(path, value) && value == expected);
    };
    return fits(Tags::kWhitePoint, whitePoint) && fits(Tags::kPrimaryChromaticities, primaries) &&
           fits(Tags::kGamma, std::array<Fraction, 1>{{{22, 10}}});
}

std::optional<ID> ReadDeducedICCProfileIDFromExif_NoDefault(const VYKExif& exif)
{
    int value = 0;
    if (!exif.GetTagValueAs(Tags::kVykColorSpace, &value)) return {};
    const auto id = static_cast<ID>(value);
    if (id == ID::sRGB || id == ID::AdobeRGB || id == ID::Embedded) return id;
    Vyk::LogWarningFmt("{}: Unexpected color space value: {}.", VYK_FUNCTION, value);
    return {};
}

}  // namespace

std::optional<ID> DeduceICCProfileIDFromExif_NoDefault(const VYKExif& exif)
{
    if (exif.HasTag(Tags::kIccProfile)) return ID::Embedded;
    const std::optional<ExifColorSpace> colorSpace = GetExifColorspace(exif);
    if (colorSpace == ExifColorSpace::sRGB) return ID::sRGB;
    if (colorSpace == ExifColorSpace::AdobeRGB) return ID::AdobeRGB;
    if (colorSpace)
    {
        std::string interoperabilityIndex;
        exif.GetTagValueAs(Tags::kInteroperabilityIndex, &interoperabilityIndex);
        if (interoperabilityIndex != VYKExif::kInteropIndexR03) return ID::AdobeRGB;
    }
    const auto stated = Vyk::CallAndLogExceptions(
        VYK_FUNCTION, [&exif] { return Vyk::AskMakerNote(exif, &VYKExifProcessor::GetColorspace); });
    if (stated && *stated) return *stated;
    if (colorSpace == ExifColorSpace::Uncalibrated && HasAdobeRGBChromaticities(exif)) return ID::AdobeRGB;
    return {};
}

ID DeduceICCProfileIDFromExif(const VYKExif& exif)
{
    if (const std::optional<ID> id = DeduceICCProfileIDFromExif_NoDefault(exif)) return *id;
    Vyk::LogInfoFmt("{}: Can't retrieve any clue about the color space in the exif, defaulting to sRGB.",
                    VYK_FUNCTION);
    return ID::sRGB;
}

ID ReadDeducedICCProfileIDFromExif(const VYKExif& exif)
{
    return ReadDeducedICCProfileIDFromExif_NoDefault(exif).value_or(ID::sRGB);
}

VYKColorManagementProfile::Pointer VYKColorManagementProfile::Create_FromExif(const VYKExif& exif,
                                                                              VYKColorManagementAPI_ID api)
{
    if (api != VYKColorManagementAPI_ID::LCMS) return {};
    if (Pointer profile = Create_FromExif_NoDefault(exif)) return profile;
    Vyk::LogInfoFmt("{}: No information about ColorProfile in Exif data, defaulting to sRGB", VYK_FUNCTION);
    return Create_FromHardCoded(ID::sRGB, api);
}

VYKColorManagementProfile::Pointer VYKColorManagementProfile::Create_FromExif_NoDefault(const VYKExif& exif)
{
    const std::optional<ID> id = ReadDeducedICCProfileIDFromExif_NoDefault(exif);
    if (!id) return {};
    if (*id != ID::Embedded) return Create_FromHardCoded(*id, VYKColorManagementAPI_ID::LCMS);

    std::vector<signed char> bytes = exif.GetRawTagValue(Tags::kIccProfile);
    if (!bytes.empty())
        if (Pointer profile =
                Create_FromVYKICCProfile({bytes.size(), bytes.data()}, VYKColorManagementAPI_ID::LCMS))
            return profile;
    Vyk::LogErrorFmt(
        "{}: Unable to create an embedded profile, ICCProfile tag is empty or corrupted, defaulting to sRGB",
        VYK_FUNCTION);
    return Create_FromHardCoded(ID::sRGB, VYKColorManagementAPI_ID::LCMS);
}
