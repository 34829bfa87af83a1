#pragma once

#include <Vyk/Foundation/Export.h>

#include <string>

namespace Vyk
{

/// Sets a variable in the environment of this process; a failure is ignored.
VYK_API void SetEnvironmentVariable(const std::string& name, const std::string& value);

/// Folder of the program that runs, without a separator at its end.
VYK_API std::string GetExecutableDirectory();

}  // namespace Vyk
