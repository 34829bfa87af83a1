/*
 * Finds the colour profile of an image from its Exif data, in two separate ways. The Deduce
 * functions weigh the embedded profile, the colour space tags and the maker note to choose an ID.
 * The Create methods don't deduce: they rely on the ID stored under kVykColorSpace and build the
 * profile for it, with sRGB as the last resort.
 */
#include <Vyk/Color/Profiles/ColorManagementProfile.h>
#include <Vyk/Metadata/Exif/ExifStore.h>

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/AskMakerNote.h"

namespace
{

using ID = VYKColorManagementProfileID;

std::optional<ID> ReadDeducedICCProfileIDFromExif_NoDefault(const VYKExif& exif)
{
    int value = 0;
    if (!exif.GetTagValueAs(Tags::kVykColorSpace, &value)) return {};
    const auto id = static_cast<ID>(value);
    // Only these three IDs are accepted from the tag. Another number is logged and then treated
    // like a missing tag.
    if (id == ID::sRGB || id == ID::AdobeRGB || id == ID::Embedded) return id;
    Vyk::LogWarningFmt("{}: Unexpected color space value: {}.", VYK_FUNCTION, value);
    return {};
}

}  // namespace

std::optional<ID> DeduceICCProfileIDFromExif_NoDefault(const VYKExif& exif)
{
    // The embedded profile goes before the colour space tags. Only its presence counts here;
    // whether it can be opened shows in Create_FromExif_NoDefault.
    if (exif.HasTag(Tags::kIccProfile)) return ID::Embedded;
    const std::optional<ExifColorSpace> colorSpace = GetExifColorspace(exif);
    if (colorSpace == ExifColorSpace::sRGB) return ID::sRGB;
    if (colorSpace == ExifColorSpace::AdobeRGB) return ID::AdobeRGB;
    // The tag is there but names neither space, so the interoperability index decides: "R98"
    // stands for sRGB, and anything else, such as "R03", gives AdobeRGB.
    if (colorSpace)
    {
        std::string interoperabilityIndex;
        exif.GetTagValueAs(Tags::kInteroperabilityIndex, &interoperabilityIndex);
        return interoperabilityIndex == "R98" ? ID::sRGB : ID::AdobeRGB;
    }
    // The maker note is asked last, only when the colour space is unknown. If reading it throws,
    // the exception is logged and value_or turns the outer empty optional into "no ID".
    return Vyk::CallAndLogExceptions(
               VYK_FUNCTION, [&exif] { return Vyk::AskMakerNote(exif, &VYKExifProcessor::GetColorspace); })
        .value_or(std::nullopt);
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
    // The sRGB given for a missing tag can't be told from a stored sRGB. Callers who need the
    // difference use the variant without default.
    return ReadDeducedICCProfileIDFromExif_NoDefault(exif).value_or(ID::sRGB);
}

VYKColorManagementProfile::Pointer VYKColorManagementProfile::Create_FromExif(const VYKExif& exif,
                                                                              VYKColorManagementAPI_ID api)
{
    if (api != VYKColorManagementAPI_ID::LCMS) return {};
    // Null here means that no usable ID was stored. A damaged embedded profile doesn't come this
    // way, as it is replaced by sRGB further down.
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
    // Empty bytes and bytes that make no profile both fall through to the error below.
    if (!bytes.empty())
        if (Pointer profile =
                Create_FromVYKICCProfile({bytes.size(), bytes.data()}, VYKColorManagementAPI_ID::LCMS))
            return profile;
    Vyk::LogErrorFmt(
        "{}: Unable to create an embedded profile, ICCProfile tag is empty or corrupted, defaulting to sRGB",
        VYK_FUNCTION);
    return Create_FromHardCoded(ID::sRGB, VYKColorManagementAPI_ID::LCMS);
}
