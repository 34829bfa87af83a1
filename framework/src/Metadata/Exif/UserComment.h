#pragma once

#include <optional>
#include <string>
#include <vector>

// The EXIF tag UserComment: eight bytes that name the character code, then the text. UTF-16 has the machine's
// byte order in the store, and that of the file in files.

/// As UTF-8; empty for a character code that is not understood.
std::optional<std::string> DecodeUserCommentTagValue(const std::vector<signed char>& value);

/// From UTF-8.
std::vector<signed char> EncodeUserCommentTagValue(const std::string& text);
