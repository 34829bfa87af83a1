#pragma once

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

}  // namespace Vyk
