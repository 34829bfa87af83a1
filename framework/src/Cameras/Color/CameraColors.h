#pragma once

#include <Vyk/Cameras/Dng/DngParameters.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

/// What turns CIE XYZ into the raw colours of a camera body under two lights.
struct CameraColors
{
    IntMatrix3x3 standardLightA;
    IntMatrix3x3 d65;
};

/// Null for a body that was not measured.
const CameraColors* FindCameraColors(BodyType body);
