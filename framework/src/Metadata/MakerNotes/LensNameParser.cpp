/*
 * Reads focal lengths and apertures from the text of a lens name. A regular expression, chosen by
 * format, finds the ranges; what follows them in the name is then searched for a teleconverter,
 * whose factor is applied to the values. The factor is kept in multiplier_, which each call to
 * Parse resets.
 */
#include <Vyk/Metadata/MakerNotes/LensAperture.h>
#include <Vyk/Metadata/MakerNotes/LensNameParser.h>

#include <array>
#include <charconv>
#include <regex>

namespace
{

using Rational = Vyk::Rational_T<unsigned int>;

/// Searching takes stack and time that grow with the text.
constexpr std::size_t kLongestName = 128;

struct Format
{
    // Shorter names are turned away before the pattern is run.
    std::size_t shortestName;
    std::regex pattern;
    // In the order of LensInfo, whatever the order in the text: "1:3.5-6.4/18-46" yields 18, 46,
    // 3.5, 6.4. Adding parentheses to a pattern shifts these numbers.
    std::array<std::size_t, 4> groups;  ///< of the four values of a LensInfo
};

struct Teleconverter
{
    float divisor;  ///< of codes above 10: "14" stands for 1.4
    std::regex pattern;
};

const Format* FindFormat(Vyk::LensNameFormat format)
{
    // The position in this list is the value of the LensNameFormat, so the order must follow the
    // enumeration. The list is built once, since compiling patterns is slow, and is never
    // destroyed, so it remains usable while the program exits.
    static const auto& formats = *new std::vector<Format>{
        {4,
         std::regex(R"((M\.)?(\s*(\d+(\.\d*)?|\.\d+)\s*)([-]\s*(\d+(\.\d*)?|\.\d+)\s*)?)"
                    R"((mm|\/|\s)+([F,f]+\/?|1:)(\d+(\.\d*)?|\.\d+)([-](\d+(\.\d*)?|\.\d+))?)"),
         {2, 6, 10, 13}},
        {5,
         std::regex(R"(1:((\d+(\.\d*)?|\.\d+))([-](\d+(\.\d*)?|\.\d+))?)"
                    R"(([\s\/]+)(\d+(\.\d*)?|\.\d+)([-](\d+(\.\d*)?|\.\d+))?)"),
         {8, 11, 1, 5}},
    };
    const auto index = static_cast<std::size_t>(format);
    return index < std::size(formats) ? &formats[index] : nullptr;
}

/// Empty for a number that no float holds.
std::optional<float> ReadNumber(const std::string& text)
{
    // The number parser does not skip blanks, which the first group of a pattern may include. Text
    // of blanks alone is clamped to its end and yields no number.
    const std::size_t start = std::min(text.find_first_not_of(" \t\n\v\f\r"), text.size());
    float number = 0;
    const auto result = std::from_chars(text.data() + start, text.data() + text.size(), number);
    return result.ec == std::errc() ? std::optional(number) : std::nullopt;
}

}  // namespace

namespace Vyk
{

std::optional<LensInfo> LensNameParser::Parse(LensNameFormat format, const std::string& name)
{
    // Done before any return, so that a name that fails to parse does not leave the factor of the
    // previous one.
    multiplier_.reset();
    const Format* spec = FindFormat(format);
    std::smatch match;
    if (!spec || name.size() < spec->shortestName || name.size() > kLongestName ||
        !std::regex_search(name, match, spec->pattern))
        return std::nullopt;

    std::array<float, 4> values{};
    for (std::size_t i = 0; i < values.size(); ++i)
    {
        // One number stands for both ends of a range.
        const bool isRange = match.length(spec->groups[i]) > 0;
        // The index i & 2 leads from 1 to 0 and from 3 to 2, so a missing upper end takes the
        // value of the lower one. The lower ends are mandatory in both patterns.
        const auto value = isRange ? ReadNumber(match.str(spec->groups[i])) : std::optional(values[i & 2]);
        if (!value) return std::nullopt;
        values[i] = *value;
    }
    multiplier_ = ParseTeleconverterParams(match.suffix());
    LensInfo lens;
    for (std::size_t i = 0; i < lens.size(); ++i)
    {
        const bool isAperture = i >= 2;
        // A 70-200mm f/2.8 with a 1.4x converter becomes 98-280 mm, and its 3.92 is then snapped
        // to f/4. Without a converter nothing is snapped.
        lens[i] = Rational(values[i] * multiplier_.value_or(1), 10);
        if (multiplier_ && isAperture) lens[i] = GetCorrectedApertureForTC(lens[i]);
    }
    return lens;
}

std::optional<float> LensNameParser::ParseTeleconverterParams(const std::string& text)
{
    static const auto& teleconverters = *new std::vector<Teleconverter>{
        {10, std::regex(R"([with|\+]\s*[A-Z\- ]*\s*([1-9]\.?[0-9]*)[x|X])")},
        // MC-11 and MC-21 are adapters between mounts.
        {10, std::regex(R"([with|\+]\s*[A-Z\-]*\s*(?!MC\-?[12]1)[M|T]C\-?([1-9]\.?[0-9]))")},
        {10, std::regex(R"(with\s*TC\s*x([1-9]\.?[0-9]|[2-9]))")},
        {10, std::regex(R"(\+\s*STC([2-9]))")},
        {100, std::regex(R"([with|\+]\s*SEL\-?0([1-9][0-9]))")},
    };
    constexpr float kLargestFactor = 10;
    // The first pattern that matches decides, even if its number cannot be read.
    for (const Teleconverter& teleconverter : teleconverters)
    {
        std::smatch match;
        if (!std::regex_search(text, match, teleconverter.pattern)) continue;
        const std::optional<float> number = ReadNumber(match.str(1));
        // "1.4" and "2" are taken as they are, "14" becomes 1.4, and "SEL075" gives 75 / 100 =
        // 0.75, a factor that shortens the focal length.
        return number && *number > kLargestFactor ? *number / teleconverter.divisor : number;
    }
    return std::nullopt;
}

}  // namespace Vyk
