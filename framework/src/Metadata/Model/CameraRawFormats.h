#pragma once

#include <Vyk/Metadata/Model/FileFormats.h>

namespace Vyk
{

/// Files that only cameras write, and whose metadata are changed in a sidecar. DNG is none.
bool IsCameraRaw(FileFormat format);
std::unordered_set<FileFormat> ListCameraRawFormats();

}  // namespace Vyk
