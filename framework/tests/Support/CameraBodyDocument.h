#pragma once

#include <nlohmann/json.hpp>

namespace VykTest
{

/// A file that describes a camera body, with simple numbers: number 1013, temperatures of 2000, 3000, 6000
/// and 50000 kelvin, tungsten up to 3000 and daylight from 5000.
nlohmann::json MakeCameraBodyDocument();

}  // namespace VykTest
