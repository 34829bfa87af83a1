#pragma once

#include <Vyk/Foundation/Export.h>

#include <string>
#include <vector>

namespace Vyk
{

/// One text for each frame of the calling thread, innermost first, at most 128.
VYK_API std::vector<std::string> GetCurrentCallStack();

/// The frames one under the other, each behind the prefix.
VYK_API std::string FormatStack(const std::vector<std::string>& frames, const std::string& prefix);

}  // namespace Vyk
