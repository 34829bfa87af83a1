#pragma once

#include <Vyk/Core/Regions/Region.h>

#include <cstdint>
#include <optional>

namespace Vyk
{

class Value;

/// ToRegion for values from outside, since the time to build a region grows with the square of its
/// rectangles. Counts comparisons of two rectangles off the allowance; nothing when that is not enough.
std::optional<Region> ToRegionWithin(const Value& value, std::uint64_t& comparisonsLeft);

}  // namespace Vyk
