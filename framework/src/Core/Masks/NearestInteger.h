#pragma once

#include "Foundation/Math/FloatToInt.h"

namespace Vyk
{

/// Halves go away from zero.
inline int RoundToInt(float value) { return TruncateToInt(value >= 0 ? value + 0.5f : value - 0.5f); }

}  // namespace Vyk
