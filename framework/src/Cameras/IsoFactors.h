#pragma once

#include "Cameras/CameraBodySettings.h"

/// The gain that a built-in body leaves to whoever develops the image.
IsoSteps GetIsoFactors(BodyType body);
