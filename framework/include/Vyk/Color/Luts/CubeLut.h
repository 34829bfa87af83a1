#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Foundation/Math/Lut3DStorage.h>

#include <string>

namespace Vyk
{

/// Reads the text of a .cube file that holds a three-dimensional table.
VYK_API Lut3D::StorageWithInputDomain ParseCubeLUT3D_throws(const std::string& content);

}  // namespace Vyk
