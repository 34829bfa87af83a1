/*
 * Translates integer codes of key EXIF tags to names and, for some tags, names back to codes.
 * Names come from local tables, from what enumerations print to a stream, or from the camera and
 * color profile classes. What the tables and enumerations do not know gives an empty optional,
 * except that ConvertExposureFromString falls back to 0. ConvertKeyTagValueToString picks the
 * conversion by tag and throws for a tag that has none.
 */
#include <Vyk/Cameras/ICameraBody.h>
#include <Vyk/Color/Profiles/ColorManagementProfile.h>
#include <Vyk/Metadata/Exif/TagNames.h>
#include <Vyk/Metadata/Model/KeyTexts.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/ExifCodes.h"

#include <sstream>
#include <stdexcept>

namespace Vyk
{

namespace
{

// FindCode runs until the row without a text, so the empty last row has to stay. Codes add up from
// parts, yet each sum needs its own row: 95 is 64 for red-eye, 24 for auto and 7 for fired with
// the return detected.
constexpr TagInterpretation kFlash[] = {
    {0, "NoFlash"},
    {1, "Fired"},
    {4, "ReturnNotDetected"},
    {5, "FiredReturnNotDetected"},
    {7, "FiredReturnDetected"},
    {8, "On"},
    {9, "OnFired"},
    {13, "OnReturnNotDetected"},
    {15, "OnReturnDetected"},
    {16, "OffDidNotFire"},
    {20, "OffDidNotFireReturnNotDetected"},
    {24, "AutoDidNotFire"},
    {25, "AutoFired"},
    {29, "AutoFiredReturnNotDetected"},
    {31, "AutoFiredReturnDetected"},
    {32, "NoFlashFunction"},
    {48, "OffNoFlashFunction"},
    {64, "RedEyeReduction"},
    {65, "RedEyeFired"},
    {69, "RedEyeFiredReturnNotDetected"},
    {71, "RedEyeFiredReturnDetected"},
    {72, "OnDidNotFireRedEye"},
    {73, "OnRedEye"},
    {77, "OnRedEyeReturnNotDetected"},
    {79, "OnRedEyeReturnDetected"},
    {80, "OffRedEye"},
    {88, "AutoDidNotFireRedEye"},
    {89, "AutoFiredRedEye"},
    {93, "AutoFiredRedEyeReturnNotDetected"},
    {95, "AutoFiredRedEyeReturnDetected"},
    {},
};

/// The codes of EXIF, and from 1000 on those that only maker notes tell.
constexpr TagInterpretation kMeteringMode[] = {
    {0, "Unknown"},
    {1, "Average"},
    {2, "CenterWeightedAverage"},
    {3, "Spot"},
    {4, "MultiSpot"},
    {5, "MultiSegment"},
    {6, "Partial"},
    {255, "Other"},
    {1000, "Highlight"},
    {1001, "ESP"},
    {1002, "SpotMeteringHighlights"},
    {1003, "SpotMeteringShadows"},
    {},
};

std::optional<std::string> FindName(int code, const TagInterpretation* table)
{
    // A negative code wraps to a large unsigned number, with 32 bits -1 to 4294967295, which no
    // row here has.
    const TagInterpretation* row = FindInterpretation(static_cast<unsigned int>(code), table);
    if (!row) return {};
    return row->text;
}

std::optional<int> FindCode(const std::string& name, const TagInterpretation* table)
{
    for (; table->text; ++table)
        if (name == table->text) return table->value;
    return {};
}

template <class Enumeration>
std::optional<std::string> PrintName(int code)
{
    const auto value = static_cast<Enumeration>(code);
    const std::string name = (std::ostringstream() << value).str();
    // An empty name means that the operator printed nothing for the value. Casting back catches a
    // cut code: in an 8-bit enumeration 257 would become 1 and get the name of 1.
    if (name.empty() || static_cast<int>(value) != code) return {};  // the enumeration may be narrower
    return name;
}

}  // namespace

std::optional<std::string> ConvertExposureProgramToString(int code)
{
    return PrintName<Metadata::ExposureProgram>(code);
}

std::optional<std::string> ConvertFlashToString(int code) { return FindName(code, kFlash); }

std::optional<std::string> ConvertMeteringModeToString(int code) { return FindName(code, kMeteringMode); }

std::optional<std::string> ConvertOrientationToString(int code) { return PrintName<Orientation>(code); }

std::optional<std::string> ConvertResolutionUnitToString(int code)
{
    return PrintName<ExifResolutionUnit>(code);
}

std::optional<std::string> ConvertWBModeToString(WBMode mode) { return ICameraBody::WBModeToString(mode); }

std::optional<std::string> ConvertColorSpaceToString(int code)
{
    using ID = VYKColorManagementProfileID;
    if (code == 65535) return "Uncalibrated";
    if (code != 1 && code != 2) return {};
    // The name is the description of the profile itself, so its wording is not set here, and each
    // call creates a profile.
    const auto profile = VYKColorManagementProfile::Create_FromID(code == 1 ? ID::sRGB : ID::AdobeRGB,
                                                                  VYKColorManagementAPI_ID::LCMS);
    return profile->GetDescription();
}

std::optional<int> ConvertFlashFromString(const std::string& name) { return FindCode(name, kFlash); }

std::optional<int> ConvertMeteringModeFromString(const std::string& name)
{
    return FindCode(name, kMeteringMode);
}

std::optional<int> ConvertOrientationFromString(const std::string& name)
{
    // An empty optional never equals a string, so a code without a name is passed over.
    for (int code = 1; code <= 8; ++code)
        if (ConvertOrientationToString(code) == name) return code;
    return {};
}

int ConvertExposureFromString(const std::string& name)
{
    constexpr int kLine = 202;  // part of the message
    // Relies on names without gaps from 0 on: the search ends at the first code that has none. The
    // 0 returned after that looks like the name of code 0, and only the warning tells them apart.
    for (int code = 0; const std::optional<std::string> known = ConvertExposureProgramToString(code); ++code)
        if (*known == name) return code;
    LogWarningFmt("{}:{} unknown ExposureProgram obtained {}", VYK_FUNCTION, kLine, name);
    return 0;
}

}  // namespace Vyk

namespace Vyk::Metadata
{

std::optional<std::string> ConvertKeyTagValueToString(TagId tag, int code)
{
    switch (tag)
    {
        case TagId::ExposureProgramLegacy: return ConvertExposureProgramToString(code);
        case TagId::MeteringMode: return ConvertMeteringModeToString(code);
        case TagId::WhiteBalanceMode: return ConvertWBModeToString(static_cast<WBMode>(code));
        case TagId::Flash: return ConvertFlashToString(code);
        case TagId::Orientation: return ConvertOrientationToString(code);
        case TagId::Colorspace: return ConvertColorSpaceToString(code);
        case TagId::ResolutionUnit: return ConvertResolutionUnitToString(code);
        // An empty optional means an unknown code; a tag without names is an error of the caller
        // and throws.
        default: throw std::runtime_error("Key tag must define string - enum conversion");
    }
}

std::optional<ExposureProgram> ConvertExifExposureProgramValue(int code)
{
    // Bulb is taken as the highest enumerator, so one added after it is refused until this bound
    // moves.
    if (code >= 0 && code <= static_cast<int>(ExposureProgram::Bulb))
        return static_cast<ExposureProgram>(code);
    LogDebugFmt("{}: Unexpected ExposureProgram value {}.", VYK_FUNCTION, code);
    return {};
}

// Both bounds count: -1 and 5 pass, -2 and 6 do not.
bool IsRatingValueValid(int rating) { return rating >= -1 && rating <= 5; }

}  // namespace Vyk::Metadata
