#pragma once

#include "Platform/DumpWriter.h"

#include <string_view>

namespace Vyk
{

/// Texts in a minidump are UTF-16. Returns the offset of the text.
std::uint32_t AppendDumpText(DumpWriter& writer, std::string_view utf8);

/// Lists the program and the libraries that are loaded. Safe in a signal handler.
void AppendModules(DumpWriter& writer);

}  // namespace Vyk
