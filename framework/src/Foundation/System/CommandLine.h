#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Vyk
{

/// Splits at blanks outside double quotes. A backslash before a quote makes it part of the argument.
std::vector<std::string> SplitCommandLine(std::string_view text);

}  // namespace Vyk
