#pragma once

#include "Cameras/Bodies/CameraBodyCalibrated.h"

/// The measured curves of a built-in body, or the one that all others share.
BodyToneCurves GetToneCurves(BodyType body);
