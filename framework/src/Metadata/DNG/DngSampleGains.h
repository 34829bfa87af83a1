#pragma once

#include <Vyk/Foundation/Math/Matrix33.h>

class VYKExif;

namespace Vyk
{

/// What the samples of a DNG file were multiplied by, relative to green; 1 for other images, and where the
/// file tells nothing useful.
Vector3<float> ReadSampleGains(const VYKExif& exif);

}  // namespace Vyk
