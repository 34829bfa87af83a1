#pragma once

#include <Vyk/Foundation/Export.h>

#include <string>

// A host may try the drivers in a program of its own before it trusts them. The framework has no such
// program; it only names the files. A path that is not empty is given back as it is.

/// "oclcheck.exe" beside the running program.
VYK_API std::string GetOCLCheckPath(const std::string& path);

/// "./oclcheck.cache"
VYK_API std::string GetOCLCheckCacheFile(const std::string& path);
