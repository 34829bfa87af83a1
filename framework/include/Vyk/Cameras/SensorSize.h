#pragma once

#include <Vyk/Foundation/Export.h>

class VYKExif;

// Width and height are those of the image in pixels, in either orientation. False for a null pointer.

/// Millimetres: of the camera body, else from the focal length (in mm) and the resolution that the image
/// records. False, with a guess, when nothing is known.
VYK_API bool GetHeightSensorMM(const VYKExif* exif, int width, int height, float focalMM, float& heightMM);
VYK_API bool GetWidthSensorMM(const VYKExif* exif, int width, int height, float focalMM, float& widthMM);

/// The focal length in pixels of the longer side.
VYK_API bool GetFocalePixels(const VYKExif* exif, int width, int height, float& focalPixels);

/// The focal length in halves of the sensor's width; guesses what is not known.
VYK_API bool GetFocaleUC(const VYKExif* exif, int width, int height, float& focalUC);
