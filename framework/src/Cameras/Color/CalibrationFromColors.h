#pragma once

#include "Cameras/Bodies/CameraBodyCalibrated.h"
#include "Cameras/Color/CameraColors.h"

namespace Vyk
{
class DNGColorSpec;
}

/// What makes white of the light of a temperature and tint, relative to green.
std::array<float, 3> ComputeLambdaScales(const Vyk::DNGColorSpec& colors, float temperature, float tint);

/// Derives from the measured colours of a body how it renders in the light of any temperature: to linear
/// Adobe RGB, with the tone curve that all built-in bodies share.
CameraBodyCalibration MakeCalibration(const CameraBodySettings& settings, const CameraColors& colors);
