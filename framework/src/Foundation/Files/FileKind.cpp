/*
 * Tells what a path leads to and, on that ground, opens only regular files, since opening a pipe
 * could wait for a writer.
 */
#include "Foundation/Files/FileKind.h"

#include "Foundation/Files/SystemPath.h"

#include <cerrno>
#include <fstream>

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

std::ifstream OpenRegularFile(const std::string& path)
{
    const FileKind kind = GetFileKind(path);
    if (kind == FileKind::Regular) return std::ifstream(SystemPath(path), std::ios::binary);
    // For Missing, errno is what stat left; the other kinds come from a stat that succeeded.
    if (kind != FileKind::Missing) errno = kind == FileKind::Folder ? EISDIR : ENOTSUP;
    std::ifstream unopened;
    unopened.setstate(std::ios::failbit);
    return unopened;
}

}  // namespace Vyk
