#pragma once

#include <string>
#include <string_view>

inline namespace VykXmp
{

/// The packet without the characters that the toolkit forgives and XML does not: control characters become
/// spaces, and bytes that are no UTF-8 count as Windows-1252. UTF-16 stays as it is.
std::string MendCharacters(std::string_view packet);

}  // namespace VykXmp
