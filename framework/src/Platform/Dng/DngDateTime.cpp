/*
 * Writes date and time records as ISO 8601 text and fills them from the system clock. Encoding
 * depends on IsValid and leaves out the parts that are missing or unusable, from the time zone up
 * to the whole text. CurrentDateTimeAndZone resets the record before it sets local time and
 * offset.
 */
#include <Vyk/Platform/DngDateTime.h>

#include <algorithm>
#include <ctime>

#include <fmt/format.h>

inline namespace VykDng
{

// Year, month and day count from 1, so a zero in one of them makes the date invalid, while a time
// of 0:00:00 is valid.
bool dng_date_time::IsValid() const
{
    return fYear >= 1 && fYear <= 9999 && fMonth >= 1 && fMonth <= 12 && fDay >= 1 && fDay <= 31 &&
           fHour <= 23 && fMinute <= 59 && fSecond <= 59;
}

std::string dng_date_time_info::Encode_ISO_8601() const
{
    if (!dateTime.IsValid()) return {};
    std::string text = fmt::format("{:04}-{:02}-{:02}", dateTime.fYear, dateTime.fMonth, dateTime.fDay);
    if (dateOnly) return text;

    text += fmt::format("T{:02}:{:02}:{:02}", dateTime.fHour, dateTime.fMinute, dateTime.fSecond);
    const bool digitsOnly =
        std::all_of(subseconds.begin(), subseconds.end(), [](char c) { return c >= '0' && c <= '9'; });
    // An empty string passes the digit test too, so it is ruled out separately to avoid a lone
    // point. Subseconds with other characters are dropped and the time is still written.
    if (!subseconds.empty() && digitsOnly) text += '.' + subseconds;
    if (!timeZone.IsValid()) return text;

    // The sign is written apart from the digits: -210 minutes gives 210 / 60 = 3 and 210 % 60 =
    // 30, so "-03:30".
    const int minutes = std::abs(timeZone.OffsetMinutes());
    if (minutes == 0) return text + 'Z';
    return text +
           fmt::format("{}{:02}:{:02}", timeZone.OffsetMinutes() < 0 ? '-' : '+', minutes / 60, minutes % 60);
}

void CurrentDateTimeAndZone(dng_date_time_info& info)
{
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);

    info = dng_date_time_info();
    // std::tm counts years from 1900 and months from 0.
    info.dateTime.fYear = static_cast<std::uint32_t>(local.tm_year + 1900);
    info.dateTime.fMonth = static_cast<std::uint32_t>(local.tm_mon + 1);
    info.dateTime.fDay = static_cast<std::uint32_t>(local.tm_mday);
    info.dateTime.fHour = static_cast<std::uint32_t>(local.tm_hour);
    info.dateTime.fMinute = static_cast<std::uint32_t>(local.tm_min);
    // tm_sec can be 60 in a leap second, which IsValid would refuse.
    info.dateTime.fSecond = static_cast<std::uint32_t>(std::min(local.tm_sec, 59));
    // tm_gmtoff is in seconds east of UTC: 3600 becomes 60 minutes.
    info.timeZone.SetOffsetMinutes(static_cast<std::int32_t>(local.tm_gmtoff / 60));
}

}  // namespace VykDng
