#include "Foundation/Files/FileKind.h"

#include "Foundation/Files/SystemPath.h"

#include <sys/stat.h>

namespace Vyk
{

FileKind GetFileKind(const std::string& path)
{
    struct stat status;
    if (stat(SystemPath(path).c_str(), &status) != 0) return FileKind::Missing;
    if (S_ISDIR(status.st_mode)) return FileKind::Folder;
    return S_ISREG(status.st_mode) ? FileKind::Regular : FileKind::Special;
}

}  // namespace Vyk
