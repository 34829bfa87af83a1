#include "Foundation/Files/ConfigFolder.h"

#include "BuildSettings.h"

namespace Vyk
{

std::string& ConfigFolder()
{
    static std::string folder = VYK_CONFIG_FOLDER;
    return folder;
}

}  // namespace Vyk
