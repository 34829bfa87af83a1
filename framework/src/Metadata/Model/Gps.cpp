/*
 * Reads GPS positions and altitudes from XMP, checks them, and turns coordinates into text and
 * back. A coordinate is up to three numbers, degrees, minutes and seconds, separated by commas and
 * followed by a hemisphere letter. The loaders take the schema's texts apart, drop places that
 * cannot be on Earth and then apply the validity checks. Values that are absent or marked as
 * unknown give an empty result without a note, while contradictory ones leave a note.
 */
#include <Vyk/Foundation/Text/TextTools.h>
#include <Vyk/Metadata/Model/Gps.h>
#include <Vyk/Metadata/Xmp/XmpSchema.h>

#include "Foundation/Log/FileLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Text/Utf8Locale.h"
#include "Metadata/Model/GpsFraction.h"
#include "Metadata/Model/GpsRange.h"
#include "Metadata/Model/UnknownValue.h"

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <ostream>
#include <string_view>

namespace Vyk::Metadata
{

namespace
{

// Capital letters only, so a text that ends in "n" has no hemisphere.
constexpr std::string_view kHemispheres = "SNEW";

std::string WithoutBlanks(std::string text)
{
    std::erase(text, ' ');
    return text;
}

/// The number that the text starts with.
std::optional<double> LeadingNumber(const std::string& text)
{
    char* end = nullptr;
    // strtod_l sets errno on a range error but does not clear it, so an old value would look like
    // a failure.
    errno = 0;
    // The fixed locale keeps the decimal point independent of the user's settings. Text after the
    // number is ignored: "51.5x" gives 51.5.
    const double number = strtod_l(text.c_str(), &end, Utf8Locale());
    if (end == text.c_str() || errno == ERANGE) return {};
    return number;
}

// Direction is held by the letter, so no part may be below zero. NaN fails as well, since it
// compares false.
bool HasNoNegativeNumber(const GPSDegreeItem& item)
{
    return item.degrees >= 0 && item.minutes >= 0 && item.seconds >= 0;
}

std::optional<GPSDegreeItem> ParseDegreeItem(const std::string& text,
                                             const std::optional<std::string>& reference)
{
    const std::optional<std::array<double, 3>> numbers = ParseGPSCoordinate(text);
    if (!numbers) return NoteFmt<std::nullopt>("{}::{}", VYK_FUNCTION, __LINE__);
    GPSDegreeItem item{(*numbers)[0], (*numbers)[1], (*numbers)[2]};
    // A letter in the text goes before the separate reference property, which only fills in when
    // the text has none.
    if (const std::optional<char> letter = ParseGPSCoordinateRef(text))
        item.reference = *letter;
    else if (reference && !reference->empty())
        item.reference = reference->front();
    return item;
}

}  // namespace

std::string GPSDegreeItem::ToString() const { return ToGPSString({degrees, minutes, seconds}, reference); }

std::ostream& operator<<(std::ostream& stream, const GPSDegreeItem& item)
{
    return stream << "d=" << item.degrees << " m=" << item.minutes << " s=" << item.seconds
                  << " r=" << item.reference;
}

std::ostream& operator<<(std::ostream& stream, const GPSAltitudeItem& item)
{
    return stream << "a=" << item.altitude << " r=" << item.reference;
}

std::ostream& operator<<(std::ostream& stream, const GPSLatitudeAndLongitude& position)
{
    return stream << "[lat=(" << position.latitude << ") long=(" << position.longitude << ")]";
}

// Zero is valid in each part, but both letters must be there and fit their axis.
bool IsGPSDegreeInfoValid(const GPSLatitudeAndLongitude& position)
{
    const char latitude = position.latitude.reference;
    const char longitude = position.longitude.reference;
    return HasNoNegativeNumber(position.latitude) && HasNoNegativeNumber(position.longitude) &&
           (latitude == 'N' || latitude == 'S') && (longitude == 'W' || longitude == 'E');
}

// A place below sea level has a positive altitude with reference 1; 0 means above.
bool IsGPSAltitudeInfoValid(const GPSAltitudeItem& item)
{
    return !(item.altitude < 0) && (item.reference == 0 || item.reference == 1);
}

// "48, 51.5N" gives {48, 51.5, 0}: missing parts stay 0 and parts after the third are ignored. One
// piece that does not start with a number makes the whole text fail.
std::optional<std::array<double, 3>> ParseGPSCoordinate(const std::string& text)
{
    std::string numbers = WithoutBlanks(text);
    if (!numbers.empty() && kHemispheres.find(numbers.back()) != std::string_view::npos) numbers.pop_back();
    // Catches empty text as well as a letter standing alone.
    if (numbers.empty()) return {};

    std::array<double, 3> coordinate{};
    const std::vector<std::string> pieces = Split(numbers, ',');
    for (std::size_t i = 0; i < std::min(pieces.size(), coordinate.size()); ++i)
    {
        const std::optional<double> number = LeadingNumber(pieces[i]);
        if (!number) return {};
        coordinate[i] = *number;
    }
    return coordinate;
}

std::optional<char> ParseGPSCoordinateRef(const std::string& text)
{
    const std::string letters = WithoutBlanks(text);
    if (letters.empty() || kHemispheres.find(letters.back()) == std::string_view::npos) return {};
    return letters.back();
}

// Writes what ParseGPSCoordinate reads. {120.1234, 0, 0} with 'E' has too many decimals for its
// degrees, so they go on as 0.1234 * 60 minutes and the text is "120,7.404E".
std::string ToGPSString(const std::array<double, 3>& numbers, char reference)
{
    const std::array<double, 3> coordinate = SplitLongFractions(numbers);
    std::size_t count = coordinate.size();
    // Zeros at the end are dropped because the parser fills them in again; the degrees stay, so
    // that zero gives "0".
    while (count > 1 && coordinate[count - 1] == 0)
        --count;

    std::string text;
    for (std::size_t i = 0; i < count; ++i)
        text +=
            fmt::format("{}{:g}", i == 0 ? "" : ",", ToGpsNumerator(coordinate[i]) / double{kGpsDenominator});
    if (reference != 0) text += reference;
    return text;
}

std::optional<GPSLatitudeAndLongitude> LoadGPSDegreesFromXmp(const XMP::XMPExifSchema& schema)
{
    // No coordinate at all is normal, whereas one without the other is noted.
    if (!schema.exif_GPSLatitude && !schema.exif_GPSLongitude) return {};
    if (!schema.exif_GPSLatitude || !schema.exif_GPSLongitude)
        return NoteFmt<std::nullopt>("{}::{}", VYK_FUNCTION, __LINE__);
    const auto latitude = ParseDegreeItem(*schema.exif_GPSLatitude, schema.exif_GPSLatitudeRef);
    // Longitude is parsed only after a good latitude, so the one test below covers both.
    const auto longitude =
        latitude ? ParseDegreeItem(*schema.exif_GPSLongitude, schema.exif_GPSLongitudeRef) : std::nullopt;
    if (!longitude) return NoteFmt<std::nullopt>("{}::{}", VYK_FUNCTION, __LINE__);
    const GPSLatitudeAndLongitude position{*latitude, *longitude};
    // Must come before the validity check, which has no upper limit for the numbers.
    if (!IsOnEarth(position)) return {};
    if (IsGPSDegreeInfoValid(position)) return position;
    return NoteFmt<std::nullopt>("{}::{}", VYK_FUNCTION, __LINE__);
}

std::optional<GPSAltitudeItem> LoadGPSAltitudeFromXmp(const XMP::XMPExifSchema& schema)
{
    if (!schema.exif_GPSAltitude || IsUnknown(*schema.exif_GPSAltitude)) return {};
    // Without a reference the altitude counts as above sea level.
    const GPSAltitudeItem item{schema.exif_GPSAltitude->ToDouble(), schema.exif_GPSAltitudeRef.value_or(0)};
    if (IsGPSAltitudeInfoValid(item)) return item;
    return NoteFmt<std::nullopt>("{}::{}", VYK_FUNCTION, __LINE__);
}

}  // namespace Vyk::Metadata
