/*
 * Checks dates, times and creators kept in IPTC datasets, and creators in an Exif tag. A date and
 * its time live in two separate datasets, and the functions under test are given the date's tag
 * and find the time's tag themselves. Each test creates an empty IPTC block first, because the
 * values are set in an existing block.
 */
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Iptc/IptcRecords.h>
#include <Vyk/Metadata/Iptc/IptcValues.h>

#include "Metadata/Iptc/IptcDates.h"
#include "Support/LogCapture.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace Vyk::Metadata;
using testing::ElementsAre;
using testing::Optional;
using VykTest::LogCapture;

TEST(IptcDates, ReadsDateAndTimeFromTheirDatasets)
{
    using Zone = DateTime::TimeZoneOffset;
    const DateTime local{2024, 3, 15, 8, 15, 0};
    // Returns the same local time with a zone. The first number of a zone is 0 for plus and 1 for
    // minus, so {1, 2, 30} stands for -02:30.
    const auto with = [&](const Zone& zone) {
        DateTime value = local;
        value.timeZone = zone;
        return value;
    };
    struct
    {
        const char* date;
        const char* time;
        std::optional<DateTime> value;
        // An empty message means that the log is not checked.
        const char* message;
    } const cases[] = {
        {"20240315", "081500", local, ""},
        {"20240315", "081500+0200", with({0, 2, 0}), ""},
        {"20240315", "081500-02:30", with({1, 2, 30}), ""},
        {"20240315", "081500Z", local, ""},
        {"2024", "081500", {}, "INFO Vyk::Metadata::LoadDateTimeFromIptc: Incorrect IPTC date 2024."},
        {"20240315", "8", {}, "Incorrect IPTC time 8. Expected format is hhmmss"},
        {"20240315", "ab1500", {}, "Incorrect IPTC time ab1500."},
    };
    for (const auto& [date, time, value, message] : cases)
    {
        LogCapture log;
        VYKExifLocal exif;
        CreateBinaryIptcIfMissing(IptcLocations[0], exif);
        SetIptcTagValue(exif, IPTCTag::DateCreated, date);
        // A date without its time gives no value, whether or not the date itself is well formed.
        EXPECT_EQ(LoadDateTimeFromIptc(exif, IPTCTag::DateCreated), std::nullopt);
        SetIptcTagValue(exif, IPTCTag::TimeCreated, time);
        // A time ending in Z reads like one without a zone, and the colon in an offset is
        // optional.
        EXPECT_EQ(LoadDateTimeFromIptc(exif, IPTCTag::DateCreated), value) << date << time;
        EXPECT_TRUE(*message == 0 || log.Contains(message)) << message;
    }
}

TEST(IptcDates, WritesAndRemovesBothDatasets)
{
    LogCapture log;
    VYKExifLocal exif;
    CreateBinaryIptcIfMissing(IptcLocations[0], exif);
    // Single digits check the padding: the date becomes 20240305 and the time 070809, followed by
    // the offset without a colon.
    const DateTime value{2024, 3, 5, 7, 8, 9, 0, DateTime::TimeZoneOffset{1, 5, 30}};
    EXPECT_TRUE(WriteDateTimeToIptc(IPTCTag::DigitalCreationDate, value, exif));
    EXPECT_EQ(GetIptcTagValue(exif, IPTCTag::DigitalCreationDate), Vyk::Value("20240305"));
    EXPECT_EQ(GetIptcTagValue(exif, IPTCTag::DigitalCreationTime), Vyk::Value("070809-0530"));
    EXPECT_EQ(LoadDateTimeFromIptc(exif, IPTCTag::DigitalCreationDate), value);
    EXPECT_TRUE(RemoveDateTimeFromIptc(IPTCTag::DigitalCreationDate, exif));
    // Removing by the date's tag must take the time with it.
    EXPECT_FALSE(GetIptcTagValue(exif, IPTCTag::DigitalCreationTime).IsValid());

    // Headline has no time tag to go with it, so nothing can be written as a date.
    EXPECT_FALSE(WriteDateTimeToIptc(IPTCTag::Headline, value, exif));
    EXPECT_TRUE(log.Contains("Failed to find the corresponding time tag for 11"));
}

TEST(IptcDates, CreatorsAreOneText)
{
    constexpr VYKPropertyID kArtist{0, 315};
    VYKExifLocal exif;
    CreateBinaryIptcIfMissing(IptcLocations[0], exif);
    EXPECT_EQ(ReadContactCreatorFromExif(exif, kArtist), std::nullopt);
    EXPECT_EQ(ReadContactCreatorFromIptc(exif, IPTCTag::Byline), std::nullopt);
    // An empty path names no tag, so the write is refused.
    EXPECT_FALSE(WriteContactCreatorToExif({"Ann"}, {}, exif));
    EXPECT_TRUE(WriteContactCreatorToExif({"Ann", "Bob"}, kArtist, exif));
    // The name is given with a Latin-1 byte, yet it is read back below as UTF-8.
    EXPECT_TRUE(WriteContactCreatorToIptc({"Andr\xE9", "Bob"}, exif, IPTCTag::Byline));
    // Several creators are joined with spaces when written, so they come back as one element.
    EXPECT_THAT(ReadContactCreatorFromExif(exif, kArtist), Optional(ElementsAre("Ann Bob")));
    EXPECT_THAT(ReadContactCreatorFromIptc(exif, IPTCTag::Byline), Optional(ElementsAre("Andr\u00E9 Bob")));
}
