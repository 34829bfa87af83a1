#pragma once

#include <Vyk/Foundation/Values/Value.h>

namespace Vyk::Metadata
{

/// Cameras write 0/0 for what they don't know, such as the place before the first fix.
template <class T>
bool IsUnknown(const Rational_T<T>& number)
{
    return number.numerator == 0 && number.denominator == 0;
}

inline bool IsUnknown(const Value& value)
{
    return (value.Type() == ValueType::Rational && IsUnknown(value.AsRational())) ||
           (value.Type() == ValueType::UnsignedRational && IsUnknown(value.AsUnsignedRational()));
}

}  // namespace Vyk::Metadata
