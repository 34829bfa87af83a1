/*
 * Works out which sidecar names fit an image and which of them exist on disk. For photo.jpg the
 * stems are photo, which is also the default for a new file, and photo.jpg; callers rely on this
 * order, as the first file found is preferred.
 */
#include <Vyk/Foundation/Files/PathStrings.h>
#include <Vyk/Metadata/Xmp/SidecarPaths.h>

#include "Foundation/Files/FileKind.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

namespace Vyk::XmpHelpers
{

std::string DefaultSideCarForImagePath(const std::string& imagePath)
{
    return MakePath(GetFileDirectory(imagePath), GetFileName(imagePath), "xmp");
}

std::vector<std::string> ListSideCarsForImagePath(const std::string& imagePath)
{
    std::string directory;
    std::string name;
    std::string extension;
    SplitPath(imagePath, &directory, &name, &extension);

    std::vector<std::string> found;
    for (const std::string& stem : {name, name + '.' + extension})
        for (const char* spelling : {"xmp", "XMP", "Xmp", "xMp", "xmP", "xMP", "XmP", "XMp"})
        {
            const std::string candidate = MakePath(directory, stem, spelling);
            if (GetFileKind(candidate) != FileKind::Regular) continue;
            found.push_back(candidate);
            break;
        }
    return found;
}

bool FindSideCarForImagePath(const std::string& imagePath, std::string& sidecarPath)
{
    const std::vector<std::string> found = ListSideCarsForImagePath(imagePath);
    if (found.empty()) return false;
    sidecarPath = found.front();
    if (found.size() > 1)
        LogWarningFmt("{}: Several XMP sidecars found. {} be used.", VYK_FUNCTION, sidecarPath);
    return true;
}

}  // namespace Vyk::XmpHelpers
