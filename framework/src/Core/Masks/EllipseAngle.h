#pragma once

#include <cmath>

namespace Vyk
{

/// In radians; whole turns are left out, or a huge angle would become infinite.
inline float GetEllipseAngle(float degrees) { return std::fmod(degrees, 360.f) * 3.1415927f / 180; }

}  // namespace Vyk
