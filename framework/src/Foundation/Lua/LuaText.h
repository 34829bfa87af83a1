#pragma once

#include <Vyk/Foundation/Values/Dictionary.h>

#include <string>
#include <vector>

namespace Vyk
{

/// Runs text from an image file, with "/" for each backslash, and returns those of the globals that have a
/// value. The text may only compute: it has no library, and limits on its time and memory.
Dictionary ReadLuaGlobals(std::string text, const std::vector<const char*>& names);

/// The same for one global. Invalid without a value.
Value ReadLuaGlobal(const std::string& text, const char* name);

}  // namespace Vyk
