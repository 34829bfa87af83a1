#include "Metadata/Model/XmpDates.h"

#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Metadata/Xmp/OlderNames.h"

#include <algorithm>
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
    if ((isUnset || isSameDay) && std::ranges::any_of(kDatePlaces, lacksTime)) return exif;
    DateTime withTimeZone = date;
    withTimeZone.timeZone = exif.timeZone;
    return !date.timeZone && withTimeZone == exif ? exif : date;
}

bool KeepPrecision(const TagValues& written, const Metadata& old, const VYKExif& exif, XmpMeta& xmp)
{
    constexpr std::size_t kMonthLength = 7;  // of "1965-07"
    for (const DatePlace& place : kDatePlaces)
    {
        const auto value = written.find(place.tag);
        const auto* date = value == written.end() ? nullptr : std::get_if<DateTime>(&value->second);
        std::string text = ReadText(xmp, place);
        if (!date || text.empty()) continue;
        const std::string oldText = ReadText(*old.GetXmpRepresentation(), place);
        const auto exifDate = LoadDateTimeTagFromExif(exif, place.tag);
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
