/*
 * Gives the storage rules of an IPTC dataset, found either by the enum value that callers use or
 * by its record and dataset numbers. Both lookups read one constant table and return a pointer
 * into it, which the caller must not free and which stays valid while the program runs. The first
 * lookup uses the enum value as the row index, so a row added or moved without the matching change
 * in the enum shifts the rules of the tags behind it. A null result means that there is no such
 * row.
 */
#include <Vyk/Metadata/Exif/PropertyItem.h>
#include <Vyk/Metadata/Iptc/IptcTags.h>

#include <algorithm>
#include <iterator>

namespace
{

// SetTagItem refuses texts of 65536 bytes or more before it looks at this limit, so a row with it
// never has a text cut.
constexpr std::uint64_t kAnySize = 65535;

constexpr IPTCTagInfo_Exif Single(std::uint8_t dataset, std::uint64_t maxSize = kAnySize)
{
    return {2, dataset, kPropertyTypeAscii, false, maxSize};
}

constexpr IPTCTagInfo_Exif Repeatable(std::uint8_t dataset, std::uint64_t maxSize = kAnySize)
{
    return {2, dataset, kPropertyTypeAscii, true, maxSize};
}

/// By the numbers of IPTCTag.
constexpr IPTCTagInfo_Exif IptcTagTable[] = {
    Single(5, 64),       // ObjectName
    Single(55),          // DateCreated
    Single(60),          // TimeCreated
    Single(62),          // DigitalCreationDate
    Single(63),          // DigitalCreationTime
    Single(22),          // FixtureIdentifier
    Repeatable(25),      // Keywords
    Single(40, 256),     // SpecialInstructions
    Single(118),         // Contact
    Single(80),          // Byline
    Single(85),          // BylineTitle
    Single(105),         // Headline
    Single(120),         // CaptionAbstract
    Single(15, 3),       // Category
    Repeatable(20, 32),  // SupplementalCategory
    Repeatable(12),      // SubjectCode
    Single(122, 32),     // WriterEditor
    Single(4, 64),       // ObjectAttributeReference
    Single(92),          // SubLocation
    Single(90),          // City
    Single(95),          // ProvinceState
    Single(101),         // CountryPrimaryLocationName
    Single(103, 32),     // OriginalTransmissionReference
    Single(100),         // CountryPrimaryLocationCode
    Single(115),         // Source
    Single(116),         // CopyrightNotice
    Single(110, 32),     // Credit
};

}  // namespace

const IPTCTagInfo_Exif* FindIptcTag(IPTCTag tag)
{
    // A negative enum value would turn into a huge number here, so the one comparison below covers
    // both ends of the table.
    const auto number = static_cast<std::size_t>(tag);
    return number < std::size(IptcTagTable) ? &IptcTagTable[number] : nullptr;
}

const IPTCTagInfo_Exif* FindIptcTag(std::uint8_t record, std::uint8_t dataset)
{
    // Record 2 with dataset 25 finds the row of Keywords. As every row has record 2, another
    // record number always ends in null.
    const auto* found = std::ranges::find_if(IptcTagTable, [&](const IPTCTagInfo_Exif& row) {
        return row.record == record && row.dataset == dataset;
    });
    return found == std::end(IptcTagTable) ? nullptr : found;
}
