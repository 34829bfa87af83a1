#pragma once

#include "Cameras/Color/LambdaGrid.h"
#include "Cameras/Color/MeasuredGains.h"

#include <span>

namespace Vyk
{
class DNGColorSpec;
}

/// What makes white of the light of a temperature and tint, relative to green.
std::array<float, 3> ComputeLambdaScales(const Vyk::DNGColorSpec& colors, float temperature, float tint);

/// The white balances from 2000 to 50000 K: the measured ones, and estimates that fit them.
LambdaGrid MakeLambdaGrid(const Vyk::DNGColorSpec& colors, std::span<const WhiteGains> measured);
