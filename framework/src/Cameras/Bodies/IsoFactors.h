#pragma once

#include "Cameras/Bodies/CameraBodySettings.h"

/// The gain that a built-in body leaves to whoever develops the image; empty for most bodies.
IsoSteps GetIsoFactors(BodyType body);

/// No gain, for lack of a table. Always true.
bool UseEmptyIsoFactors(float& gain);
