/*
 * Holds a copy of one tag's bytes with its id and type, and reads them as a number or a text. For
 * numbers, the bytes are wrapped in an item, ReadFirstValue picks a reader by type, and the reader
 * converts to float while rounding to nearest is in force. Types without a numeric reading give no
 * number, and only ascii and undefined values give a text.
 */
#include <Vyk/Correction/Properties/ImageProperty.h>
#include <Vyk/Foundation/Math/Rational.h>
#include <Vyk/Metadata/Exif/ExifDump.h>

#include "Metadata/Exif/PropertyValue.h"

#include <cfenv>
#include <cmath>
#include <optional>

namespace
{

/// Stored models compare the numbers of properties exactly, so the host's rounding mode must not reach them.
class NearestRounding
{
public:
    NearestRounding() { std::fesetround(FE_TONEAREST); }
    // A copy would restore the mode a second time, possibly in the middle of another computation.
    NearestRounding(const NearestRounding&) = delete;
    NearestRounding& operator=(const NearestRounding&) = delete;
    ~NearestRounding() { std::fesetround(previous_); }

private:
    // Initialised before the constructor body runs, so it holds the host's mode and not the one
    // set there.
    int previous_ = std::fegetround();
};

/// The volatile result keeps the compiler from moving the arithmetic behind the change of the mode.
template <class Compute>
auto ComputeRoundingToNearest(Compute compute)
{
    // Lives until the result has been computed, then restores the host's mode, also when compute
    // throws.
    const NearestRounding rounding;
    const volatile auto result = compute();
    return result;
}

/// Shows the bytes of the property.
VYKPropertyItem ItemOf(const VYKImageProperty& property)
{
    VYKPropertyItem item;
    item.path = property.GetID();
    item.size = property.GetSize();
    // The item borrows the bytes, so the property must outlive it. The cast only fits the field's
    // type; the item is meant for reading.
    item.value = const_cast<std::uint8_t*>(property.GetValue());
    item.type = property.GetType();
    item.isPrivate = property.IsPrivate();
    item.holdsValue = item.value != nullptr;
    return item;
}

template <class T>
std::optional<float> ReadNumber(const VYKPropertyItem& item)
{
    const std::optional<T> value = Vyk::ReadPropertyValue<T>(&item);
    if (!value) return std::nullopt;
    return ComputeRoundingToNearest([&] {
        // Going through a volatile makes the conversion happen at run time, under the mode just
        // set. It matters for integers a float cannot hold: 16,777,217 becomes 16,777,216.
        const volatile T number = *value;
        return static_cast<float>(number);
    });
}

template <class T>
std::optional<float> ReadRational(const VYKPropertyItem& item)
{
    const auto value = Vyk::ReadPropertyValue<Vyk::Rational_T<T>>(&item);
    // A zero denominator counts as no value, so no infinity or NaN gets out.
    if (!value || value->denominator == 0) return std::nullopt;
    // Returns a plain zero; dividing 0 by -5 would give a negative zero.
    if (value->numerator == 0) return 0.0f;
    const int digits = GetNumberOfDigitsToRoundTagFloatValue(item.path);
    return ComputeRoundingToNearest([&] {
        const volatile T numerator = value->numerator;
        const volatile T denominator = value->denominator;
        const float quotient = static_cast<float>(numerator) / static_cast<float>(denominator);
        // Negative digits mean no rounding. With 2 digits, 10/3 goes from 3.3333333 to 3.33.
        return digits < 0 ? quotient : static_cast<float>(RoundToDigits(quotient, digits));
    });
}

std::optional<float> ReadFirstValue(const VYKPropertyItem& item)
{
    switch (item.type)
    {
        case kPropertyTypeByte: return ReadNumber<std::uint8_t>(item);
        case kPropertyTypeShort: return ReadNumber<std::uint16_t>(item);
        case kPropertyTypeLong:
        case kPropertyTypeIfd: return ReadNumber<std::uint32_t>(item);
        case kPropertyTypeSByte: return ReadNumber<std::int8_t>(item);
        case kPropertyTypeSShort: return ReadNumber<std::int16_t>(item);
        case kPropertyTypeSLong: return ReadNumber<std::int32_t>(item);
        case kPropertyTypeFloat: return ReadNumber<float>(item);
        case kPropertyTypeDouble: return ReadNumber<double>(item);
        case kPropertyTypeRational: return ReadRational<unsigned int>(item);
        case kPropertyTypeSRational: return ReadRational<int>(item);
        default: return std::nullopt;
    }
}

}  // namespace

VYKImageProperty::VYKImageProperty(VYKPropertyID id, unsigned short type, unsigned int size,
                                   const void* value, bool isPrivate)
    : id_(id), type_(type), size_(size), isPrivate_(isPrivate)
{
    const auto* const bytes = static_cast<const std::uint8_t*>(value);
    // value must point to at least size bytes. For a null value no bytes are stored, but size_
    // keeps the given number.
    if (bytes) value_.assign(bytes, bytes + size);
}

VYKImageProperty::VYKImageProperty(const VYKPropertyItem& item)
    : VYKImageProperty(item.path, item.type, item.size, item.value, item.isPrivate)
{
}

bool VYKImageProperty::operator==(const VYKImageProperty& other) const = default;

unsigned int VYKImageProperty::GetCount() const
{
    const std::uint32_t valueSize = VYKPropertyType_GetSize(type_);
    // A type without a known size gives 0 instead of a division by zero. Leftover bytes are
    // ignored: 9 bytes of 2-byte values count as 4.
    return valueSize == 0 ? 0 : size_ / valueSize;
}

bool VYKImageProperty::GetValueAsNumeric(float& number) const
{
    const std::optional<float> value = ReadFirstValue(ItemOf(*this));
    // number keeps its old value when there is nothing to read.
    if (value) number = *value;
    return value.has_value();
}

bool VYKImageProperty::GetValueAsString(std::string& text) const
{
    if (type_ != kPropertyTypeAscii && type_ != kPropertyTypeUndefined) return false;
    VYKExif_DumpFormats formats;
    formats.itemFormat = "%v";
    formats.asciiValueFormat = formats.undefinedValueFormat = "%S";
    const VYKPropertyItem item = ItemOf(*this);
    text = VYKPropertyItem_Dump(&item, &formats, nullptr);
    return true;
}

// Scales, rounds to a whole number and scales back: 2.346 with 2 digits goes through 234.6 and 235
// to 2.35. Exact halves go to the even neighbour, so 0.125 becomes 0.12.
double RoundToDigits(double value, int digits)
{
    return ComputeRoundingToNearest([&] {
        // As a volatile, the exponent cannot be folded into a power computed at compile time,
        // outside the chosen mode.
        const volatile int exponent = digits;
        const double scale = std::pow(10.0, exponent);
        return std::rint(value * scale) / scale;
    });
}
