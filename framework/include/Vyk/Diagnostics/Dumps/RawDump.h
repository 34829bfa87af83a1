#pragma once

#include <Vyk/Foundation/Export.h>

#include <complex>
#include <string>
#include <utility>
#include <vector>

class VYKMemoryImage;

namespace Vyk
{

class PixelData;

// Write plain samples: plane after plane, row after row, without header or gaps. The flags are a sum:
// 1 converts the samples to 32f, 4 writes a file for each plane.

VYK_API void DumpRaw(const PixelData* pixels, const std::string& fileName, int flags);
VYK_API void DumpRaw(const VYKMemoryImage* image, const std::string& fileName, int flags);

// Have no use for the flags. Of pairs and complex numbers all first parts come before all second parts.

VYK_API void DumpRaw(const std::vector<float>* values, const std::string& fileName, int flags);
VYK_API void DumpRaw(const std::vector<std::pair<float, float>>* values, const std::string& fileName,
                     int flags);
VYK_API void DumpRaw(const std::vector<std::complex<float>>* values, const std::string& fileName, int flags);

}  // namespace Vyk
