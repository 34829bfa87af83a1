#pragma once

#include <Vyk/Foundation/Values/Value.h>

#include <string>

namespace Vyk
{

/// Runs text from an image file, with "/" for each backslash, and returns the value of a global. The text may
/// only compute: it has no library, and limits on its time and memory. Invalid for a text that fails and for
/// a global without a value.
Value ReadLuaGlobal(std::string text, const char* name);

}  // namespace Vyk
