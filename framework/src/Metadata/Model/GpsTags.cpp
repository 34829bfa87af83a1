/*
 * Reads GPS positions and altitudes from the tags of an EXIF store and writes them back. Reading
 * goes from cheap tests to strict ones: presence of the tags, values marked as unknown, conversion
 * to numbers, range and finally validity. A camera without a fix thus gives an empty result
 * without a note, while incomplete or malformed tags leave one. Writing first makes sure of the
 * GPS directory and then stores numbers as fractions with a fixed denominator, with direction or
 * sign in the reference tag.
 */
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Model/Gps.h>

#include "Foundation/Log/FileLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Model/GpsFraction.h"
#include "Metadata/Model/GpsRange.h"
#include "Metadata/Model/UnknownValue.h"

#include <algorithm>

namespace Vyk::Metadata
{

namespace
{

// Looks only at the degrees. A value that is not an array is not unknown here, so that LoadNumbers
// can report its wrong type.
bool HasUnknownDegrees(const VYKExif& exif, const VYKPropertyID& tag)
{
    const Value value = exif.GetTagValue(tag);
    return value.Type() == ValueType::ValueArray && IsUnknown(value.AsValueArray()[0]);
}

// Takes up to three numbers and leaves missing ones at 0, so an array with degrees and minutes
// alone is enough. More than three, or one that does not convert, fails the whole tag.
std::optional<std::array<double, 3>> LoadNumbers(const VYKExif& exif, const VYKPropertyID& tag)
{
    const Value value = exif.GetTagValue(tag);
    if (value.Type() != ValueType::ValueArray)
        return NoteFmt<std::nullopt>("{}: the type of tag {} is incorrect.", VYK_FUNCTION, tag.ToString());
    const ValueArray& values = value.AsValueArray();
    std::array<double, 3> numbers{};
    if (values.Count() > static_cast<int>(numbers.size()))
        return NoteFmt<std::nullopt>("{}: the value of tag {} contains more items ({}) than expected ({}).",
                                     VYK_FUNCTION, tag.ToString(), values.Count(), numbers.size());
    for (int i = 0; i < values.Count(); ++i)
    {
        bool ok = false;
        // The flag tells a failed conversion from a true 0.
        numbers[static_cast<std::size_t>(i)] = values[i].AsDouble(&ok);
        if (ok) continue;
        return NoteFmt<std::nullopt>("{}: failed to convert tag {} value array to a vector of double.",
                                     VYK_FUNCTION, tag.ToString());
    }
    return numbers;
}

std::optional<GPSDegreeItem> LoadGPSDegreeItem(const VYKExif& exif, const VYKPropertyID& valueTag,
                                               const VYKPropertyID& referenceTag)
{
    const std::optional<std::array<double, 3>> numbers = LoadNumbers(exif, valueTag);
    if (!numbers) return {};
    // Raw bytes, since EXIF text ends in a null: 'N' alone and 'N' with a null both pass, "NE"
    // does not. A tag without bytes gives the reference 0, which the caller takes as a sign of no
    // fix.
    const std::vector<signed char> letter = exif.GetRawTagValue(referenceTag);
    if (letter.size() > 2 || (letter.size() == 2 && letter[1] != 0))
        return NoteFmt<std::nullopt>("{}: tag {} value is longer than expected.", VYK_FUNCTION,
                                     referenceTag.ToString());
    return GPSDegreeItem{(*numbers)[0], (*numbers)[1], (*numbers)[2],
                         letter.empty() ? '\0' : static_cast<char>(letter[0])};
}

// 12.34567 becomes 123457/10000. Negative numbers become 0, so the sign has to be in the
// reference.
Value ToRational(double value) { return Rational_T<unsigned int>(ToGpsNumerator(value), kGpsDenominator); }

bool WriteGPSDegreeItem(const GPSDegreeItem& item, const VYKPropertyID& valueTag,
                        const VYKPropertyID& referenceTag, VYKExif& exif)
{
    ValueArray values;
    // Splitting before rounding keeps the precision: 10.12345 degrees would lose its last digit,
    // so 10 degrees and 7.407 minutes are written, as 100000, 74070 and 0 over 10000. The array
    // has three items even when the last are 0.
    for (const double number : SplitLongFractions({item.degrees, item.minutes, item.seconds}))
        values.Append(ToRational(number));
    if (!exif.SetTagValue(valueTag, values))
        return FailFmt("{}::{} error writing gps coords {}", VYK_FUNCTION, __LINE__, valueTag.ToString());
    // Reference 0 means there is no letter to write; a reference tag already in the store then
    // stays.
    if (item.reference == 0 || exif.SetTagValue(referenceTag, std::string(1, item.reference))) return true;
    return FailFmt("{}::{} error writing gps ref", VYK_FUNCTION, __LINE__);
}

// Altitude is a single fraction, so decimals after the fourth are rounded away.
bool WriteGPSAltitudeItem(const GPSAltitudeItem& item, VYKExif& exif)
{
    if (!exif.SetTagValue(Tags::kGpsAltitude, ToRational(item.altitude)))
        return FailFmt("{}::{} error writing gps altitude", VYK_FUNCTION, __LINE__);
    if (exif.SetTagValue(Tags::kGpsAltitudeRef, item.reference)) return true;
    return FailFmt("{}::{} error writing gps ref", VYK_FUNCTION, __LINE__);
}

bool CreateDirectoryIfMissing(VYKExif& exif, const std::string& function)
{
    if (exif.HasTag(kGpsDirectory) ||
        (exif.SetTagValue(kGpsDirectory, 0) &&
         exif.SetRawTagValue(Tags::kGpsVersionID, kPropertyTypeByte, {2, 3, 0, 0})))
        return true;
    return FailFmt("{}: Error writing gps ifd", function);
}

}  // namespace

// Needs all four tags, because numbers without their letters do not give a place.
std::optional<GPSLatitudeAndLongitude> LoadGPSDegreesFromExif(const VYKExif& exif)
{
    const VYKPropertyID* const tags[] = {&Tags::kGpsLatitude, &Tags::kGpsLatitudeRef, &Tags::kGpsLongitude,
                                         &Tags::kGpsLongitudeRef};
    const auto present = std::count_if(std::begin(tags), std::end(tags),
                                       [&](const VYKPropertyID* tag) { return exif.HasTag(*tag); });
    if (present == 0) return {};
    if (present != std::ssize(tags))
        return NoteFmt<std::nullopt>("{}: of {} GPS tags, only {} are found.", VYK_FUNCTION, std::size(tags),
                                     present);
    // Has to come before the numbers are loaded, where an unknown value could be noted as an
    // error.
    if (HasUnknownDegrees(exif, Tags::kGpsLatitude) || HasUnknownDegrees(exif, Tags::kGpsLongitude))
        return {};
    const std::optional<GPSDegreeItem> latitude =
        LoadGPSDegreeItem(exif, Tags::kGpsLatitude, Tags::kGpsLatitudeRef);
    if (!latitude) return NoteFmt<std::nullopt>("{}: failed to read latitude.", VYK_FUNCTION);
    const std::optional<GPSDegreeItem> longitude =
        LoadGPSDegreeItem(exif, Tags::kGpsLongitude, Tags::kGpsLongitudeRef);
    if (!longitude) return NoteFmt<std::nullopt>("{}: failed to read longitude.", VYK_FUNCTION);
    const GPSLatitudeAndLongitude position{*latitude, *longitude};
    // Both letters missing means no fix. If only one is missing, the position goes on to the
    // validity check, which refuses it with a note.
    const bool hasFix = latitude->reference != 0 || longitude->reference != 0;
    if (!hasFix || !IsOnEarth(position)) return {};
    if (IsGPSDegreeInfoValid(position)) return position;
    return NoteFmt<std::nullopt>("{}: the validation of latitude and longitude failed.", VYK_FUNCTION);
}

std::optional<GPSAltitudeItem> LoadGPSAltitudeFromExif(const VYKExif& exif)
{
    if (!exif.HasTag(Tags::kGpsAltitude)) return {};
    Value altitude = exif.GetTagValue(Tags::kGpsAltitude);
    // Some phones write it as three numbers, like a coordinate.
    if (altitude.Type() == ValueType::ValueArray) altitude = altitude.AsValueArray()[0];
    // Tested after the array is unwrapped, so it covers both ways of writing the altitude.
    if (IsUnknown(altitude)) return {};
    // EXIF takes 0 as above sea level, which also stands in for a missing reference.
    const GPSAltitudeItem item{altitude.AsDouble(),
                               exif.GetTagValueIfPresent<int>(Tags::kGpsAltitudeRef).value_or(0)};
    if (IsGPSAltitudeInfoValid(item)) return item;
    return NoteFmt<std::nullopt>("{}::{}", VYK_FUNCTION, __LINE__);
}

// The directory comes first, then latitude, then longitude, and the first failure ends the chain.
// Tags written up to then stay in the store.
bool WriteGPSDegreesToExif(const GPSLatitudeAndLongitude& position, VYKExif& exif)
{
    return CreateDirectoryIfMissing(exif, VYK_FUNCTION) &&
           WriteGPSDegreeItem(position.latitude, Tags::kGpsLatitude, Tags::kGpsLatitudeRef, exif) &&
           WriteGPSDegreeItem(position.longitude, Tags::kGpsLongitude, Tags::kGpsLongitudeRef, exif);
}

bool WriteGPSAltitudeToExif(const GPSAltitudeItem& item, VYKExif& exif)
{
    if (!CreateDirectoryIfMissing(exif, VYK_FUNCTION)) return false;
    if (WriteGPSAltitudeItem(item, exif)) return true;
    return FailFmt("{}: failed to write the GPS altitude to Exif.", VYK_FUNCTION);
}

}  // namespace Vyk::Metadata
