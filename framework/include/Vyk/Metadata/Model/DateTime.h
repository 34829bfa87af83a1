#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Platform/DngFwd.h>

#include <cstdint>
#include <iosfwd>
#include <optional>
#include <string>

class VYKExif;

namespace Vyk::Metadata
{

enum class TagId : std::int32_t;

/// Date and time as metadata record them: local time, with the offset from UTC when it is known.
struct DateTime
{
    struct TimeZoneOffset
    {
        std::int32_t sign = 0;  ///< 0 for UTC and east of it, 1 for west
        std::uint32_t hours = 0;
        std::uint32_t minutes = 0;

        bool operator==(const TimeZoneOffset&) const = default;
    };

    std::uint32_t year = 0;
    std::uint32_t month = 0;
    std::uint32_t day = 0;
    std::uint32_t hour = 0;
    std::uint32_t minute = 0;
    std::uint32_t second = 0;
    std::uint32_t milliseconds = 0;
    std::optional<TimeZoneOffset> timeZone = std::nullopt;

    bool operator==(const DateTime&) const = default;
};

VYK_API std::ostream& operator<<(std::ostream& stream, const DateTime& value);

/// True for a day that exists between the years 1400 and 9999 and a time without leap seconds.
VYK_API bool IsDateTimeValid(const DateTime& value);

/// True from UTC-12:00 to UTC+14:00.
VYK_API bool IsTimeZoneValid(const DateTime::TimeZoneOffset& offset);

// Texts

/// Reads "2021:06:15 10:20:30", with "-" for ":" and "T" or "|" for the blank too.
VYK_API std::optional<DateTime> DeserializeDateTimeFromExif(const std::string& text);

/// Reads a date, or a date and time joined by "T", without time zone.
VYK_API std::optional<DateTime> DeserializeDateTimeFromXMP(const std::string& text);

/// "2021:06:15 10:20:30"; empty for an invalid value.
VYK_API std::string SerializeToExif(const DateTime& value);

/// Reads "+02:00".
VYK_API std::optional<DateTime::TimeZoneOffset> ParseTimeZoneFromExifString(const std::string& text);
VYK_API std::string FormatTimeZone(const DateTime::TimeZoneOffset& offset);

enum class SubSecondsFormat : std::int32_t
{
    WithLeadingPoint = 0,
    DigitsOnly = 1,
};

/// Reads the digits after the decimal point of the seconds.
VYK_API std::optional<std::uint32_t> ConvertSubSecTimeToMs(const std::string& text);

/// ".12" or "12" for 120; empty for 0 and for a second or more.
VYK_API std::string FormatMilliseconds(std::uint32_t milliseconds, SubSecondsFormat format);

// Other sources

/// All numbers are 0 when the date is not valid.
VYK_API DateTime ConvertDateTimeFromDngFormat(const dng_date_time_info& info);

VYK_API DateTime GetCurrentDateTime();

// EXIF. A date tag is stored as up to three properties: date and time, sub-seconds, time zone.

/// The time zone comes from the maker note where EXIF has none.
VYK_API std::optional<DateTime> LoadDateTimeTagFromExif(const VYKExif& exif, TagId tag);
VYK_API bool WriteDateTimeTagToExif(const DateTime& value, VYKExif& exif, TagId tag);

}  // namespace Vyk::Metadata
