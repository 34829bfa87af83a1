#pragma once

#include "Foundation/Math/FloatToInt.h"

#include <algorithm>

namespace Vyk
{

/// How far the pixels of a stamp lie from its centre at most.
inline int GetStampReach(float radius) { return std::min(TruncateToInt(radius), (1 << 30) - 1); }

/// Width and height of the stamp that holds a brush tip.
inline int GetStampLength(float radius) { return 2 * GetStampReach(radius) + 1; }

}  // namespace Vyk
