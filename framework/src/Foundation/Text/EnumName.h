#pragma once

#include <cstddef>

namespace Vyk
{

/// The name of an enumerator, for enumerations that count from 0.
template <class Enumeration, std::size_t N>
constexpr const char* EnumName(Enumeration value, const char* const (&names)[N], const char* unknown = "")
{
    const auto index = static_cast<std::size_t>(value);
    return index < N ? names[index] : unknown;
}

}  // namespace Vyk
