/*
 * Converts dates and times between the texts of EXIF and XMP, the DNG SDK's structure and
 * DateTime, and checks their ranges. EXIF text is checked, rewritten as ISO text and then parsed
 * by the XMP reader, which DNG values pass through too. That reader takes no time zone, so zones
 * are parsed and formatted apart from the date and added by the callers. Fractions of a second
 * have their own pair of conversions.
 */
#include <Vyk/Metadata/Model/DateTime.h>
#include <Vyk/Platform/DngDateTime.h>

#include "Foundation/Log/FileLog.h"
#include "Foundation/Log/FunctionName.h"

#include <algorithm>
#include <chrono>
#include <ostream>
#include <stdexcept>
#include <string_view>

#include <boost/date_time/gregorian/gregorian_types.hpp>
#include <boost/date_time/gregorian/parsers.hpp>
#include <boost/date_time/posix_time/posix_time_types.hpp>
#include <boost/date_time/posix_time/time_parsers.hpp>

namespace Vyk::Metadata
{

namespace
{

bool IsDigit(char c) { return c >= '0' && c <= '9'; }

// Both characters must be known to be digits, as nothing is checked here: "48" gives 4 * 10 + 8.
unsigned TwoDigits(const std::string& text, std::size_t at)
{
    return static_cast<unsigned>((text[at] - '0') * 10 + (text[at + 1] - '0'));
}

/// Each 0 of the pattern stands for a digit, each : for a date separator, the blank for that before the time.
bool HasExifForm(const std::string& text)
{
    constexpr std::string_view kPattern = "0000:00:00 00:00:00";
    const auto fits = [](char pattern, char c) {
        if (pattern == '0') return IsDigit(c);
        return std::string_view(pattern == ':' ? ":-" : " T|").find(c) != std::string_view::npos;
    };
    // The comparison covers the length as well, so the positions read after it exist and hold
    // digits. Month and day are left to the parser.
    return std::equal(kPattern.begin(), kPattern.end(), text.begin(), text.end(), fits) &&
           TwoDigits(text, 11) <= 23 && TwoDigits(text, 14) <= 59 && TwoDigits(text, 17) <= 59;
}

/// Boost would take its hours for a part of the seconds.
void RefuseTimeZone(const std::string& text)
{
    // In "2024-05-01T10:20:30+02:00" the plus sign after the T causes the refusal. A text without
    // a T passes, so a date alone can still be parsed.
    const std::size_t time = text.find('T');
    if (time != text.npos && text.find_first_not_of("0123456789:.,", time + 1) != text.npos)
        throw std::invalid_argument("the time has a time zone, or is no number");
}

DateTime FromDate(const boost::gregorian::date& date)
{
    // Boost's special values, such as not-a-date-time, have no year, month or day to take.
    if (date.is_special()) throw std::out_of_range("the date is no calendar day");
    const auto ymd = date.year_month_day();
    DateTime value;
    value.year = ymd.year;
    value.month = ymd.month;
    value.day = ymd.day;
    return value;
}

DateTime FromTime(const boost::posix_time::ptime& time)
{
    DateTime value = FromDate(time.date());
    const boost::posix_time::time_duration timeOfDay = time.time_of_day();
    value.hour = static_cast<std::uint32_t>(timeOfDay.hours());
    value.minute = static_cast<std::uint32_t>(timeOfDay.minutes());
    value.second = static_cast<std::uint32_t>(timeOfDay.seconds());
    // The total includes the whole seconds, which the remainder drops: 30.25 s are 30250000
    // microseconds, then 30250, then 250. Smaller fractions are cut off, not rounded.
    value.milliseconds = static_cast<std::uint32_t>(timeOfDay.total_microseconds() / 1000 % 1000);
    return value;
}

}  // namespace

std::ostream& operator<<(std::ostream& stream, const DateTime& value)
{
    stream << "D=" << value.day << " M=" << value.month << " Y=" << value.year << " h=" << value.hour
           << " m=" << value.minute << " s=" << value.second;
    if (value.milliseconds != 0) stream << " msec= " << value.milliseconds;
    if (value.timeZone)
        stream << " (UTC" << (value.timeZone->sign == 0 ? '+' : '-') << value.timeZone->hours << ':'
               << value.timeZone->minutes << ')';
    return stream;
}

bool IsDateTimeValid(const DateTime& value)
{
    if (value.milliseconds > 999 || value.hour > 23 || value.minute > 59 || value.second > 59) return false;
    // The limits come before the calendar check because std::chrono keeps month and day in small
    // types and would not hold a large number reliably. Zeros and days such as 30 February are
    // refused by ok().
    if (value.day > 31 || value.month > 12 || value.year < 1400 || value.year > 9999) return false;
    return std::chrono::year_month_day(std::chrono::year(static_cast<int>(value.year)),
                                       std::chrono::month(value.month), std::chrono::day(value.day))
        .ok();
}

// Accepts -12:00 to +14:00. The outermost hour is allowed just with zero minutes, so +14:00 passes
// and +14:30 does not.
bool IsTimeZoneValid(const DateTime::TimeZoneOffset& offset)
{
    const std::uint32_t largest = offset.sign == 0 ? 14 : 12;
    return offset.minutes < 60 &&
           (offset.hours < largest || (offset.hours == largest && offset.minutes == 0));
}

std::optional<DateTime> DeserializeDateTimeFromExif(const std::string& text)
{
    if (!HasExifForm(text)) return {};
    std::string iso = text;
    // "2024:05:01 10:20:30" becomes "2024-05-01T10:20:30". The form check has made sure that these
    // positions exist and hold separators.
    iso[4] = iso[7] = '-';
    iso[10] = 'T';
    iso[13] = iso[16] = ':';
    return DeserializeDateTimeFromXMP(iso);
}

std::optional<DateTime> DeserializeDateTimeFromXMP(const std::string& text)
{
    // Kept outside the handler because the exception is gone once that ends, while the second
    // attempt still needs its text for the log.
    std::string firstError;
    try
    {
        RefuseTimeZone(text);
        return FromTime(boost::posix_time::from_iso_extended_string(text));
    }
    catch (const std::exception& error)
    {
        firstError = error.what();
    }

    // A date alone, like "2024-05-01", has 10 characters. Longer texts are not tried as one, so a
    // bad time is not quietly dropped.
    if (text.size() > 10)
        return NoteFmt<std::nullopt>("{}::{} failed to parse time ({}) as ISO string with the exception: {}",
                                     VYK_FUNCTION, __LINE__, text, firstError);
    try
    {
        // Sets year, month and day; the time keeps the values of a default DateTime.
        return FromDate(boost::gregorian::from_simple_string(text));
    }
    catch (const std::exception& error)
    {
        return NoteFmt<std::nullopt>(
            "{}::{} failed to parse time ({}) both as an ISO (with the expection {}) and a simple string "
            "with the exception: {}",
            VYK_FUNCTION, __LINE__, text, firstError, error.what());
    }
}

std::string SerializeToExif(const DateTime& value)
{
    // An empty text means an invalid value. Milliseconds and time zone are not part of this form.
    if (!IsDateTimeValid(value)) return {};
    return fmt::format("{:04d}:{:02d}:{:02d} {:02d}:{:02d}:{:02d}", value.year, value.month, value.day,
                       value.hour, value.minute, value.second);
}

std::optional<DateTime::TimeZoneOffset> ParseTimeZoneFromExifString(const std::string& text)
{
    // The length is tested first so that the positions after it can be read. "-05:30" gives a
    // negative offset of 5 hours and 30 minutes.
    const bool matches = text.size() == 6 && (text[0] == '+' || text[0] == '-') && text[3] == ':' &&
                         IsDigit(text[1]) && IsDigit(text[2]) && IsDigit(text[4]) && IsDigit(text[5]);
    if (!matches) return {};
    const DateTime::TimeZoneOffset offset{text[0] == '-', TwoDigits(text, 1), TwoDigits(text, 4)};
    // A text of another form gives nothing silently; one with the right form but an impossible
    // offset, such as "+15:00", is logged.
    if (IsTimeZoneValid(offset)) return offset;
    return NoteFmt<std::nullopt>("{}: incorrect time zone {}", VYK_FUNCTION, text);
}

std::string FormatTimeZone(const DateTime::TimeZoneOffset& offset)
{
    return fmt::format("{}{:02}:{:02}", offset.sign == 0 ? '+' : '-', offset.hours, offset.minutes);
}

std::optional<std::uint32_t> ConvertSubSecTimeToMs(const std::string& text)
{
    if (text.empty()) return {};
    if (!std::all_of(text.begin(), text.end(), IsDigit))
        return FailFmt<std::nullopt>("{}::{} time value ({}) is invalid.", VYK_FUNCTION, __LINE__, text);
    // The digits are a decimal fraction, so "5" means 500 ms and "25" means 250. More than three
    // are cut, "123456" to 123, which also keeps long texts from overflowing the number.
    return static_cast<std::uint32_t>(std::stoul((text + "00").substr(0, 3)));
}

std::string FormatMilliseconds(std::uint32_t milliseconds, SubSecondsFormat format)
{
    // Zero gives an empty text, which means that there is no fraction to store.
    if (milliseconds == 0 || milliseconds > 999) return {};
    std::string text =
        fmt::format("{}{:03}", format == SubSecondsFormat::WithLeadingPoint ? "." : "", milliseconds);
    // Zeros at the end add nothing to a fraction: 250 becomes "25", while 5 stays "005". A digit
    // always remains, since zero was excluded above.
    text.erase(text.find_last_not_of('0') + 1);
    return text;
}

DateTime ConvertDateTimeFromDngFormat(const dng_date_time_info& info)
{
    // The zone is cleared in a copy because the parser refuses texts that have one; the original
    // still supplies the offset below.
    dng_date_time_info withoutZone = info;
    withoutZone.timeZone.Clear();
    const std::string text = withoutZone.Encode_ISO_8601();
    std::optional<DateTime> value = DeserializeDateTimeFromXMP(text);
    if (!value)
    {
        // A failure is logged and gives a default DateTime, so callers that must know have to
        // check the value.
        LogErrorFmt("{}::{} failed to parse time ({})", VYK_FUNCTION, __LINE__, text);
        return {};
    }
    if (info.timeZone.IsValid())
    {
        const std::int32_t offset = info.timeZone.OffsetMinutes();
        // The sign is kept apart, so the split works on the absolute value: -330 minutes become a
        // negative offset of 5 hours and 30 minutes.
        const auto minutes = static_cast<std::uint32_t>(std::abs(offset));
        value->timeZone = {offset < 0, minutes / 60, minutes % 60};
    }
    return *value;
}

DateTime GetCurrentDateTime()
{
    dng_date_time_info now;
    CurrentDateTimeAndZone(now);
    return ConvertDateTimeFromDngFormat(now);
}

}  // namespace Vyk::Metadata
