#pragma once

namespace Vyk
{

/// In kelvin, by the EXIF number of a light source; 0 for an unknown one.
float GetLightSourceTemperature(int lightSource);

}  // namespace Vyk
