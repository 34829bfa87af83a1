#pragma once

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <string>

namespace Vyk
{

/// The decimal number that the id of a property starts with, or 0. The same on every system, unlike atol.
inline std::int32_t LeadingInteger(const std::string& text)
{
    return static_cast<std::int32_t>(
        std::clamp<long long>(std::strtoll(text.c_str(), nullptr, 10), INT32_MIN, INT32_MAX));
}

}  // namespace Vyk
