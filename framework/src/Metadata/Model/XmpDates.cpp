/*
 * Reconciles the dates of an XMP packet with those of EXIF, which often describe the same moment
 * more fully. CompleteXmpDate works on reading, KeepPrecision on a packet that was just written.
 * Both look at the property's text through kDatePlaces, because a DateTime can't tell a missing
 * time from midnight. KeepPrecision calls CompleteXmpDate to foresee how a date would be read
 * back, so a change to one affects the other.
 */
#include "Metadata/Model/XmpDates.h"

#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Metadata/Xmp/OlderNames.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <string>
#include <vector>

namespace Vyk::Metadata
{

namespace
{

struct DatePlace
{
    TagId tag;
    Location location;
    URI ns;
    const char* name;
};

// A tag can have several rows, even for one location, as ModifyDateTime does. Searches therefore
// go through all rows instead of stopping at the first with the right tag.
constexpr DatePlace kDatePlaces[] = {
    {TagId::ShotDateTime, Location::XMPExif, XmpNamespace::kExif, "DateTimeOriginal"},
    {TagId::CreateDateTime, Location::XMP, XmpNamespace::kXmp, "CreateDate"},
    {TagId::CreateDateTime, Location::XMPIPTC, XmpNamespace::kPhotoshop, "DateCreated"},
    {TagId::ModifyDateTime, Location::XMP, XmpNamespace::kXmp, "ModifyDate"},
    {TagId::ModifyDateTime, Location::XMP, XmpNamespace::kXmp, "MetadataDate"},
};

/// Empty when the packet has none there.
std::string ReadText(const XmpMeta& xmp, const DatePlace& place)
{
    std::vector<XmpTag> names = ListOlderNames({place.ns, place.name});
    // The current name goes in front, so that it wins over older ones when the packet has both.
    names.insert(names.begin(), {place.ns, place.name});
    for (const XmpTag& name : names)
        if (Value text; xmp.GetProperty(name.ns, name.name, ValueType::String, text)) return text.AsString();
    return {};
}

// "2020-05-01" lacks the time, "2020-05-01T00:00:00" has it. A missing property gives an empty
// text and doesn't count.
bool LacksTime(const std::string& text) { return !text.empty() && text.find('T') == text.npos; }

// Leaves out time zone and milliseconds: the result is the reading of the clock, good for
// differences between two dates.
std::chrono::sys_seconds ToSeconds(const DateTime& date)
{
    using namespace std::chrono;
    return sys_days(year(static_cast<int>(date.year)) / month(date.month) / day(date.day)) +
           hours(date.hour) + minutes(date.minute) + seconds(date.second);
}

/// Where the camera's clock showed the time of EXIF when it was that of XMP in UTC. Time zones differ by
/// quarters of an hour.
std::optional<DateTime::TimeZoneOffset> FindTimeZone(const DateTime& utc, const DateTime& exif)
{
    // EXIF 06:30 against 10:00 in UTC gives -12600 seconds, thus 210 minutes and the zone -03:30.
    // One second more or less is no quarter of an hour and gives no zone.
    const std::int64_t seconds = (ToSeconds(exif) - ToSeconds(utc)).count();
    const auto minutes = static_cast<std::uint32_t>(std::abs(seconds) / 60);
    const DateTime::TimeZoneOffset zone{seconds < 0, minutes / 60, minutes % 60};
    return seconds % (15 * 60) == 0 && IsTimeZoneValid(zone) ? std::optional(zone) : std::nullopt;
}

}  // namespace

DateTime CompleteXmpDate(const DateTime& date, const DateTime& exif, const XmpMeta& xmp, TagId tag,
                         Location location)
{
    const auto lacksTime = [&](const DatePlace& place) {
        return place.tag == tag && place.location == location && LacksTime(ReadText(xmp, place));
    };
    // Some drones always write the first day that computers know.
    const bool isUnset = location == Location::XMP && date == DateTime{1970, 1, 1};
    const bool isSameDay = date == DateTime{exif.year, exif.month, exif.day};
    // "2020-05-01" becomes 14:30 of that day if EXIF says so. The text has to confirm that the
    // time is missing, or a real midnight would be replaced.
    if ((isUnset || isSameDay) && std::ranges::any_of(kDatePlaces, lacksTime)) return exif;
    DateTime local = exif;
    // Windows and Shotwell convert the time to UTC, but leave EXIF as it was. They write "Z"; updates write
    // "+00:00", which may be a correction of the camera's time.
    const auto isConverted = [&](const DatePlace& place) {
        return place.tag == tag && place.location == location && ReadText(xmp, place).ends_with('Z');
    };
    if (date.timeZone == DateTime::TimeZoneOffset() && std::ranges::any_of(kDatePlaces, isConverted))
    {
        local.timeZone = FindTimeZone(date, exif);
        // A zone that EXIF states itself must agree with the computed one; otherwise the date is
        // treated like any other below.
        if (local.timeZone && exif.timeZone.value_or(*local.timeZone) == local.timeZone) return local;
    }
    // Fills in what XMP lacks and accepts it if the clock then shows the same as EXIF. 14:30:05
    // gains the .250 and +02:00 of EXIF's 14:30:05.250+02:00, but 14:31:05 is returned as it was.
    DateTime completed = date;
    if (!date.timeZone) completed.timeZone = exif.timeZone;
    if (date.milliseconds == 0) completed.milliseconds = exif.milliseconds;
    local.timeZone = completed.timeZone;
    return completed == local ? completed : date;
}

bool KeepPrecision(const TagValues& written, const Metadata& old, const VYKExif& exif, XmpMeta& xmp)
{
    constexpr std::size_t kMonthLength = 7;  // of "1965-07"
    for (const DatePlace& place : kDatePlaces)
    {
        const auto value = written.find(place.tag);
        const auto* date = value == written.end() ? nullptr : std::get_if<DateTime>(&value->second);
        std::string text = ReadText(xmp, place);
        // Skips dates that weren't written, values of another type and places that the packet
        // doesn't use.
        if (!date || text.empty()) continue;
        const std::string oldText = ReadText(*old.GetXmpRepresentation(), place);
        const auto exifDate = LoadDateTimeTagFromExif(exif, place.tag);
        // "1965-07" has 7 characters and "1965" has 4, while a full day has 10. The old text
        // returns if the written value equals what the old metadata gave for the tag. Otherwise a
        // bare "2020-05-01" gets "T00:00:00" when EXIF's 14:30 would take the place of the
        // midnight that was written.
        if (!oldText.empty() && oldText.size() <= kMonthLength && old.GetTagItem(place.tag) == value->second)
            text = oldText;
        else if (exifDate && LacksTime(text) &&
                 CompleteXmpDate(*date, *exifDate, xmp, place.tag, place.location) != *date)
            text += "T00:00:00";
        else
            continue;
        if (!xmp.SetProperty(place.ns, place.name, text)) return false;
    }
    return true;
}

}  // namespace Vyk::Metadata
