#pragma once

#include <string_view>

namespace Vyk
{

/// The string that stands in Lua text for values that Lua does not have.
inline constexpr std::string_view kNilMarker = "vyk.preset.v6.value.nil";

}  // namespace Vyk
