#pragma once

#include <Vyk/Foundation/Log/Log.h>

namespace Vyk
{

/// Whether the logger or a hook would get a narrow message of this level. For texts that are costly to build.
bool HasLogAudience(LogLevel level);

}  // namespace Vyk
