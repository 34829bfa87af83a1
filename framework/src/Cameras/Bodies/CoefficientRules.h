#pragma once

#include "Cameras/Bodies/CameraBodySettings.h"

/// How a built-in body corrects the gain of the ISO speed; null for most bodies.
CoefficientRule GetCoefficientRule(BodyType body);
