#pragma once

#include "Cameras/CameraBodyCalibrated.h"
#include "Cameras/CameraColors.h"

/// Derives from the measured colours of a body how it renders in the light of any temperature: to linear
/// Adobe RGB, with the tone curve that all built-in bodies share.
CameraBodyCalibration MakeCalibration(const CameraBodySettings& settings, const CameraColors& colors);
