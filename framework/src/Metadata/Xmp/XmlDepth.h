#pragma once

#include <string_view>

inline namespace VykXmp
{

/// Tells before parsing how deeply the elements of an XML text nest. Reads UTF-8, UTF-16 and UTF-32.
bool XmlIsDeeperThan(int depth, std::string_view text);

}  // namespace VykXmp
