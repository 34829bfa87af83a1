#pragma once

#include <Vyk/Metadata/Iptc/IptcTags.h>
#include <Vyk/Metadata/Model/DateTime.h>

#include <optional>
#include <string>
#include <vector>

namespace Vyk
{
class Value;
}

namespace Vyk::Metadata
{

// IPTC keeps the time in a dataset of its own. These take the dataset of the date: DateCreated or
// DigitalCreationDate.

/// Empty for other datasets.
std::optional<IPTCTag> FindIptcTimeTag(IPTCTag date);

std::optional<DateTime> LoadDateTimeFromIptc(const VYKExif& exif, IPTCTag date);
bool WriteDateTimeToIptc(IPTCTag date, const DateTime& value, VYKExif& exif);
bool RemoveDateTimeFromIptc(IPTCTag date, VYKExif& exif);

// The creators of an image are one text in EXIF and IPTC. It is read as one name, since nothing tells where
// the next one begins.

std::vector<std::string> ConvertToArrayUTF8(const Value& text);

std::optional<std::vector<std::string>> ReadContactCreatorFromExif(const VYKExif& exif,
                                                                   const VYKPropertyID& path);
std::optional<std::vector<std::string>> ReadContactCreatorFromIptc(const VYKExif& exif, IPTCTag dataset);
bool WriteContactCreatorToExif(const std::vector<std::string>& creators,
                               const std::optional<VYKPropertyID>& path, VYKExif& exif);
bool WriteContactCreatorToIptc(const std::vector<std::string>& creators, VYKExif& exif, IPTCTag dataset);

}  // namespace Vyk::Metadata
