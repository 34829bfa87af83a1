#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <iosfwd>

namespace Vyk
{

/// What a Value holds. The numbers are stored in files and recordings.
enum class ValueType : std::int32_t
{
    Invalid = 0,
    Boolean = 1,
    Integer = 2,
    UnsignedInteger = 3,
    Real = 4,
    Pointer = 5,
    ValueArray = 6,
    ByteArray = 7,
    Dictionary = 8,
    String = 9,
    ObjectRef = 10,
    SharedPointer = 11,
    Rational = 12,
    UnsignedRational = 13,
};

/// "integer", "value array" and so on; "Unknown" for a number that is no kind.
VYK_API const char* GetNameForValueType(ValueType type);
VYK_API std::ostream& operator<<(std::ostream& stream, ValueType type);

/// True for the two integer kinds.
VYK_API bool ValueTypeIsIntegral(ValueType type);

/// True for integers and reals; rationals don't count.
VYK_API bool ValueTypeIsNumeric(ValueType type);

}  // namespace Vyk
