#pragma once

#include <Vyk/Cameras/Dng/DngParameters.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

/// What turns CIE XYZ into the raw colours of a camera body under two lights. Half of the bodies borrow
/// these from another model; NOTICE names the sources.
struct CameraColors
{
    IntMatrix3x3 standardLightA;
    IntMatrix3x3 d65;
};

/// Null for a body that is not built in, or whose images describe it.
const CameraColors* FindCameraColors(BodyType body);

/// The same for rendering the images of a body, whose DNG files may have the matrices of another one.
const CameraColors* FindRenderedColors(BodyType body);
