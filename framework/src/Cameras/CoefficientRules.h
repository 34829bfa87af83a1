#pragma once

#include "Cameras/CameraBodySettings.h"

/// How a built-in body corrects the gain of the ISO speed; null for most bodies.
CoefficientRule GetCoefficientRule(BodyType body);
