/*
 * Writes the values of standard EXIF, TIFF and XMP tags as text. Each formatter stands alone: it
 * reads the bytes of the item, checks them and formats the result. Most rationals pass through
 * ReadQuotient, which catches a zero denominator before the division; exposure time and subject
 * distance read the two numbers themselves because they decide by them.
 */
#include "Metadata/Exif/TagFormatters.h"

#include <Vyk/Foundation/Math/Rational.h>
#include <Vyk/Foundation/Text/TextFormat.h>
#include <Vyk/Metadata/Exif/PhotoValues.h>

#include "Metadata/Exif/PropertyValue.h"

#include <array>
#include <cstdint>
#include <optional>

using Vyk::Format;
using Vyk::ReadPropertyValue;

namespace
{

using Unsigned = Vyk::Rational_T<unsigned int>;
using Signed = Vyk::Rational_T<int>;

std::string FormatVersion(const char* name, const VYKPropertyItem* item)
{
    const auto digits = ReadPropertyValue<std::array<char, 4>>(item);
    // The leading digit is left out: 0232 becomes "v2.32".
    return digits ? Format("%s v%c.%c%c", name, (*digits)[1], (*digits)[2], (*digits)[3]) : std::string();
}

/// The quotient; empty when there is none.
template <class Rational>
std::optional<float> ReadQuotient(const VYKPropertyItem* item)
{
    const auto value = ReadPropertyValue<Rational>(item);
    return value && value->denominator != 0 ? std::optional(value->ToFloat()) : std::nullopt;
}

}  // namespace

std::string trExifVersion(const VYKPropertyItem* item) { return FormatVersion("EXIF", item); }

std::string trFlashPixVersion(const VYKPropertyItem* item) { return FormatVersion("Flashpix Format", item); }

std::string trExposureTime(const VYKPropertyItem* item)
{
    const auto time = ReadPropertyValue<Unsigned>(item);
    if (!time) return {};
    const auto [numerator, denominator] = *time;
    if (numerator == 1) return Format("1/%u s", denominator);
    // Must come before the remainder below, which would otherwise divide by zero.
    if (numerator == 0) return "0.0 s";
    const float seconds = time->ToFloat();
    // From just above a quarter of a second, times that are no unit fraction are written as
    // decimals: 3/10 gives "0.3 s", while 10/1250 goes on and gives "1/125 s".
    if (denominator % numerator != 0 && seconds >= 0.25001) return Format("%0.1f s", seconds);
    const float inverse = static_cast<float>(denominator) / static_cast<float>(numerator);
    // Adding 0.5 rounds to the nearest number, as the cast cuts off: 3/100 gives 33.3 and so "1/33
    // s".
    return Format("1/%u s", static_cast<unsigned int>(inverse + 0.5f));
}

std::string trFNumber(const VYKPropertyItem* item)
{
    const auto number = ReadQuotient<Unsigned>(item);
    return number ? Format("F%0.1f", *number) : std::string();
}

std::string trShutterSpeedValue(const VYKPropertyItem* item)
{
    // Signed, because exposures longer than a second have negative APEX values.
    const auto value = ReadQuotient<Signed>(item);
    return value ? Format("%.2f ms (%.2f APEX)", APEX2Time(*value) * 1000, *value) : std::string();
}

std::string trApertureValue(const VYKPropertyItem* item)
{
    const auto value = ReadQuotient<Unsigned>(item);
    return value ? Format("F%.2f (%.2f APEX)", APEX2Aperture(*value), *value) : std::string();
}

std::string trBrightnessValue(const VYKPropertyItem* item)
{
    const auto value = ReadQuotient<Signed>(item);
    return value ? Format("%.2f cd/m\xB2 (%.2f APEX)", APEX2Brightness(*value), *value) : std::string();
}

std::string trExposureBiasValue(const VYKPropertyItem* item)
{
    const auto bias = ReadQuotient<Signed>(item);
    return bias ? Format("EV%.1f", *bias) : std::string();
}

std::string trSubjectDistance(const VYKPropertyItem* item)
{
    const auto distance = ReadPropertyValue<Unsigned>(item);
    if (!distance) return {};
    // Comes first, so a zero denominator reads "Unknown" even with the largest numerator.
    if (distance->denominator == 0) return "Unknown";
    if (distance->numerator == 0xFFFFFFFF) return "Infinite";
    return Format("%.3f m", distance->ToFloat());
}

std::string trFocalLength(const VYKPropertyItem* item)
{
    const auto length = ReadQuotient<Unsigned>(item);
    // A value that is too short gives "0 mm", as does a zero denominator, while trVyk_FocalLength
    // gives empty text for both.
    return length ? Format("%.2f mm", *length) : "0 mm";
}

std::string trNewSubfileType(const VYKPropertyItem* item)
{
    const auto type = ReadPropertyValue<std::uint32_t>(item);
    if (!type) return {};
    // The bits are independent of each other: 5 gives "Reduced Image, Mask".
    std::string text = *type & 1 ? "Reduced Image" : "Full Resolution Image";
    if (*type & 2) text += ", Page";
    if (*type & 4) text += ", Mask";
    return text;
}

std::string trXMPData(const VYKPropertyItem* item)
{
    if (!item || !item->value) return {};
    // The length comes from the size of the item, so the data needs no closing zero.
    return {reinterpret_cast<const char*>(item->value), item->size};
}
