#pragma once

#include <string>

namespace Vyk
{

/// The path as the system's functions and other libraries open it.
std::string SystemPath(const std::string& path);
std::string SystemPath(const std::wstring& path);

/// Comes before a file is opened for writing: where the host has closed standard error, the file would take
/// its number, and all messages.
void OccupyStandardStreams();

}  // namespace Vyk
