#include "Foundation/Files/SystemPath.h"

#include <Vyk/Foundation/Text/TextEncoding.h>

#include <algorithm>

#include <fcntl.h>
#include <unistd.h>

namespace Vyk
{

std::string SystemPath(const std::string& path)
{
    std::string result = path;
    std::replace(result.begin(), result.end(), '\\', '/');
    return result;
}

std::string SystemPath(const std::wstring& path) { return SystemPath(ToFileSystem(path)); }

void OccupyStandardStreams()
{
    // What cannot be written either. The last one is none of them.
    int file;
    do
        file = open("/", O_PATH | O_CLOEXEC);
    while (file >= 0 && file <= STDERR_FILENO);
    close(file);
}

}  // namespace Vyk
