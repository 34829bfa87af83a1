#pragma once

#include <Vyk/Cameras/Dng/DngParameters.h>

#include <optional>

namespace Vyk
{

/// Where the sensor saturated, on the scale of 15 bits and with the black level.
std::optional<double> GetWhiteLevelOf15Bits(TagDNGParams parameters, const VYKExif& exif);

}  // namespace Vyk
