#pragma once

#include <Vyk/Foundation/Export.h>

#include <string>

namespace Vyk
{

class ByteArray;

// Paths are UTF-8. What fails is logged.

/// Whether this framework has made the DCP file.
VYK_API bool IsDNGCameraProfileFromVyk(const std::string& path);

/// Writes a profile that was serialised to a DCP file.
VYK_API bool SaveDNGCameraProfileToFile(const ByteArray& bytes, const std::string& path);

}  // namespace Vyk
