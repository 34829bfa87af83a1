/*
 * Decides whether a lens name says anything, and describes a lens by its numbers when they are
 * known.
 */
#include "Metadata/Exif/LensTexts.h"

#include "Foundation/Text/AsciiCase.h"

#include <algorithm>
#include <charconv>
#include <cmath>

bool IsUnknownLens(std::string_view name)
{
    static constexpr std::string_view kWords[] = {"",       "na",        "none",    "nolens",
                                                  "notset", "undefined", "unknown", "unknownlens"};
    std::string word;
    // Punctuation and blanks drop out, so "N/A" becomes "na" and "----" becomes the empty word.
    // Bytes above '~' stay, or a name in another script would look empty.
    for (const char c : Vyk::ToLowerAscii(std::string(name)))
        if ((c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || static_cast<unsigned char>(c) > '~')
            word += c;
    // An empty name also ends here, which the access to name[0] below relies on.
    if (std::ranges::find(kWords, word) != std::end(kWords)) return true;

    float focalLength = 0;
    const bool startsWithNumber =
        name[0] >= '0' && name[0] <= '9' &&
        std::from_chars(name.data(), name.data() + name.size(), focalLength).ec == std::errc();
    return (startsWithNumber && focalLength == 0) || name.starts_with("inf.") || name.starts_with("?mm") ||
           name.find("65535") != std::string_view::npos;
}

namespace
{

/// Old cameras count in 32nds of a millimetre, and phones write what a float holds: 7.09375 is 7.1,
/// and 4.450000003 is 4.45.
LensInfo::value_type Simplify(const LensInfo::value_type& value)
{
    // 7.09375 gives 709.375, too far from a whole number, and is rounded to 71/10. 4.450000003
    // gives almost exactly 445 and becomes 445/100.
    const double hundredths = value.ToDouble() * 100;
    const bool isExact = std::abs(hundredths - std::round(hundredths)) < 0.01;
    const unsigned int denominator = isExact ? 100 : 10;
    return {static_cast<unsigned int>(std::lround(value.ToDouble() * denominator)), denominator};
}

}  // namespace

std::string DescribeLens(LensInfo info)
{
    constexpr float kUnknown = 65535;
    if (info[0].IsZero() || std::max(info[0].ToFloat(), info[1].ToFloat()) >= kUnknown) return {};
    // Some cameras record a single value for both ends.
    if (info[1].IsZero()) info[1] = info[0];
    if (info[2].IsZero()) info[2] = info[3];
    if (info[3].IsZero()) info[3] = info[2];
    std::ranges::transform(info, info.begin(), Simplify);
    const std::string text = LensInfo2Str(info);
    // An aperture still 0 at this point is unknown at both ends, so "24-70mm f/0" is cut to
    // "24-70mm".
    return info[2].IsZero() ? text.substr(0, text.find(" f/")) : text;
}
