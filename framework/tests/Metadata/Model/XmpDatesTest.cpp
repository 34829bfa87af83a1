/*
 * Tests how a date in XMP and the dates in EXIF are merged into one date and time. MakeMetadata
 * builds metadata with one fixed moment in EXIF and a single XMP property, so a result can be
 * traced to one of the two. The first two tests read the merged value for dates without a time and
 * for dates with a time zone. The last one writes the tags back and checks the XMP text as well as
 * the value read again.
 */
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Support/LogCapture.h"

#include <gtest/gtest.h>

using namespace Vyk::Metadata;
using Vyk::XmpMeta;
using Vyk::XmpNamespace::kExif;
using Vyk::XmpNamespace::kPhotoshop;
using Vyk::XmpNamespace::kXmp;

namespace
{

std::shared_ptr<const Metadata> MakeMetadata(const Vyk::XmpTag& place, const char* date)
{
    Vyk::Exif exif;
    // The three EXIF dates hold the same moment, so the expected value does not depend on which of
    // them a tag falls back to.
    for (const char* key : {"E:36867", "E:36868", "0:306"})
        exif.SetValue(key, "2021:06:15 10:20:30");
    XmpMeta xmp;
    xmp.SetProperty(place.ns, place.name, date);
    return Metadata::CreateMetadata_Legacy(exif, xmp);
}

}  // namespace

TEST(XmpDates, ADayTakesTheTimeOfExif)
{
    // The moment that MakeMetadata puts into EXIF; a row that expects it shows that the time came
    // from there.
    const DateTime moment{2021, 6, 15, 10, 20, 30};
    struct Case
    {
        Vyk::XmpTag place;
        TagId tag;
        const char* xmp;
        DateTime expected;
    };
    // A bare day takes the time of EXIF if the days agree: 2021-06-15 becomes 10:20:30, while
    // 2021-06-14 stays at midnight. A year or a month alone gives way to EXIF. A written time
    // counts even if it is midnight, so 2021-06-15T00:00 is kept. 1970-01-01 without a time is
    // ignored in the two XMP properties tried, but kept in the Photoshop and EXIF ones.
    const Case cases[] = {
        {{kXmp, "CreateDate"}, TagId::CreateDateTime, "2021-06-15", moment},
        {{kExif, "DateTimeDigitized"}, TagId::CreateDateTime, "2021-06-15", moment},
        {{kPhotoshop, "DateCreated"}, TagId::CreateDateTime, "2021-06-15", moment},
        {{kExif, "DateTimeOriginal"}, TagId::ShotDateTime, "2021-06-15", moment},
        {{kXmp, "ModifyDate"}, TagId::ModifyDateTime, "2021-06-15", moment},
        {{kXmp, "MetadataDate"}, TagId::ModifyDateTime, "2021-06-15", moment},
        // Drones without a clock.
        {{kXmp, "CreateDate"}, TagId::CreateDateTime, "1970-01-01", moment},
        {{kXmp, "ModifyDate"}, TagId::ModifyDateTime, "1970-01-01", moment},
        // What people wrote.
        {{kPhotoshop, "DateCreated"}, TagId::CreateDateTime, "1970-01-01", {1970, 1, 1}},
        {{kExif, "DateTimeOriginal"}, TagId::ShotDateTime, "1970-01-01", {1970, 1, 1}},
        {{kXmp, "CreateDate"}, TagId::CreateDateTime, "2021-06-14", {2021, 6, 14}},
        {{kXmp, "CreateDate"}, TagId::CreateDateTime, "2021-06", moment},
        {{kXmp, "CreateDate"}, TagId::CreateDateTime, "1965", moment},
        {{kXmp, "CreateDate"}, TagId::CreateDateTime, "2021-06-15T00:00", {2021, 6, 15}},
        {{kXmp, "CreateDate"}, TagId::CreateDateTime, "1970-01-01T00:00:00", {1970, 1, 1}},
    };
    for (const Case& c : cases)
    {
        const auto metadata = MakeMetadata(c.place, c.xmp);
        EXPECT_EQ(metadata->GetTagItem(c.tag), TagValue(c.expected)) << c.place.name << ' ' << c.xmp;
    }
}

TEST(XmpDates, TheCamerasTimeWinsOverTheSameMomentInUtc)
{
    const DateTime moment{2021, 6, 15, 10, 20, 30};
    // All four start as the moment of EXIF, and the lines below change just what differs.
    DateTime east = moment, west = moment, utc = moment, corrected = moment;
    // The fields are the sign, the hours and the minutes; 0 is ahead of UTC and 1 behind. 04:35:30
    // in UTC plus 5:45 is 10:20:30, the clock time in EXIF, so the difference is taken as the zone
    // of the camera.
    east.timeZone = {0, 5, 45};
    // 17:20:30 in UTC less 7:00 is 10:20:30 again.
    west.timeZone = {1, 7, 0};
    utc.timeZone = {0, 0, 0};
    // 10:21:30 is one minute away from EXIF, which is no time zone, so the XMP time is kept in
    // UTC.
    utc.minute = 21;
    corrected.timeZone = {0, 0, 0};
    // The offset is written as +00:00 here and not as Z. The hour of difference from EXIF is then
    // not read as a zone, and 11:20:30 stays.
    corrected.hour = 11;
    const std::pair<const char*, DateTime> cases[] = {
        {"2021-06-15T04:35:30Z", east},
        {"2021-06-15T17:20:30Z", west},
        {"2021-06-15T10:21:30Z", utc},
        {"2021-06-15T11:20:30+00:00", corrected},
        {"2021:06:14 08:00:00.000", {2021, 6, 14, 8}},
    };
    for (const auto& [xmp, expected] : cases)
        EXPECT_EQ(MakeMetadata({kExif, "DateTimeOriginal"}, xmp)->GetTagItem(TagId::ShotDateTime),
                  TagValue(expected))
            << xmp;
}

TEST(XmpDates, LoseNothingWhenTheFormIsWrittenBack)
{
    const VykTest::LogCapture log;
    const char* const moment = "2021-06-15T10:20:30";
    // A year, a month, or a day that EXIF does not share must come back as it was written, without
    // an invented month, day or time. 2021-06-15 gains the time of EXIF, and the unusable dates
    // are replaced by the moment of EXIF.
    const struct
    {
        Vyk::XmpTag place;
        const char* date;
        const char* expected;
    } cases[] = {
        {{kPhotoshop, "DateCreated"}, "1965", "1965"},
        {{kPhotoshop, "DateCreated"}, "2021-06", "2021-06"},
        {{kPhotoshop, "DateCreated"}, "1965-07-01", "1965-07-01"},
        {{kPhotoshop, "DateCreated"}, "1965-07-01T08:00", "1965-07-01T08:00"},
        {{kPhotoshop, "DateCreated"}, "2021-06-15", moment},
        // Drones without a clock, and damaged dates.
        {{kXmp, "CreateDate"}, "1970-01-01", moment},
        {{kXmp, "CreateDate"}, "0000-00-00", moment},
        {{kXmp, "CreateDate"}, "2021/06/15", moment},
    };
    for (const auto& [place, date, expected] : cases)
    {
        // Names the row in failures, as the checks below do not print the date themselves.
        SCOPED_TRACE(date);
        const auto metadata = MakeMetadata(place, date);
        const auto updated =
            Metadata::CreateUpdatedMetadata(*metadata, {}, {}, metadata->GetAllWritableTagItems());
        // Stops here on failure, because the pointer is dereferenced below.
        ASSERT_TRUE(updated);
        EXPECT_EQ(updated->GetXmpTagValue(place.ns, place.name), expected);
        // The value read must be the same before and after the update, even where the text was
        // left incomplete.
        EXPECT_EQ(updated->GetTagItem(TagId::CreateDateTime), metadata->GetTagItem(TagId::CreateDateTime));
    }
}
