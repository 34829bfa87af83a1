/*
 * Turns a Value into the raw bytes of one TIFF type, or into nothing. SerializeTagValue views its
 * input as a run of elements, checks their number, and picks by type code a C++ element type and a
 * converter for it. SerializeElements then converts the elements one by one and packs them without
 * gaps, while text and undefined bytes have paths of their own. A failure at any element gives up
 * the whole value, so callers get complete bytes or none. No state is kept between calls.
 */
#include "Metadata/Exif/TagSerializer.h"

#include <Vyk/Foundation/Math/Rational.h>
#include <Vyk/Foundation/Values/ByteArray.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Exif/PropertyItem.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <cmath>
#include <cstring>
#include <limits>
#include <string>
#include <type_traits>

namespace Vyk
{

namespace
{

using Bytes = std::vector<std::uint8_t>;

/// Casts a value to the type of a tag.
template <class T>
struct CommonValueConverter
{
    const Value& value;

    std::optional<T> GetValue() const
    {
        bool converted = false;
        // Numbers are read in a wider type of the same signedness and then range-checked. Reading
        // 300 for a std::uint8_t tag yields the unsigned int 300, which is above 255 and is
        // refused; a direct cast would have stored 44.
        if constexpr (std::is_arithmetic_v<T>)
        {
            using Wide = std::conditional_t<std::is_floating_point_v<T>, double,
                                            std::conditional_t<std::is_signed_v<T>, int, unsigned int>>;
            // The test below is negated so that NaN, which compares false with everything, still
            // fits a float or double tag. Infinity exceeds max() and is refused.
            const Wide number = value.As<Wide>(&converted);
            // What the type cannot hold would be stored as another number.
            const bool fits =
                !(number < std::numeric_limits<T>::lowest() || number > std::numeric_limits<T>::max());
            if (converted && fits) return static_cast<T>(number);
        }
        else
        {
            T result = value.As<T>(&converted);
            if (converted) return result;
        }
        return FailFmt<std::nullopt>("{}::{}: Failed to cast value.", VYK_FUNCTION, __LINE__);
    }
};

/// Builds a fraction from a real number, with 24 significant bits.
template <class T>
struct RationalValueConverter
{
    const Value& value;

    // The denominator is a power of two of at most 2^24. 2.5 splits into mantissa 0.625 and
    // exponent 2, the shift is 24, and the result is 10485760/4194304. Below 0.5 the exponent is
    // negative and lowers the shift, so the denominator stays at 2^24 and the numerator has fewer
    // bits: 0.001 becomes 16777/16777216.
    std::optional<T> GetValue() const
    {
        using Part = decltype(T::numerator);
        bool converted = false;
        const double number = value.AsDouble(&converted);
        if (converted)
        {
            int exponent = 0;
            const double mantissa = std::frexp(number, &exponent);
            const int shift = std::min(exponent, 0) + 24;
            // From 2^24 on, the number itself over 1.
            const bool isLarge = exponent > 24;
            const double numerator = std::trunc(isLarge ? number : std::ldexp(mantissa, shift));
            const double denominator = isLarge ? 1.0 : std::ldexp(1.0, shift - exponent);
            // Checked before the casts, as converting a double outside the range of Part is
            // undefined. NaN, infinity and, for unsigned parts, a numerator below zero end in the
            // failure below.
            if (numerator >= std::numeric_limits<Part>::lowest() &&
                numerator <= std::numeric_limits<Part>::max())
                return T(static_cast<Part>(numerator), static_cast<Part>(denominator));
        }
        return FailFmt<std::nullopt>("{}::{}: Failed to cast the tag value to double.", VYK_FUNCTION,
                                     __LINE__);
    }
};

template <template <class> class Converter, class T>
std::optional<Bytes> SerializeElements(const Value* elements, std::size_t count)
{
    static_assert(std::is_trivially_copyable_v<T>);
    Bytes bytes(count * sizeof(T));
    for (std::size_t i = 0; i < count; ++i)
    {
        const std::optional<T> element = Converter<T>{elements[i]}.GetValue();
        if (!element) return std::nullopt;
        std::memcpy(bytes.data() + i * sizeof(T), &*element, sizeof(T));
    }
    return bytes;
}

// Keeps the exact numerators and denominators only if all elements are of the wanted kind. A
// single other element sends the whole list through double, where 1/3 would come out as
// 5592405/16777216.
template <class T>
std::optional<Bytes> SerializeRationals(const Value* elements, std::size_t count, ValueType sameKind)
{
    const bool areSame =
        std::all_of(elements, elements + count, [&](const Value& v) { return v.Type() == sameKind; });
    return areSame ? SerializeElements<CommonValueConverter, T>(elements, count)
                   : SerializeElements<RationalValueConverter, T>(elements, count);
}

std::optional<Bytes> SerializeText(const Value& value)
{
    const std::optional<std::string> text = CommonValueConverter<std::string>{value}.GetValue();
    if (!text) return std::nullopt;
    // The extra byte is the terminating NUL, which belongs to the stored text: "abc" takes 4
    // bytes.
    return Bytes(text->c_str(), text->c_str() + text->size() + 1);
}

std::optional<Bytes> SerializeBytes(const Value& value)
{
    if (value.Type() != ValueType::ByteArray) return std::nullopt;
    const ByteArray& bytes = value.AsByteArray();
    return Bytes(bytes.begin(), bytes.end());
}

}  // namespace

std::optional<Bytes> SerializeTagValue(const Value& value, std::uint16_t type, std::uint32_t expectedCount)
{
    const bool isArray = value.Type() == ValueType::ValueArray;
    // A lone value is treated as an array of one, so the code below needs no second path. The
    // pointer may refer to value itself and must not outlive it.
    const Value* elements = isArray ? value.AsValueArray().begin() : &value;
    const std::size_t count = isArray ? static_cast<std::size_t>(value.AsValueArray().Count()) : 1;
    if (count == 0 || (expectedCount != 0 && expectedCount != count)) return std::nullopt;
    // Only one text is written per tag. An array holding a single text passes and is unwrapped by
    // *elements below.
    if (type == kPropertyTypeAscii && count > 1) return std::nullopt;

    switch (type)
    {
        case kPropertyTypeByte: return SerializeElements<CommonValueConverter, std::uint8_t>(elements, count);
        case kPropertyTypeAscii: return SerializeText(*elements);
        case kPropertyTypeShort:
            return SerializeElements<CommonValueConverter, std::uint16_t>(elements, count);
        case kPropertyTypeLong:
            return SerializeElements<CommonValueConverter, std::uint32_t>(elements, count);
        case kPropertyTypeRational:
            return SerializeRationals<Rational_T<unsigned int>>(elements, count, ValueType::UnsignedRational);
        case kPropertyTypeSByte: return SerializeElements<CommonValueConverter, std::int8_t>(elements, count);
        case kPropertyTypeUndefined: return SerializeBytes(value);
        case kPropertyTypeSShort:
            return SerializeElements<CommonValueConverter, std::int16_t>(elements, count);
        case kPropertyTypeSLong:
            return SerializeElements<CommonValueConverter, std::int32_t>(elements, count);
        case kPropertyTypeSRational:
            return SerializeRationals<Rational_T<int>>(elements, count, ValueType::Rational);
        case kPropertyTypeFloat: return SerializeElements<CommonValueConverter, float>(elements, count);
        case kPropertyTypeDouble: return SerializeElements<CommonValueConverter, double>(elements, count);
        default:
            return FailFmt<std::nullopt>("{}::{}: Failed to serialize the value.", VYK_FUNCTION, __LINE__);
    }
}

}  // namespace Vyk
