#pragma once

#include <string>

namespace Vyk
{

/// The path as the system's functions and other libraries open it.
std::string SystemPath(const std::string& path);
std::string SystemPath(const std::wstring& path);

}  // namespace Vyk
