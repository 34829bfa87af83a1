#include <Vyk/Foundation/Files/FileSystem.h>
#include <Vyk/Foundation/System/ProcessEnvironment.h>

#include <cstdlib>

namespace Vyk
{

void SetEnvironmentVariable(const std::string& name, const std::string& value)
{
    setenv(name.c_str(), value.c_str(), 1);
}

std::string GetExecutableDirectory()
{
    const std::string program = GetExePath();
    return program.substr(0, program.rfind('/'));
}

}  // namespace Vyk
