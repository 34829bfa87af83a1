#pragma once

#include <string>

namespace Vyk
{

/// Folder of the machine-wide settings; tests put their own here.
std::string& ConfigFolder();

}  // namespace Vyk
