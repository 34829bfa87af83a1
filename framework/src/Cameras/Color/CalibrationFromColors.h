#pragma once

#include "Cameras/Bodies/CameraBodyCalibrated.h"

/// How a built-in body renders in the light of any temperature: by what was measured of it, and otherwise by
/// estimates from its two colour matrices.
CameraBodyCalibration MakeCalibration(const CameraBodySettings& settings);
