#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <iosfwd>

namespace Vyk::Metadata
{

/// What metadata say about an image, wherever a file keeps it.
enum class TagId : std::int32_t
{
    ImageWidth,
    ImageHeight,
    ISO,
    FNumber,
    ExposureTime,
    FocalLength,
    Rating,
    RatingPercent,
    ShotDateTime,
    CreateDateTime,
    ModifyDateTime,
    Maker,
    Model,
    SerialNumber,
    Software,
    ExposureProgramLegacy,
    ExposureProgram,
    LensModel,
    MeteringMode,
    WhiteBalanceMode,
    Flash,
    GPSDegrees,
    GPSAltitude,
    ContactCreator,
    ContactCreatorsJobTitle,
    ContactAddress,
    ContactCity,
    ContactState,
    ContactPostalCode,
    ContactCountry,
    ContactPhone,
    ContactEmail,
    ContactWebsite,
    ContentHeadline,
    ContentDescription,  ///< the caption
    ContentCategory,
    ContentOtherCategories,
    ContentSubjectCode,
    ContentDescriptionWriter,
    ImageIntellectualGenre,
    ImageSceneCode,
    ImageLocation,
    ImageCity,
    ImageState,
    ImageCountry,
    ImageCountryCode,
    StatusTitle,
    StatusJobIdentifier,
    StatusInstructions,
    StatusSource,
    StatusCopyrightNotice,
    StatusCreditLine,
    RightsUsageTerms,
    RightsWebStatement,
    Keywords,
    Project,
    ColorLabel,
    Orientation,
    ExposureBias,
    EnginePresetSettings,
    Colorspace,
    UserComment,
    DigitalZoom,
    XResolution,
    YResolution,
    ResolutionUnit,
    CameraProfile,
};

/// Writes the name.
VYK_API std::ostream& operator<<(std::ostream& stream, TagId tag);

}  // namespace Vyk::Metadata
