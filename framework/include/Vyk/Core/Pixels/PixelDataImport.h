#pragma once

#include <Vyk/Core/Pixels/PixelData.h>

namespace Vyk
{

/// A gray float image from numbers separated by blanks; a comma is read as a decimal point. Null when the
/// text holds too few numbers. The caller deletes the image.
VYK_API PixelData* ParseMatlabToPixelData(int width, int height, const char* text);

/// Reads an NPY file whose dimensions are planes, height, width and samples per pixel of a plane.
VYK_API PixelData ParseNPYToPixelData_throws(const std::string& path);

}  // namespace Vyk
