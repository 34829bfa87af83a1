#pragma once

#include <string>
#include <string_view>

inline namespace VykXmp
{

class SXMPMeta;

// While parsing, the toolkit overwrites the second of two language alternatives with the first, the default
// one: a title "Night" with the French "Nuit" would lose the French. A third alternative prevents that.

/// The packet with a third alternative wherever there are two; empty when there is no such place.
std::string AddThirdAlternatives(std::string_view packet);

/// Removes them from the parsed packet.
void RemoveThirdAlternatives(SXMPMeta& packet);

}  // namespace VykXmp
