/*
 * Reads a Value as a requested type and compares two values. Numeric reads go through a double and
 * are checked against the range of the target, whereas the other reads need the exact type, apart
 * from empty containers, which may stand for each other. A failed read gives a neutral result such
 * as 0, an empty string or a shared empty object, and reports through the log and the ok flag.
 * Equality builds on the same reads.
 */
#include <Vyk/Foundation/Values/ByteArray.h>
#include <Vyk/Foundation/Values/CollectionObject.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/SharedPointerValue.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueArray.h>

#include "Foundation/Log/FrameworkLog.h"

#include <cmath>
#include <limits>

namespace Vyk
{

namespace
{

// Relies on the order of the enumeration, in which Boolean, Integer, UnsignedInteger and Real
// follow one another.
bool IsSimpleNumber(ValueType type) { return type >= ValueType::Boolean && type <= ValueType::Real; }

bool IsRational(ValueType type) { return type == ValueType::Rational || type == ValueType::UnsignedRational; }

void SetFlag(bool* ok, bool success)
{
    if (ok) *ok = success;
}

// Reading an invalid value is not logged; the caller learns of it only through the ok flag and the
// neutral result.
void LogInvalidConversion(ValueType source, ValueType target)
{
    if (source != ValueType::Invalid) LogErrorFmt("Invalid conversion from '{}' to '{}'", source, target);
}

/// The result of a failed read. Never destroyed: others may read it while the process ends.
template <class T>
const T& Nothing()
{
    static const T& nothing = *new T;
    return nothing;
}

// The cast is unchecked, so type_ must have been compared before the call. The reference lives
// only as long as the content does.
template <class T>
const T& ContentOf(const Object* object)
{
    return static_cast<const SharedContent<T>*>(object)->content;
}

}  // namespace

// A double holds each 32-bit integer exactly, so this common form loses nothing for integers of
// that size. Types without a number give 0, which is why callers test the type first.
double Value::Number() const
{
    switch (type_)
    {
        case ValueType::Boolean: return content_.boolean ? 1.0 : 0.0;
        case ValueType::Integer: return content_.integer;
        case ValueType::UnsignedInteger: return content_.unsignedInteger;
        case ValueType::Real: return content_.real;
        case ValueType::Rational: return content_.rational.ToDouble();
        case ValueType::UnsignedRational: return content_.unsignedRational.ToDouble();
        default: return 0.0;
    }
}

template <class T>
T Value::ConvertNumber(ValueType target, bool* ok) const
{
    using Limits = std::numeric_limits<T>;
    // Cleared at the start so that each early return leaves a failure behind; it is set again only
    // once the range checks are passed.
    SetFlag(ok, false);
    if (!IsSimpleNumber(type_) && !IsRational(type_))
    {
        LogInvalidConversion(type_, target);
        return 0;
    }
    const double number = Number();
    // Negative fractions are refused too: -0.5 does not become 0.
    if (std::is_unsigned_v<T> && number < 0.0)
        return FailFmt<0>(
            "Out of range conversion (data is negative) when converting {} to {}, returning a null value.",
            type_, target);
    // An infinity is out of range even for double. A NaN passes, because comparisons with it are
    // false. A real 3000000000.0 fails for int but fits unsigned int.
    if (number < Limits::lowest() || number > Limits::max())
        return FailFmt<0>("Out of range conversion when converting {} to {}, returning a null value.", type_,
                          target);
    SetFlag(ok, true);
    // Casting a NaN to an integer is undefined in C++, so it becomes 0. Other fractions are cut
    // towards zero: 2.9 gives 2.
    return std::isnan(number) && Limits::is_integer ? 0 : static_cast<T>(number);
}

int Value::AsInt(bool* ok) const { return ConvertNumber<int>(ValueType::Integer, ok); }

unsigned int Value::AsUnsignedInt(bool* ok) const
{
    return ConvertNumber<unsigned int>(ValueType::UnsignedInteger, ok);
}

double Value::AsDouble(bool* ok) const { return ConvertNumber<double>(ValueType::Real, ok); }

// Accepts the simple numbers but not the rationals, which ConvertNumber does take. Whatever
// differs from 0 is true, including 0.5 and NaN.
bool Value::AsBool(bool* ok) const
{
    SetFlag(ok, IsSimpleNumber(type_));
    if (!IsSimpleNumber(type_) && IsValid()) LogErrorFmt("Invalid conversion from '{}' to 'bool'", type_);
    return IsSimpleNumber(type_) && Number() != 0.0;
}

bool Value::CheckType(ValueType target, bool* ok) const
{
    SetFlag(ok, type_ == target);
    if (type_ != target) LogInvalidConversion(type_, target);
    return type_ == target;
}

// The pointer refers to the string held by the content and must not be used after that content is
// gone.
const char* Value::AsCStr(bool* ok) const
{
    return CheckType(ValueType::String, ok) ? ContentOf<std::string>(content_.object).c_str() : "";
}

std::string Value::AsString(bool* ok) const { return AsCStr(ok); }

const void* Value::AsPointer(bool* ok) const
{
    return CheckType(ValueType::Pointer, ok) ? content_.pointer : nullptr;
}

const Rational_T<int>& Value::AsRational(bool* ok) const
{
    return CheckType(ValueType::Rational, ok) ? content_.rational : Nothing<Rational_T<int>>();
}

const Rational_T<unsigned int>& Value::AsUnsignedRational(bool* ok) const
{
    return CheckType(ValueType::UnsignedRational, ok) ? content_.unsignedRational
                                                      : Nothing<Rational_T<unsigned int>>();
}

const ValueArray& Value::AsValueArray(bool* ok) const
{
    // An empty dictionary may be read as an array. AsDictionary does the same the other way round,
    // but its branch needs an array type, so the two calls cannot go on calling each other.
    if (type_ == ValueType::Dictionary && AsDictionary().Empty())
    {
        LogDebugFmt("Casting an empty dictionary as an array will result in an empty array.");
        SetFlag(ok, true);
        return Nothing<ValueArray>();
    }
    return CheckType(ValueType::ValueArray, ok) ? ContentOf<ValueArray>(content_.object)
                                                : Nothing<ValueArray>();
}

const ByteArray& Value::AsByteArray(bool* ok) const
{
    return CheckType(ValueType::ByteArray, ok) ? ContentOf<ByteArray>(content_.object) : Nothing<ByteArray>();
}

const Dictionary& Value::AsDictionary(bool* ok) const
{
    if (type_ == ValueType::ValueArray && AsValueArray().Empty())
    {
        LogDebugFmt("Casting an empty array as a dictionary will result in an empty dictionary.");
        SetFlag(ok, true);
        return Nothing<Dictionary>();
    }
    return CheckType(ValueType::Dictionary, ok) ? ContentOf<Dictionary>(content_.object)
                                                : Nothing<Dictionary>();
}

const Object& Value::AsObject(bool* ok) const
{
    return CheckType(ValueType::ObjectRef, ok)
               ? static_cast<const CollectionObject*>(content_.object)->AsObject()
               : Nothing<Object>();
}

// Here the flag is a reference and must be given. A wrong type is logged at debug level only,
// unlike in the reads that use CheckType.
const ISharedPointerValue& Value::AsISharedPointerValue(bool& ok) const
{
    ok = type_ == ValueType::SharedPointer;
    if (ok) return *ContentOf<std::unique_ptr<ISharedPointerValue>>(content_.object);
    LogDebugFmt("{}::{} Cannot convert type from '{}' to '{}'", "Vyk::Value::AsISharedPointerValue", 1025,
                type_, ValueType::SharedPointer);
    return Nothing<InvalidSharedPointerValue>();
}

bool Value::operator==(const Value& other) const
{
    if (IsSimpleNumber(type_) && IsSimpleNumber(other.type_))
    {
        // Against a boolean only the truth counts, so true equals both 5 and 7 although these
        // differ from each other. Equality is therefore not transitive across types.
        if (type_ == ValueType::Boolean || other.type_ == ValueType::Boolean)
            return AsBool() == other.AsBool();
        // Comparing as doubles keeps signs apart: the integer -1 differs from the unsigned
        // 4294967295, which a plain integer comparison would call equal.
        return Number() == other.Number();
    }
    // From here on the types must match. A rational 1/2 does not equal the real 0.5, nor an empty
    // array an empty dictionary, although each of these can be read as the other's type.
    if (type_ != other.type_) return false;

    bool ok = false;
    switch (type_)
    {
        case ValueType::Invalid: return true;
        case ValueType::Pointer: return content_.pointer == other.content_.pointer;
        case ValueType::ValueArray: return AsValueArray() == other.AsValueArray();
        case ValueType::ByteArray: return AsByteArray() == other.AsByteArray();
        case ValueType::Dictionary: return AsDictionary() == other.AsDictionary();
        case ValueType::String:
            return ContentOf<std::string>(content_.object) == ContentOf<std::string>(other.content_.object);
        // Objects are equal only when they are the same object in memory.
        case ValueType::ObjectRef: return &AsObject() == &other.AsObject();
        case ValueType::SharedPointer:
            // The flag is passed because the function demands it; both types are already known to
            // be SharedPointer.
            return other.AsISharedPointerValue(ok).Equal(AsISharedPointerValue(ok));
        case ValueType::Rational: return content_.rational == other.content_.rational;
        case ValueType::UnsignedRational: return content_.unsignedRational == other.content_.unsignedRational;
        default: return false;
    }
}

}  // namespace Vyk
