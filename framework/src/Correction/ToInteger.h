#pragma once

#include "Foundation/Math/FloatToInt.h"

#include <cmath>

/// What a function's value means as an integer: without its fraction, saturated, and 0 for NaN.
inline int ToInteger(float value) { return std::isnan(value) ? 0 : Vyk::TruncateToInt(value); }
