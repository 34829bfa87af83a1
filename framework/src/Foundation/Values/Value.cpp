/*
 * Implements a variant value: type_ tells which member of content_ is in use, with small types
 * stored directly and larger ones behind an object pointer. Constructors for the larger types
 * allocate a holder and give it to TakeOver, which sets the type only if there is one. Accept and
 * StringRepr then branch on type_, and containers pass printing on to their own elements, so
 * nested values are handled recursively.
 */
#include <Vyk/Foundation/Values/ByteArray.h>
#include <Vyk/Foundation/Values/CollectionObject.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/SharedPointerValue.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueArray.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Values/ValueText.h"

#include <cmath>
#include <new>
#include <sstream>

namespace Vyk
{

namespace
{

/// As few decimals as tell the number from others 1e-9 away.
std::string RealText(double number)
{
    constexpr double kLargestExact = 9007199254740992.0;  // above it, scaling no longer changes the fraction
    // For 0.25 the candidates are 0, then 0.3 with one decimal, then 0.25 with two, which matches
    // and gives "0.25".
    int decimals = 0;
    double scale = 1.0;
    double rounded = std::round(number);
    // NaN and infinities skip the loop, because their difference is NaN and the comparison is
    // false.
    while (std::abs(number - rounded) >= 1e-9)
    {
        ++decimals;
        scale *= 10.0;
        const double scaled = number * scale;
        // Taking the number itself makes the next difference zero, so the loop ends even where
        // scaling can't bring the candidate closer.
        rounded = std::abs(scaled) < kLargestExact ? std::round(scaled) / scale : number;
    }
    return fmt::format("{:.{}f}", rounded + 0.0, decimals);  // no "-0"
}

std::string AddressText(const char* what, const void* address)
{
    std::ostringstream text;
    // Keeps the text independent of the global locale.
    text.imbue(std::locale::classic());
    text << '<' << what << " at " << address << '>';
    return text.str();
}

}  // namespace

// A null pointer becomes an empty string, since building std::string from null is undefined.
Value::Value(const char* value) : Value(std::string(value ? value : "")) {}

Value::Value(const std::string& value)
{
    // With nothrow, a failed allocation of the holder reaches TakeOver as null and leaves an
    // invalid value.
    TakeOver(ValueType::String, new (std::nothrow) SharedContent<std::string>(value));
}

Value::Value(const ValueArray& value)
{
    TakeOver(ValueType::ValueArray, new (std::nothrow) SharedContent<ValueArray>(value));
}

Value::Value(const ByteArray& value)
{
    TakeOver(ValueType::ByteArray, new (std::nothrow) SharedContent<ByteArray>(value));
}

Value::Value(const Dictionary& value)
{
    TakeOver(ValueType::Dictionary, new (std::nothrow) SharedContent<Dictionary>(value));
}

Value::Value(const Object& value)
{
    TakeOver(ValueType::ObjectRef, new (std::nothrow) CollectionObject(value));
}

Value::Value(const ISharedPointerValue& value)
{
    using Payload = std::unique_ptr<ISharedPointerValue>;
    // The caller keeps its object and this value holds a copy. A null copy is treated like a
    // failed allocation.
    Payload copy = value.ShallowCopy();
    TakeOver(ValueType::SharedPointer,
             copy ? new (std::nothrow) SharedContent<Payload>(std::move(copy)) : nullptr);
}

// Meant for a value under construction: it releases no earlier content, and on null it returns
// with type_ as it was, which is invalid at that point.
void Value::TakeOver(ValueType type, const Object* content)
{
    if (!content)
    {
        LogErrorFmt("Value's pimpl is nullptr, resetting type to 'invalid' (memory allocation error ?).");
        return;
    }
    type_ = type;
    content_.object = content;
}

const Value& Value::InvalidValue()
{
    // Not deleted, so references handed out by look-ups stay valid until the program ends.
    static const Value& invalid = *new Value;
    return invalid;
}

// An empty array also counts as a dictionary, but not the other way round: an empty dictionary is
// no ValueArray, and an array with one element is no dictionary.
bool Value::IsTypeEqual(ValueType type) const
{
    return type_ == type ||
           (type == ValueType::Dictionary && type_ == ValueType::ValueArray && AsValueArray().Empty());
}

// The result is the visitor's own, so false can mean that it declined as well as that no visit
// took place.
bool Value::Accept(Visitor& visitor) const
{
    bool ok = false;
    switch (type_)
    {
        case ValueType::Invalid: return visitor.Visit();
        case ValueType::Boolean: return visitor.Visit(AsBool());
        case ValueType::Integer: return visitor.Visit(AsInt());
        case ValueType::UnsignedInteger: return visitor.Visit(AsUnsignedInt());
        case ValueType::Real:
        case ValueType::Rational:
        case ValueType::UnsignedRational: {
            // Real and both rational types reach the visitor as double. If the conversion fails,
            // the visitor is not called.
            const double number = AsDouble(&ok);
            return ok && visitor.Visit(number);
        }
        case ValueType::Pointer: return visitor.Visit(AsPointer());
        case ValueType::ValueArray: return visitor.Visit(AsValueArray());
        case ValueType::ByteArray: return visitor.Visit(AsByteArray());
        case ValueType::Dictionary: return visitor.Visit(AsDictionary());
        case ValueType::String: return visitor.Visit(AsCStr());
        case ValueType::ObjectRef: return visitor.Visit(AsObject());
        case ValueType::SharedPointer: return visitor.Visit(AsISharedPointerValue(ok));
    }
    return false;
}

std::string Value::StringRepr(const std::string& indent) const
{
    bool ok = false;
    switch (type_)
    {
        case ValueType::Boolean: return content_.boolean ? "true" : "false";
        case ValueType::Integer: return std::to_string(content_.integer);
        case ValueType::UnsignedInteger: return std::to_string(content_.unsignedInteger);
        case ValueType::Real: return RealText(content_.real);
        case ValueType::Pointer: return AddressText("Pointer", content_.pointer);
        case ValueType::ValueArray: return AsValueArray().StringRepr(indent);
        case ValueType::ByteArray: return AsByteArray().StringRepr();
        case ValueType::Dictionary: return AsDictionary().StringRepr(indent);
        case ValueType::String:
            // The quotes tell the text "5" from the number 5.
            return '"' + static_cast<const SharedContent<std::string>*>(content_.object)->content + '"';
        case ValueType::ObjectRef: return AddressText("ConstObjectRef", content_.object);
        case ValueType::SharedPointer: return AsISharedPointerValue(ok).ToString();
        case ValueType::Rational: return content_.rational.ToString();
        case ValueType::UnsignedRational: return content_.unsignedRational.ToString();
        case ValueType::Invalid: break;
    }
    return "<InvalidValue>";
}

// Dictionary::OrderedStringRepr calls this for each value, so dictionaries nested in dictionaries
// come out sorted too. Types other than the two containers have no order to fix and use
// StringRepr.
std::string OrderedStringRepr(const Value& value, const std::string& indent)
{
    switch (value.Type())
    {
        case ValueType::Dictionary: return value.AsDictionary().OrderedStringRepr(indent);
        case ValueType::ValueArray: return value.AsValueArray().OrderedStringRepr(indent);
        default: return value.StringRepr(indent);
    }
}

// Prints in map order, even for a value that holds a dictionary; call OrderedStringRepr where the
// text must be sorted.
std::ostream& operator<<(std::ostream& stream, const Value& value) { return stream << value.StringRepr(); }

}  // namespace Vyk
