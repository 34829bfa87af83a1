/*
 * Keeps one changeable string that lives until the process ends.
 */
#include "Foundation/Files/ConfigFolder.h"

#include "BuildSettings.h"

namespace Vyk
{

std::string& ConfigFolder()
{
    static std::string& folder = *new std::string(VYK_CONFIG_FOLDER);
    return folder;
}

}  // namespace Vyk
