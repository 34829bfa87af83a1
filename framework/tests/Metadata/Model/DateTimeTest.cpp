/*
 * Checks how dates, time zones and fractions of a second are read from text, validated and written
 * back. Shown prints a date, or gives an empty text for none, so a refused input compares equal to
 * "". Where a LogCapture stands, it separates two kinds of refusal: some input gives no value in
 * silence, and other input also leaves a line in the log.
 */
#include <Vyk/Metadata/Model/DateTime.h>
#include <Vyk/Platform/DngDateTime.h>

#include "Support/LogCapture.h"

#include <sstream>

#include <gtest/gtest.h>

using namespace Vyk::Metadata;

namespace
{

template <class T>
std::string Shown(const std::optional<T>& value)
{
    std::ostringstream text;
    if (value) text << *value;
    return text.str();
}

}  // namespace

TEST(DateTimeTest, ReadsDatesOfExifAndXmp)
{
    VykTest::LogCapture log;
    const std::string date = "D=15 M=6 Y=2021 h=10 m=20 s=30";
    // Other separators are accepted here. A fraction, a blank at the end or a missing time is not,
    // as the next loop shows.
    for (const char* text : {"2021:06:15 10:20:30", "2021-06:15T10-20:30", "2021:06:15|10:20:30"})
        EXPECT_EQ(Shown(DeserializeDateTimeFromExif(text)), date) << text;
    for (const char* text : {"2021:06:15 10:20:30.123", "2021:06:15 24:00:00", "2021:06:15 10:60:00",
                             "2021:06:15 10:20:30 ", "2021:06:15", ""})
        EXPECT_EQ(Shown(DeserializeDateTimeFromExif(text)), "") << text;

    // Digits beyond the milliseconds are cut and not rounded: .1239 gives 123.
    EXPECT_EQ(Shown(DeserializeDateTimeFromXMP("2021-06-15T10:20:30.1239")), date + " msec= 123");
    EXPECT_EQ(Shown(DeserializeDateTimeFromXMP("2021-06-15")), "D=15 M=6 Y=2021 h=0 m=0 s=0");
    EXPECT_EQ(Shown(DeserializeDateTimeFromXMP("2021-6-5")), "D=5 M=6 Y=2021 h=0 m=0 s=0");
    // Hour 24 runs on into the next day, so 24:30 on 31 January is 0:30 on 1 February. The Exif
    // reader refuses the hour 24 above.
    EXPECT_EQ(Shown(DeserializeDateTimeFromXMP("2020-01-31T24:30:00")), "D=1 M=2 Y=2020 h=0 m=30 s=0");
    EXPECT_TRUE(log.Lines().empty());
}

TEST(DateTimeTest, UnreadableDatesAreLogged)
{
    VykTest::LogCapture log;
    // These have the right shape, but the calendar has no such day. That is logged, unlike the
    // refusals of the test before.
    for (const char* text : {"0000:00:00 00:00:00", "2021:02:30 10:00:00"})
        EXPECT_FALSE(DeserializeDateTimeFromExif(text)) << text;
    EXPECT_FALSE(DeserializeDateTimeFromXMP("2021-06-15 10:20:30"));
    // Two Exif texts and one XMP text make three lines. The count has to come before the inputs
    // below, which add lines of their own.
    EXPECT_EQ(log.Lines().size(), 3u);
    EXPECT_TRUE(
        log.Contains("failed to parse time (2021-06-15 10:20:30) as ISO string with the exception: "));
    for (const char* text : {"2021-06-15T10:20:30-05:00", "2021-06-15T10:20:30.1234567Z"})
        EXPECT_FALSE(DeserializeDateTimeFromXMP(text)) << text;
    for (const char* text : {"", "T", "abc", "2021", "-------", "infinity", "not-a-date"})
        EXPECT_FALSE(DeserializeDateTimeFromXMP(text)) << text;
    EXPECT_FALSE(DeserializeDateTimeFromXMP("not-a-date-time"));
    EXPECT_TRUE(log.Contains("failed to parse time (abc) both as an ISO (with the expection "));
}

TEST(DateTimeTest, ChecksTheCalendar)
{
    const auto valid = [](DateTime value) { return IsDateTimeValid(value); };
    EXPECT_TRUE(valid({2020, 2, 29, 23, 59, 59, 999, {}}));
    EXPECT_FALSE(valid({2021, 2, 29}));
    EXPECT_TRUE(valid({1400, 1, 1}) && valid({9999, 12, 31}));
    EXPECT_FALSE(valid({1399, 1, 1}) || valid({10000, 1, 1}) || valid({2020, 0, 1}) || valid({2020, 1, 0}));
    // 257 is 256 + 1 and would pass as 1 if it were cut to a byte before the check.
    EXPECT_FALSE(valid({2020, 257, 1}) || valid({2020, 1, 257}));
    EXPECT_FALSE(valid({2020, 1, 1, 24}) || valid({2020, 1, 1, 0, 60}) || valid({2020, 1, 1, 0, 0, 60}));
    EXPECT_FALSE(valid({2020, 1, 1, 0, 0, 0, 1000, {}}));
    EXPECT_EQ(SerializeToExif({2021, 5, 5, 7, 8, 9}), "2021:05:05 07:08:09");
    EXPECT_EQ(SerializeToExif({2021, 2, 29}), "");
}

TEST(DateTimeTest, ReadsAndWritesTimeZones)
{
    VykTest::LogCapture log;
    // Reading and formatting must give back the same text, up to the limits +14:00 and -12:00.
    for (const char* text : {"+14:00", "-12:00", "-11:59", "+13:45", "+00:00"})
        EXPECT_EQ(FormatTimeZone(ParseTimeZoneFromExifString(text).value()), text);
    for (const char* text : {"+5:30", "+05:30:00", "Z", " +05:30", ""})
        EXPECT_FALSE(ParseTimeZoneFromExifString(text)) << text;
    EXPECT_TRUE(log.Lines().empty());
    // The shape is right, but the offset is beyond a limit or has 60 minutes. This is logged,
    // while the wrong shapes above are refused in silence.
    for (const char* text : {"+14:01", "-12:30", "+05:60"})
        EXPECT_FALSE(ParseTimeZoneFromExifString(text)) << text;
    EXPECT_EQ(log.Lines().back(),
              "INFO Vyk::Metadata::ParseTimeZoneFromExifString: incorrect time zone +05:60");

    const DateTime local{2021, 5, 1, 10, 7, 0, 120, DateTime::TimeZoneOffset{0, 2, 0}};
    EXPECT_EQ(Shown(std::optional(local)), "D=1 M=5 Y=2021 h=10 m=7 s=0 msec= 120 (UTC+2:0)");
    DateTime other = local;
    // Sign 0 is plus and 1 is minus, so this turns UTC+2 into UTC-2.
    other.timeZone->sign = 1;
    EXPECT_NE(local, other);
    other.timeZone.reset();
    EXPECT_NE(local, other);
}

TEST(DateTimeTest, ReadsAndWritesFractionsOfASecond)
{
    VykTest::LogCapture log;
    // The digits follow a decimal point, so zeros in front count: "5" is 500 milliseconds and "05"
    // is 50. Digits after the third are dropped, which also covers 99999999999, a number too large
    // for 32 bits.
    const std::pair<const char*, std::uint32_t> fractions[] = {
        {"5", 500}, {"05", 50}, {"123", 123}, {"1234", 123}, {"000", 0}, {"99999999999", 999}};
    for (const auto& [text, milliseconds] : fractions)
        EXPECT_EQ(ConvertSubSecTimeToMs(text), milliseconds) << text;
    EXPECT_FALSE(ConvertSubSecTimeToMs(""));
    EXPECT_TRUE(log.Lines().empty());
    EXPECT_FALSE(ConvertSubSecTimeToMs("-5"));
    EXPECT_TRUE(log.Contains("time value (-5) is invalid."));

    // Zeros in front stay and those at the end go: 5 gives .005 and 120 gives .12. 1000 is a full
    // second and no fraction, so it gives an empty text, as 0 does.
    const std::pair<std::uint32_t, const char*> texts[] = {
        {5, ".005"}, {50, ".05"}, {105, ".105"}, {120, ".12"}, {500, ".5"}, {0, ""}, {1000, ""}};
    for (const auto& [milliseconds, text] : texts)
    {
        EXPECT_EQ(FormatMilliseconds(milliseconds, SubSecondsFormat::WithLeadingPoint), text);
        // Skips the point, which an empty text does not have.
        EXPECT_EQ(FormatMilliseconds(milliseconds, SubSecondsFormat::DigitsOnly), *text ? text + 1 : "");
    }
}

TEST(DateTimeTest, ConvertsDngDates)
{
    VykTest::LogCapture log;
    dng_date_time_info info;
    info.dateTime = {2021, 6, 15, 10, 20, 30};
    info.subseconds = "5";
    EXPECT_EQ(Shown(std::optional(ConvertDateTimeFromDngFormat(info))),
              "D=15 M=6 Y=2021 h=10 m=20 s=30 msec= 500");
    // 330 minutes are 5 * 60 + 30, and the minus becomes sign 1.
    info.timeZone.SetOffsetMinutes(-330);
    EXPECT_EQ(ConvertDateTimeFromDngFormat(info).timeZone, (DateTime::TimeZoneOffset{1, 5, 30}));
    EXPECT_EQ(info.Encode_ISO_8601(), "2021-06-15T10:20:30.5-05:30");
    // With dateOnly set, the hour 10 from above no longer counts.
    info.dateOnly = true;
    EXPECT_EQ(ConvertDateTimeFromDngFormat(info).hour, 0u);
    EXPECT_TRUE(log.Lines().empty());
    // An info without a date gives a default DateTime and a line in the log instead of an
    // exception.
    EXPECT_EQ(ConvertDateTimeFromDngFormat({}), DateTime());
    EXPECT_TRUE(log.Contains("ConvertDateTimeFromDngFormat::"));

    // The current time comes with a time zone and in whole seconds.
    const DateTime now = GetCurrentDateTime();
    EXPECT_TRUE(IsDateTimeValid(now) && now.timeZone && now.milliseconds == 0);
}
