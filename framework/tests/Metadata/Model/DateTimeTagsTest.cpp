/*
 * Writes, loads and removes dates in an Exif store and looks at the single tags behind them. A
 * date is spread over a tag for date and time, one for the fraction and one for the time zone,
 * which have to be written and removed together. The captured log tells a tag that is just absent
 * from a value that is refused.
 */
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Model/DateTime.h>

#include "Metadata/Model/DateTimeTags.h"
#include "Support/LogCapture.h"

#include <gtest/gtest.h>

using namespace Vyk::Metadata;

namespace
{

std::string TextAt(const VYKExif& exif, const VYKPropertyID& path)
{
    // Stays as it is when GetTagValueAs sets nothing.
    std::string text = "(absent)";
    exif.GetTagValueAs(path, &text);
    return text;
}

}  // namespace

TEST(DateTimeTagsTest, ADateIsUpToThreeTags)
{
    VykTest::LogCapture log;
    VYKExifLocal exif;
    DateTime value{2021, 5, 5, 7, 8, 9, 120, DateTime::TimeZoneOffset{0, 2, 0}};
    for (const TagId tag : {TagId::ShotDateTime, TagId::CreateDateTime, TagId::ModifyDateTime})
    {
        EXPECT_FALSE(LoadDateTimeTagFromExif(exif, tag));
        EXPECT_TRUE(WriteDateTimeTagToExif(value, exif, tag));
        EXPECT_EQ(LoadDateTimeTagFromExif(exif, tag), value);
    }
    EXPECT_EQ(TextAt(exif, {0, 306}), "2021:05:05 07:08:09");
    // 120 milliseconds are .12 of a second, stored without the point and the last zero.
    EXPECT_EQ(TextAt(exif, {0, 34665, 0x9290}), "12");
    EXPECT_EQ(TextAt(exif, {0, 34665, 0x9010}), "+02:00");

    // A date without fraction and zone must remove the tags of the one before, or they would be
    // read as part of the new date.
    value.milliseconds = 0;
    value.timeZone.reset();
    EXPECT_TRUE(WriteDateTimeTagToExif(value, exif, TagId::ModifyDateTime));
    EXPECT_FALSE(exif.HasTag({0, 34665, 0x9290}) || exif.HasTag({0, 34665, 0x9010}));
    EXPECT_TRUE(RemoveDateTimeTagFromExif(exif, TagId::ShotDateTime));
    EXPECT_FALSE(LoadDateTimeTagFromExif(exif, TagId::ShotDateTime) || exif.HasTag({0, 34665, 0x9291}));
    EXPECT_TRUE(log.Lines().empty());
}

TEST(DateTimeTagsTest, RefusesWhatIsNoDate)
{
    VykTest::LogCapture log;
    VYKExifLocal exif;
    EXPECT_FALSE(WriteDateTimeTagToExif({2021, 2, 29}, exif, TagId::ModifyDateTime));
    EXPECT_FALSE(exif.HasTag({0, 306}));
    // Set directly, past the check of the writer, to get a text with a Z at its end.
    exif.SetTagValue({0, 306}, "2021:05:05 07:08:09Z");
    EXPECT_FALSE(LoadDateTimeTagFromExif(exif, TagId::ModifyDateTime));
    EXPECT_TRUE(log.Contains("tag 0:306 value (2021:05:05 07:08:09Z) is not standard."));
    // A tag that has no place for a date throws, while a bad value just gives no date.
    EXPECT_THROW(LoadDateTimeTagFromExif(exif, TagId::ISO), std::runtime_error);
    EXPECT_TRUE(log.Contains("failed to find locations for ISO"));
}
