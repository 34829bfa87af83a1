#pragma once

#include <string>
#include <string_view>

/// Qualified name of the function this stands in, as the messages spell it.
#define VYK_FUNCTION ::Vyk::FunctionNameFromSignature(__PRETTY_FUNCTION__)

namespace Vyk
{

std::string FunctionNameFromSignature(std::string_view signature);

}  // namespace Vyk
