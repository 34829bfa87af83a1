#pragma once

#include <Vyk/Core/Regions/Region.h>
#include <Vyk/Foundation/Values/ValueArray.h>

namespace Vyk
{

// Rectangles and regions as parameters of recorded calls.

/// Four integers: x, y, width and height.
VYK_API ValueArray ToValueArray(const Rect& rect);

/// One array of four integers for each rectangle.
VYK_API ValueArray ToValueArray(const Region& region);

/// Anything but four numbers is logged and gives the zero rectangle. The flag tells which it was.
VYK_API Rect ValueArrayToRect(const ValueArray& array, bool* ok);

/// A value that is no region is logged and gives the empty region, never a part of one.
VYK_API Region ToRegion(const Value& value);

}  // namespace Vyk
