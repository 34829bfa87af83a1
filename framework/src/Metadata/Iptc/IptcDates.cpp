/*
 * Translates dates and creator names between IPTC datasets, EXIF tags and the types of the
 * program. A date is spread over two datasets: FindIptcTimeTag leads from the date to its time,
 * and loading, writing and removing all begin there and give up when it finds none. Creators are
 * joined into one text for writing and read back as a list of one. The optional results keep a
 * missing value apart from one that is present but unusable.
 */
#include "Metadata/Iptc/IptcDates.h"

#include <Vyk/Foundation/Files/PathStrings.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Iptc/IptcValues.h>
#include <Vyk/Metadata/Model/TagId.h>

#include "Foundation/Log/FileLog.h"
#include "Foundation/Log/FunctionName.h"

#include <algorithm>
#include <charconv>
#include <span>
#include <string_view>

#include <fmt/format.h>

namespace Vyk::Metadata
{

namespace
{

// A run of digits in the text and the member of DateTime that receives it.
struct Field
{
    std::size_t start;
    std::size_t size;
    std::uint32_t DateTime::*member;
};

constexpr Field kDateFields[] = {{0, 4, &DateTime::year}, {4, 2, &DateTime::month}, {6, 2, &DateTime::day}};
constexpr Field kTimeFields[] = {
    {0, 2, &DateTime::hour}, {2, 2, &DateTime::minute}, {4, 2, &DateTime::second}};

// Stops at the first field without a number, and fields read before that keep their new values.
// "20240305" gives 2024, 3 and 5.
bool ReadFields(std::string_view text, std::span<const Field> fields, DateTime& value)
{
    return std::ranges::all_of(fields, [&](const Field& field) {
        // The start is limited to the size, as substr throws beyond it. A text that is too short
        // thus leaves an empty field, which from_chars refuses.
        std::string_view digits = text.substr(std::min(field.start, text.size()), field.size);
        // from_chars does not skip blanks by itself, so a field padded as " 5" would fail without
        // this.
        digits.remove_prefix(std::min(digits.find_first_not_of(" \t\r\n\v\f"), digits.size()));
        const char* end = digits.data() + digits.size();
        return std::from_chars(digits.data(), end, value.*field.member).ec == std::errc();
    });
}

/// The time ends with "+0200" or "+02:00" when it has a time zone.
std::optional<DateTime::TimeZoneOffset> ReadTimeZone(const std::string& time)
{
    // "142530+0200" is cut into "+02" and "00" and rejoined as "+02:00", the form that the longer
    // text already has from its seventh character on.
    if (time.size() == 11) return ParseTimeZoneFromExifString(time.substr(6, 3) + ":" + time.substr(9));
    if (time.size() == 12) return ParseTimeZoneFromExifString(time.substr(6));
    return {};
}

std::optional<IPTCTag> FindTimeTagOrLog(IPTCTag date, const std::string& function)
{
    const std::optional<IPTCTag> time = FindIptcTimeTag(date);
    if (!time)
        LogErrorFmt("{}: Failed to find the corresponding time tag for {}", function, static_cast<int>(date));
    return time;
}

// {"A", "B"} becomes "A B", which is later read as one name.
std::string Join(const std::vector<std::string>& creators)
{
    return JoinStrings(creators.begin(), creators.end(), std::string(" "));
}

}  // namespace

std::optional<IPTCTag> FindIptcTimeTag(IPTCTag date)
{
    if (date == IPTCTag::DateCreated) return IPTCTag::TimeCreated;
    if (date == IPTCTag::DigitalCreationDate) return IPTCTag::DigitalCreationTime;
    return {};
}

std::optional<DateTime> LoadDateTimeFromIptc(const VYKExif& exif, IPTCTag date)
{
    const std::optional<IPTCTag> time = FindTimeTagOrLog(date, VYK_FUNCTION);
    if (!time) return {};
    const Value dateValue = GetIptcTagValue(exif, date);
    const Value timeValue = GetIptcTagValue(exif, *time);
    // A date without a time counts as no date at all, and the other way round.
    if (!dateValue.IsValid() || !timeValue.IsValid()) return {};

    DateTime value;
    const std::string dateText = dateValue.AsString();
    const std::string timeText = timeValue.AsString();
    if (!ReadFields(dateText, kDateFields, value))
        return NoteFmt<std::nullopt>("{}: Incorrect IPTC date {}. Expected format is YYYYMMDD", VYK_FUNCTION,
                                     dateText);
    if (!ReadFields(timeText, kTimeFields, value))
        return NoteFmt<std::nullopt>("{}: Incorrect IPTC time {}. Expected format is hhmmss", VYK_FUNCTION,
                                     timeText);
    // A time without a zone is still valid; the zone then stays empty.
    value.timeZone = ReadTimeZone(timeText);
    return value;
}

bool WriteDateTimeToIptc(IPTCTag date, const DateTime& value, VYKExif& exif)
{
    const std::optional<IPTCTag> time = FindTimeTagOrLog(date, VYK_FUNCTION);
    if (!time) return false;
    // The zeros in front matter, since ReadFields finds the fields by position: 9:05:07 must be
    // "090507".
    std::string timeText = fmt::format("{:02d}{:02d}{:02d}", value.hour, value.minute, value.second);
    // A sign of 0 means plus. The zone goes out without a colon, in the form of eleven characters
    // that ReadTimeZone knows.
    if (const auto& zone = value.timeZone)
        timeText += fmt::format("{}{:02d}{:02d}", zone->sign == 0 ? '+' : '-', zone->hours, zone->minutes);
    // The time is written only after the date has been accepted. When the time then fails, the new
    // date stays.
    return SetIptcTagValue(exif, date,
                           fmt::format("{:04d}{:02d}{:02d}", value.year, value.month, value.day)) &&
           SetIptcTagValue(exif, *time, timeText);
}

bool RemoveDateTimeFromIptc(IPTCTag date, VYKExif& exif)
{
    const std::optional<IPTCTag> time = FindTimeTagOrLog(date, VYK_FUNCTION);
    // The time is left alone when removing the date fails.
    return time && RemoveIptcTagValue(exif, date) && RemoveIptcTagValue(exif, *time);
}

std::vector<std::string> ConvertToArrayUTF8(const Value& value)
{
    bool isText = false;
    const std::string text = value.AsString(&isText);
    // The list always has one entry for a text, even an empty one. An empty list means a value of
    // another type.
    if (isText) return {ConvertToUTF8IfNeeded(text)};
    LogErrorFmt("{}: Tag {} type should be string.", VYK_FUNCTION, TagId::ContactCreator);
    return {};
}

std::optional<std::vector<std::string>> ReadContactCreatorFromExif(const VYKExif& exif,
                                                                   const VYKPropertyID& path)
{
    // A missing tag gives no list, while a tag of the wrong type gives an empty one.
    if (!exif.HasTag(path)) return {};
    return ConvertToArrayUTF8(exif.GetTagValue(path));
}

std::optional<std::vector<std::string>> ReadContactCreatorFromIptc(const VYKExif& exif, IPTCTag dataset)
{
    const Value value = GetIptcTagValue(exif, dataset);
    if (!value.IsValid()) return {};
    return ConvertToArrayUTF8(value);
}

bool WriteContactCreatorToExif(const std::vector<std::string>& creators,
                               const std::optional<VYKPropertyID>& path, VYKExif& exif)
{
    // Without a path nothing is written, and the result is false.
    return path && exif.SetTagValue(*path, Join(creators));
}

bool WriteContactCreatorToIptc(const std::vector<std::string>& creators, VYKExif& exif, IPTCTag dataset)
{
    return SetIptcTagValue(exif, dataset, Join(creators));
}

}  // namespace Vyk::Metadata
