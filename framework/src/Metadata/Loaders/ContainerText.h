#pragma once

#include <string>

class VYKStream;

// The framework's own containers are Lua text that names other files.

/// The whole text; empty for a file that is too large to be one.
std::string ReadContainerText(VYKStream& stream);

/// The full path of a file that the container names. Both are UTF-8.
std::string GetPathFromContainer(const VYKStream& stream, const std::string& path);
