/*
 * Gives value types their readable names and sorts them into integral and numeric ones.
 */
#include <Vyk/Foundation/Values/ValueType.h>

#include <iterator>
#include <ostream>

namespace Vyk
{

const char* GetNameForValueType(ValueType type)
{
    // The position of a name is the number of its type, so the list must follow the order of the
    // enumeration.
    static constexpr const char* kNames[] = {
        "invalid type", "boolean",        "integer",    "unsigned integer",  "real",
        "pointer",      "value array",    "byte array", "dictionary",        "string",
        "object ref",   "shared pointer", "rational",   "unsigned rational",
    };
    // As an unsigned number a negative one becomes large, so one comparison catches both ends.
    const auto number = static_cast<std::uint32_t>(type);
    return number < std::size(kNames) ? kNames[number] : "Unknown";
}

std::ostream& operator<<(std::ostream& stream, ValueType type) { return stream << GetNameForValueType(type); }

bool ValueTypeIsIntegral(ValueType type)
{
    return type == ValueType::Integer || type == ValueType::UnsignedInteger;
}

// Booleans and rationals do not count as numeric here, although AsDouble converts them.
bool ValueTypeIsNumeric(ValueType type) { return ValueTypeIsIntegral(type) || type == ValueType::Real; }

}  // namespace Vyk
