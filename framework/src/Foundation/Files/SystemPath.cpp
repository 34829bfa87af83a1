/*
 * Turns backslashes into forward slashes, which the system's calls need; wide paths pass through
 * ToFileSystem first.
 */
#include "Foundation/Files/SystemPath.h"

#include <Vyk/Foundation/Text/TextEncoding.h>

#include <algorithm>

namespace Vyk
{

std::string SystemPath(const std::string& path)
{
    std::string result = path;
    std::replace(result.begin(), result.end(), '\\', '/');
    return result;
}

std::string SystemPath(const std::wstring& path) { return SystemPath(ToFileSystem(path)); }

}  // namespace Vyk
