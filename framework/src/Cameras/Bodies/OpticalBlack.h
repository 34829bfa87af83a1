#pragma once

#include <Vyk/Foundation/Geometry/Rect.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

/// The pixels of a built-in body's raw frame that no light reaches; empty when there are none.
Vyk::Rect GetOpticalBlack(BodyType body);
