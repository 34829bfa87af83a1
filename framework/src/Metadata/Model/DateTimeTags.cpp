/*
 * Loads, writes and removes the dates of an image in EXIF, where each is spread over three
 * properties: the date and time, the fraction of a second and the offset from UTC. The tag selects
 * the three, and the functions then treat them as one value. Writing replaces all three, removing
 * those for which the value has nothing, so that no fraction or offset of an earlier date is left
 * beside a new one.
 */
#include "Metadata/Model/DateTimeTags.h"

#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Model/DateTime.h>

#include "Foundation/Log/FileLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/AskMakerNote.h"

#include <sstream>
#include <stdexcept>
#include <string_view>

namespace Vyk::Metadata
{

namespace
{

struct DateTimeExifLocations
{
    VYKPropertyID dateTime;
    VYKPropertyID subSecTime;
    VYKPropertyID offsetTime;
};

// Knows the shot, creation and modification dates. Another tag is an error of the caller and
// throws, which also ends the load, write or remove that asked.
DateTimeExifLocations GetLocationsForDateTimeTag(TagId tag)
{
    switch (tag)
    {
        case TagId::ShotDateTime:
            return {Tags::kDateTimeOriginal, Tags::kSubSecTimeOriginal, Tags::kOffsetTimeOriginal};
        case TagId::CreateDateTime:
            return {Tags::kDateTimeDigitized, Tags::kSubSecTimeDigitized, Tags::kOffsetTimeDigitized};
        case TagId::ModifyDateTime: return {Tags::kDateTime, Tags::kSubSecTime, Tags::kOffsetTime};
        default: break;
    }
    LogErrorFmt("{}::{} failed to find locations for {}", VYK_FUNCTION, __LINE__, tag);
    std::ostringstream message;
    message << "there is no data in the table for tag " << tag;
    throw std::runtime_error(message.str());
}

/// Stores the text; an empty one removes the tag.
bool StoreText(VYKExif& exif, const VYKPropertyID& path, const std::string& text)
{
    // Removing counts as success whether or not the tag was there.
    if (!text.empty()) return exif.SetTagValue(path, text);
    exif.RemoveTag(path);
    return true;
}

}  // namespace

// Without a readable date there is no value, whatever the other two properties hold. An offset
// that is present but malformed leaves the zone empty; the maker note is asked just when the
// property cannot be read.
std::optional<DateTime> LoadDateTimeTagFromExif(const VYKExif& exif, TagId tag)
{
    constexpr std::string_view kStandardForm = "0000:00:00 00:00:00";
    const DateTimeExifLocations locations = GetLocationsForDateTimeTag(tag);
    std::string text;
    if (!exif.GetTagValueAs(locations.dateTime, &text) || text.empty()) return {};
    // A wrong length is logged here, whereas a wrong form of the right length is dropped silently
    // by the parser.
    if (text.size() != kStandardForm.size())
        return NoteFmt<std::nullopt>("{}::{} tag {} value ({}) is not standard.", VYK_FUNCTION, __LINE__,
                                     locations.dateTime.ToString(), text);
    std::optional<DateTime> value = DeserializeDateTimeFromExif(text);
    if (!value) return {};
    // A missing or unreadable fraction counts as 0 and does not cost the date.
    if (exif.GetTagValueAs(locations.subSecTime, &text))
        value->milliseconds = ConvertSubSecTimeToMs(text).value_or(0);
    // Cameras that leave the offset out of EXIF often have it in their maker note.
    value->timeZone = exif.GetTagValueAs(locations.offsetTime, &text)
                          ? ParseTimeZoneFromExifString(text)
                          : AskMakerNote(exif, &VYKMakerNoteCodec::GetTimezone);
    return value;
}

bool WriteDateTimeTagToExif(const DateTime& value, VYKExif& exif, TagId tag)
{
    // Checked before anything is touched, because an invalid date would serialize to an empty text
    // and so remove the tag.
    if (!IsDateTimeValid(value)) return false;
    const DateTimeExifLocations locations = GetLocationsForDateTimeTag(tag);
    // The pairs refer to the paths in locations, which must outlive them.
    const std::pair<const VYKPropertyID&, std::string> texts[] = {
        {locations.dateTime, SerializeToExif(value)},
        {locations.subSecTime, FormatMilliseconds(value.milliseconds, SubSecondsFormat::DigitsOnly)},
        {locations.offsetTime, value.timeZone ? FormatTimeZone(*value.timeZone) : std::string()},
    };
    for (const auto& [path, text] : texts)
    {
        // Stops at the first property that cannot be stored; the ones before it have been changed
        // by then.
        if (StoreText(exif, path, text)) continue;
        return FailFmt("{}::{} error writing date/time to {}", VYK_FUNCTION, __LINE__, path.ToString());
    }
    return true;
}

bool RemoveDateTimeTagFromExif(VYKExif& exif, TagId tag)
{
    const DateTimeExifLocations locations = GetLocationsForDateTimeTag(tag);
    for (const VYKPropertyID& path : {locations.dateTime, locations.subSecTime, locations.offsetTime})
        exif.RemoveTag(path);
    return true;
}

}  // namespace Vyk::Metadata
