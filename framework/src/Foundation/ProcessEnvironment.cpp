/*
 * Sets variables of this process, replacing existing values, and finds the directory of the
 * running executable, empty when the link cannot be read.
 */
#include <Vyk/Foundation/ProcessEnvironment.h>

#include <cstdlib>
#include <filesystem>

namespace Vyk
{

void SetEnvironmentVariable(const std::string& name, const std::string& value)
{
    setenv(name.c_str(), value.c_str(), 1);
}

std::string GetExecutableDirectory()
{
    std::error_code ignored;
    return std::filesystem::read_symlink("/proc/self/exe", ignored).parent_path().string();
}

}  // namespace Vyk
