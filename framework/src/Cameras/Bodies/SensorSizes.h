#pragma once

#include <Vyk/Metadata/Query/BodyTypes.h>

// Millimetres; 0 for a body whose sensor is not known.

float GetSensorHeightForBodyType(BodyType body);
float GetSensorWidthForBodyType(BodyType body);
