#include "Metadata/Model/XmpDates.h"

#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Metadata/Xmp/OlderNames.h"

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
    names.insert(names.begin(), {place.ns, place.name});
    for (const XmpTag& name : names)
        if (Value text; xmp.GetProperty(name.ns, name.name, ValueType::String, text)) return text.AsString();
    return {};
}

bool LacksTime(const std::string& text) { return !text.empty() && text.find('T') == text.npos; }

bool LacksTime(const XmpMeta& xmp, TagId tag, Location location)
{
    for (const DatePlace& place : kDatePlaces)
        if (place.tag == tag && place.location == location)
            if (const std::string text = ReadText(xmp, place); !text.empty()) return LacksTime(text);
    return false;
}

/// Some drones always write the first day that computers know.
bool IsUnset(const DateTime& day, Location location)
{
    return location == Location::XMP && day == DateTime{1970, 1, 1};
}

bool IsCompletedBy(const DateTime& exif, const DateTime& day, Location location)
{
    return day == DateTime{exif.year, exif.month, exif.day} || IsUnset(day, location);
}

bool IsSameMoment(const DateTime& exif, DateTime date)
{
    if (!date.timeZone) date.timeZone = exif.timeZone;
    return date == exif;
}

}  // namespace

DateTime CompleteXmpDate(const DateTime& date, const DateTime& exif, const XmpMeta& xmp, TagId tag,
                         Location location)
{
    const bool isDay = IsCompletedBy(exif, date, location) && LacksTime(xmp, tag, location);
    return isDay || IsSameMoment(exif, date) ? exif : date;
}

bool KeepPrecision(const TagValues& written, const Metadata& old, const VYKExif& exif, XmpMeta& xmp)
{
    for (const DatePlace& place : kDatePlaces)
    {
        const auto value = written.find(place.tag);
        const auto* date = value == written.end() ? nullptr : std::get_if<DateTime>(&value->second);
        if (!date) continue;
        const auto exifDate = LoadDateTimeTagFromExif(exif, place.tag);
        const std::string oldText = ReadText(*old.GetXmpRepresentation(), place);
        std::string text = ReadText(xmp, place);
        if (LacksTime(oldText) && old.GetTagItem(place.tag) == value->second &&
            !IsUnset(DeserializeDateTimeFromXMP(oldText).value_or(DateTime()), place.location))
            text = oldText;
        else if (LacksTime(text) && exifDate && !IsSameMoment(*exifDate, *date) &&
                 IsCompletedBy(*exifDate, *date, place.location))
            text += "T00:00:00";
        else
            continue;
        if (!xmp.SetProperty(place.ns, place.name, text)) return false;
    }
    return true;
}

}  // namespace Vyk::Metadata
