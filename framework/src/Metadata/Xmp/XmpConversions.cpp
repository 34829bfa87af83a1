/*
 * Converts property values between text and numbers, truth values and dates. A converter from text
 * refuses empty input first, then raises XMP_Error for whatever it cannot read to the end. Dates
 * go through DateReader, which consumes its text from the front: ReadDay, ReadTime and
 * ReadTimeZone take their parts in that order and fill one XMP_DateTime. ConvertFromDate writes
 * the same parts and leaves off trailing ones that are unset, so a bare year stays a bare year.
 */
#include "Foundation/Text/AsciiCase.h"
#include "Metadata/Xmp/XmpToolkit.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdlib>
#include <string_view>

#include <fmt/format.h>
#include <locale.h>

// How the toolkit writes numbers, truth values and dates as text. exempi's own functions for them print
// on standard error, and they cannot tell a date in UTC from one without time zone.

inline namespace VykXmp
{

namespace
{

// The converters from text call this first. Empty text therefore raises BadValue, while text of
// blanks alone goes on to the parsing and raises BadParam.
void RefuseEmpty(const std::string& text)
{
    if (text.empty()) throw XMP_Error(kXMPErr_BadValue, "Empty convert-from string");
}

std::string_view TrimBlanks(std::string_view text)
{
    constexpr std::string_view kBlanks = " \t\r\n\v\f";
    // In text of blanks alone the search finds nothing; the minimum then removes the whole text
    // instead of reaching past its end.
    text.remove_prefix(std::min(text.find_first_not_of(kBlanks), text.size()));
    return text.substr(0, text.find_last_not_of(kBlanks) + 1);
}

/// Some programs write whole numbers, such as ratings, as 3.0.
bool IsZeroFraction(std::string_view text)
{
    // Accepts "", ".0" and ".000", but not ".05" or a lone point. The search starts at 1 to step
    // over the point.
    return text.empty() ||
           (text.starts_with(".0") && text.find_first_not_of('0', 1) == std::string_view::npos);
}

/// Reads a date from left to right.
class DateReader
{
public:
    explicit DateReader(std::string_view text) : rest_(text) {}

    bool AtEnd() const { return rest_.empty(); }
    // The null character at the end lets callers compare without asking AtEnd first.
    char Next() const { return rest_.empty() ? '\0' : rest_.front(); }

    bool Skip(char c)
    {
        if (Next() != c) return false;
        rest_.remove_prefix(1);
        return true;
    }

    void Expect(char c)
    {
        if (!Skip(c)) Refuse();
    }

    std::int32_t Number(std::int32_t largest = INT32_MAX)
    {
        std::int32_t value = 0;
        const auto [end, error] = std::from_chars(rest_.data(), rest_.data() + rest_.size(), value);
        // from_chars stops at the first character that is no digit: "2024-05" gives 2024 and
        // leaves "-05". It also takes a minus sign, hence the test for negative values.
        if (error != std::errc() || value < 0 || value > largest) Refuse();
        rest_.remove_prefix(static_cast<std::size_t>(end - rest_.data()));
        return value;
    }

    std::int32_t Nanoseconds()
    {
        if (Next() < '0' || Next() > '9') Refuse();
        std::int32_t value = 0;
        // The first digit counts 100,000,000, so "25" gives 250,000,000. After nine digits the
        // unit is 0; further digits are consumed but add nothing.
        for (std::int32_t unit = 100'000'000; Next() >= '0' && Next() <= '9'; unit /= 10)
        {
            value += (Next() - '0') * unit;
            rest_.remove_prefix(1);
        }
        return value;
    }

    [[noreturn]] static void Refuse() { throw XMP_Error(kXMPErr_BadParam, "Invalid year in date string"); }

private:
    std::string_view rest_;
};

// Month and day may be missing from the end. Their fields then keep what a fresh XMP_DateTime
// holds.
void ReadDay(DateReader& reader, XMP_DateTime& date)
{
    date.year = reader.Number();
    if (!reader.Skip('-')) return;
    date.month = reader.Number(12);
    if (reader.Skip('-')) date.day = reader.Number(31);
}

void ReadTime(DateReader& reader, XMP_DateTime& date)
{
    date.hour = reader.Number(23);
    reader.Expect(':');
    date.minute = reader.Number(59);
    if (reader.Skip(':')) date.second = std::min(reader.Number(60), 59);  // without leap seconds
    if (reader.Skip('.')) date.nanoSecond = reader.Nanoseconds();
}

// No text left means no time zone, which is not the same as UTC. 'Z' sets hasTimeZone and leaves
// tzSign alone; ConvertFromDate prints Z for a sign of 0.
void ReadTimeZone(DateReader& reader, XMP_DateTime& date)
{
    if (reader.AtEnd()) return;
    date.hasTimeZone = true;
    if (reader.Skip('Z')) return;
    date.tzSign = reader.Skip('-') ? -1 : 1;
    if (date.tzSign == 1) reader.Expect('+');
    date.tzHour = reader.Number();
    reader.Expect(':');
    date.tzMinute = reader.Number();
    if (date.tzHour > 23 || date.tzMinute > 59) DateReader::Refuse();
}

// Month and day may be 0, which ConvertFromDate takes as unset. The limits also keep each number
// within its fixed width; a year above 9999 would need a fifth digit.
bool IsWritable(const XMP_DateTime& date)
{
    const auto within = [](std::int32_t value, std::int32_t largest) {
        return value >= 0 && value <= largest;
    };
    return within(date.year, 9999) && within(date.month, 12) && within(date.day, 31) &&
           within(date.hour, 23) && within(date.minute, 59) && within(date.second, 59) &&
           within(date.nanoSecond, 999'999'999) && within(date.tzHour, 23) && within(date.tzMinute, 59);
}

}  // namespace

bool SXMPUtils::ConvertToBool(const std::string& text)
{
    RefuseEmpty(text);
    const std::string lower = Vyk::ToLowerAscii(text);
    if (lower == "true" || lower == "t" || lower == "1") return true;
    if (lower == "false" || lower == "f" || lower == "0") return false;
    throw XMP_Error(kXMPErr_BadParam, "Invalid Boolean string");
}

std::int32_t SXMPUtils::ConvertToInt(const std::string& text)
{
    RefuseEmpty(text);
    std::string_view digits = TrimBlanks(text);
    // from_chars knows neither "0x" nor a leading plus, so both are cut off before it. "+-5" keeps
    // its plus and is refused.
    const bool hexadecimal = digits.starts_with("0x");
    if (hexadecimal)
        digits.remove_prefix(2);
    else if (digits.starts_with('+') && !digits.starts_with("+-"))
        digits.remove_prefix(1);

    std::int32_t value = 0;
    const char* const last = digits.data() + digits.size();
    const auto [end, error] = std::from_chars(digits.data(), last, value, hexadecimal ? 16 : 10);
    if (error == std::errc::result_out_of_range) throw XMP_Error(kXMPErr_BadValue, "Overflow condition");
    // "3.0" stops at ".0" and gives 3; "3.5" is refused rather than rounded.
    if (error != std::errc() || !IsZeroFraction({end, last}))
        throw XMP_Error(kXMPErr_BadParam, "Invalid integer string");
    return value;
}

double SXMPUtils::ConvertToFloat(const std::string& text)
{
    RefuseEmpty(text);
    // The plain locale keeps the decimal point a point, whatever locale the host has set. It is
    // created once and kept.
    static const locale_t kPlainLocale = newlocale(LC_ALL_MASK, "C", nullptr);
    const std::string number(TrimBlanks(text));
    char* end = nullptr;
    const double value = strtod_l(number.c_str(), &end, kPlainLocale);
    // An infinite result stands for overflow or for a written infinity; both are refused.
    if (number.empty() || *end != '\0' || std::abs(value) == HUGE_VAL)
        throw XMP_Error(kXMPErr_BadParam, "Invalid float string");
    return value;
}

XMP_DateTime SXMPUtils::ConvertToDate(const std::string& text)
{
    RefuseEmpty(text);
    DateReader reader(text);
    XMP_DateTime date;
    ReadDay(reader, date);
    if (reader.Skip('T'))
    {
        ReadTime(reader, date);
        ReadTimeZone(reader, date);
    }
    if (!reader.AtEnd()) DateReader::Refuse();
    return date;
}

std::string SXMPUtils::ConvertFromFloat(double value) { return fmt::format("{:f}", value); }

std::string SXMPUtils::ConvertFromDate(const XMP_DateTime& value)
{
    if (!IsWritable(value)) throw XMP_Error(kXMPErr_BadValue, "Invalid date");
    // A time zone alone counts as a time, so midnight in UTC is still written with its time.
    const bool hasTime = value.hour || value.minute || value.second || value.nanoSecond || value.hasTimeZone;
    std::string text = fmt::format("{:04}", value.year);
    if (!hasTime && value.month == 0) return text;
    // A time needs a full date before it, so an unset month or day becomes 01: year 2024 with hour
    // 8 gives "2024-01-01T08:00".
    text += fmt::format("-{:02}", std::max(value.month, 1));
    if (!hasTime && value.day == 0) return text;
    text += fmt::format("-{:02}", std::max(value.day, 1));
    if (!hasTime) return text;

    text += fmt::format("T{:02}:{:02}", value.hour, value.minute);
    if (value.second || value.nanoSecond) text += fmt::format(":{:02}", value.second);
    if (value.nanoSecond)
    {
        text += fmt::format(".{:09}", value.nanoSecond);
        // Nanoseconds of 250,000,000 are first ".250000000", then ".25". As the number is not 0,
        // the cut cannot reach the point.
        text.erase(text.find_last_not_of('0') + 1);
    }
    if (!value.hasTimeZone) return text;
    if (value.tzSign == 0) return text + 'Z';
    return text + fmt::format("{}{:02}:{:02}", value.tzSign < 0 ? '-' : '+', value.tzHour, value.tzMinute);
}

}  // namespace VykXmp
