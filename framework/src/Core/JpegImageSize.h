#pragma once

#include <Vyk/Foundation/Geometry/Size.h>

#include <optional>

class VYKExif;

namespace Vyk
{

/// GetJpegImageSize without its warning: empty for the raw file of an unknown body.
std::optional<Size> FindJpegImageSize(const VYKExif& exif, const Size& size);

}  // namespace Vyk
