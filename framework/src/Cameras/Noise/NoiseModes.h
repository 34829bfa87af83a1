#pragma once

#include <Vyk/Metadata/Query/BodyTypes.h>

/// The sensor mode that took the image, as the noise tables call it. Null, with a message, when the image
/// doesn't tell. Cameras with one mode need no image.
const char* FindNoiseMode(BodyType body, const VYKExif* exif);
