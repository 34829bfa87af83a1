/*
 * Reports a failed parameter check: logs it, then throws, so it never returns normally.
 */
#include "Foundation/Checks.h"

#include <Vyk/Foundation/Exceptions.h>

namespace Vyk
{

void HandleFailedParameter(const std::string& function, std::string file, unsigned long line,
                           const char* condition)
{
    // Cuts the extension; without a dot, min turns npos into the size and nothing is erased.
    file.erase(std::min(file.rfind('.'), file.size()));
    // Drops the enclosing characters: "(x > 0)" becomes "x > 0".
    const std::string description = "Invalid parameter not satisfying condition: '" +
                                    std::string(condition).substr(1, std::string(condition).size() - 2) + "'";
    LogErrorFmt("*** {} at {}:{}", description, file, line);
    throw InternalInconsistencyException(description, function, file, line);
}

}  // namespace Vyk
