#pragma once

#include <iosfwd>
#include <string>

namespace Vyk
{

enum class FileKind
{
    Missing,
    Regular,
    Folder,
    Special,  ///< a pipe or a device: reading it may never end
};

/// Of what a link leads to.
FileKind GetFileKind(const std::string& path);

/// For a file that is read to its end. Nothing else opens, and errno says why.
std::ifstream OpenRegularFile(const std::string& path);

}  // namespace Vyk
