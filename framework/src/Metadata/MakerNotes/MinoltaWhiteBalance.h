#pragma once

#include <Vyk/Foundation/Math/Rational.h>

#include <array>
#include <cstdint>
#include <optional>

class VYKExif;
enum BodyType : std::int32_t;
enum class WBMode : std::int32_t;

/// The white balance that follows from the levels of red, the two greens and blue.
std::array<Vyk::Rational_T<unsigned int>, 3> MinoltaLevelsToWhiteBalanceScales(
    const std::array<Vyk::Rational_T<unsigned int>, 4>& levels, BodyType body);

// What Sony took over with the cameras. Empty when the file does not tell.

/// From the blocks of a raw file.
std::optional<std::array<Vyk::Rational_T<unsigned int>, 3>> ReadMinoltaScales(const VYKExif& exif,
                                                                              BodyType body);
std::optional<WBMode> ReadMinoltaWhiteBalanceMode(const VYKExif& exif);
