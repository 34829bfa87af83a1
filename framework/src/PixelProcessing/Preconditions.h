#pragma once

#include "Foundation/Log/FrameworkLog.h"

#include <string>

namespace Vyk
{

/// Returns whether the condition holds, and logs its text when it does not.
[[nodiscard]] inline bool Holds(bool holds, const std::string& function, int line,
                                const std::string& condition)
{
    if (!holds) LogErrorFmt("{}({}): '{}' precondition failed.", function, line, condition);
    return holds;
}

}  // namespace Vyk
