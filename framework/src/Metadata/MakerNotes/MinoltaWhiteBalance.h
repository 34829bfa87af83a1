#pragma once

#include <Vyk/Foundation/Math/Rational.h>

#include <array>
#include <cstdint>

enum BodyType : std::int32_t;

/// The white balance that follows from the levels of red, the two greens and blue.
std::array<Vyk::Rational_T<unsigned int>, 3> MinoltaLevelsToWhiteBalanceScales(
    const std::array<Vyk::Rational_T<unsigned int>, 4>& levels, BodyType body);
