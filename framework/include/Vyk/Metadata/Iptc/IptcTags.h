#pragma once

#include <Vyk/Metadata/Iptc/PhotoshopBlocks.h>

#include <array>
#include <cstdint>

/// The IPTC datasets that can be read and written as values.
enum class IPTCTag : std::int32_t
{
    ObjectName,
    DateCreated,
    TimeCreated,
    DigitalCreationDate,
    DigitalCreationTime,
    FixtureIdentifier,
    Keywords,
    SpecialInstructions,
    Contact,
    Byline,
    BylineTitle,
    Headline,
    CaptionAbstract,
    Category,
    SupplementalCategory,
    SubjectCode,
    WriterEditor,
    ObjectAttributeReference,
    SubLocation,
    City,
    ProvinceState,
    CountryPrimaryLocationName,
    OriginalTransmissionReference,
    CountryPrimaryLocationCode,
    Source,
    CopyrightNotice,
    Credit,
};

/// How a dataset is stored.
struct IPTCTagInfo_Exif
{
    std::uint8_t record;
    std::uint8_t dataset;
    std::uint16_t type;  ///< of its property
    bool repeatable;
    std::uint64_t maxSize;  ///< longest text that is written, in bytes
};

// Null for a dataset that is not in the list above.
VYK_API const IPTCTagInfo_Exif* FindIptcTag(IPTCTag tag);
VYK_API const IPTCTagInfo_Exif* FindIptcTag(std::uint8_t record, std::uint8_t dataset);

/// The properties that may hold an IPTC block. The first one that has a dataset tells its value.
inline constexpr std::array IptcLocations{VYKPropertyID{0, 33723}, VYKExifTag_IptcInPhotoshop30};
