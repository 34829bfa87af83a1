/*
 * Builds a path from a camera's make and model and loads the text of that file, after turning down
 * names with path separators or double dots.
 */
#include "Metadata/CameraDocument.h"

#include <Vyk/Foundation/Files/FileSystem.h>

#include "Foundation/Log/FrameworkLog.h"

namespace Vyk
{

std::optional<CameraDocument> ReadCameraDocument(const std::string& pathStart, const std::string& make,
                                                 const std::string& model, const char* caller)
{
    // The names come from an image, which must not choose the folder.
    for (const std::string& name : {make, model})
        if (name.find_first_of("/\\") != std::string::npos || name.find("..") != std::string::npos)
            return std::nullopt;

    CameraDocument document{pathStart + make + "_" + model + ".json", {}};
    // A missing file is an ordinary outcome, so it is tested before the read and leaves no error
    // in the log.
    if (!IsExistingFile(document.path)) return std::nullopt;
    if (ReadFileIntoString(document.path, document.text)) return document;
    return FailFmt<std::nullopt>("{}::{} : Error reading file {}", caller, __LINE__, document.path);
}

}  // namespace Vyk
