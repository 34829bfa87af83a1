#include <Vyk/Metadata/Model/TagId.h>

#include "Foundation/Text/EnumName.h"

#include <ostream>

namespace Vyk::Metadata
{

std::ostream& operator<<(std::ostream& stream, TagId tag)
{
    static constexpr const char* kNames[] = {
        "ImageWidth",
        "ImageHeight",
        "ISO",
        "FNumber",
        "ExposureTime",
        "FocalLength",
        "Rating",
        "RatingPercent",
        "ShotDateTime",
        "CreateDateTime",
        "ModifyDateTime",
        "Maker",
        "Model",
        "SerialNumber",
        "Software",
        "ExposureProgramLegacy",
        "ExposureProgram",
        "LensModel",
        "MeteringMode",
        "WhiteBalanceMode",
        "Flash",
        "GPSDegrees",
        "GPSAltitude",
        "ContactCreator",
        "ContactCreatorsJobTitle",
        "ContactAddress",
        "ContactCity",
        "ContactState",
        "ContactPostalCode",
        "ContactCountry",
        "ContactPhone",
        "ContactEmail",
        "ContactWebsite",
        "ContentHeadline",
        "ContentDescription",
        "ContentCategory",
        "ContentOtherCategories",
        "ContentSubjectCode",
        "ContentDescriptionWriter",
        "ImageIntellectualGenre",
        "ImageSceneCode",
        "ImageLocation",
        "ImageCity",
        "ImageState",
        "ImageCountry",
        "ImageCountryCode",
        "StatusTitle",
        "StatusJobIdentifier",
        "StatusInstructions",
        "StatusSource",
        "StatusCopyrightNotice",
        "StatusCreditLine",
        "RightsUsageTerms",
        "RightsWebStatement",
        "Keywords",
        "Project",
        "ColorLabel",
        "Orientation",
        "ExposureBias",
        "EnginePresetSettings",
        "Colorspace",
        "UserComment",
        "DigitalZoom",
        "XResolution",
        "YResolution",
        "ResolutionUnit",
        "CameraProfile",
    };
    return stream << EnumName(tag, kNames);
}

}  // namespace Vyk::Metadata
