#include "Foundation/Errors/Checks.h"

#include <Vyk/Foundation/Errors/Assertion.h>

#include <algorithm>

namespace Vyk
{

void HandleFailedParameter(const std::string& function, std::string file, std::uint32_t line,
                           const std::string& condition)
{
    file.erase(std::min(file.rfind('.'), file.size()));
    const Assertion assertion(function, file, line, "(" + condition + ")",
                              "Invalid parameter not satisfying condition: '" + condition + "'");
    AssertionHandler::CurrentAssertionHandler().Handle(assertion);
    // The checking code relies on never being returned to, whatever handler the host installed.
    BasicAssertionHandler().Handle(assertion);
}

}  // namespace Vyk
