#pragma once

#include <Vyk/Foundation/Export.h>

namespace Vyk
{

/// Major, minor, patch and build stamp, separated by dots.
VYK_API const char* GetFrameworkVersionString();

/// The source revision of the build, 40 hexadecimal digits.
VYK_API const char* GetFrameworkInternalVersionString();

/// The software name in the metadata of saved files when the host gives none.
VYK_API const char* GetDefaultApplicationName();

}  // namespace Vyk
