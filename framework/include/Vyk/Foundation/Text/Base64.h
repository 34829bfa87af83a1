#pragma once

#include <Vyk/Foundation/Export.h>

#include <string>

namespace Vyk
{

/// Writes no "=" at the end.
VYK_API std::string Base64Encode(const std::string& bytes);

/// Throws when the text holds anything but Base64 characters, or one character too many. Each "=" counts as
/// six zero bits, so that padded text gives additional zero bytes.
VYK_API std::string Base64Decode(const std::string& text);

}  // namespace Vyk
