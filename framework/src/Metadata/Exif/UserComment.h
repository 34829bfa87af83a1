#pragma once

#include <optional>
#include <string>
#include <vector>

// The EXIF tag UserComment: eight bytes that name the character code, then the text.

/// As UTF-8; empty for a character code that is not understood.
std::optional<std::string> DecodeUserCommentTagValue(const std::vector<signed char>& value);

/// From UTF-8.
std::vector<signed char> EncodeUserCommentTagValue(const std::string& text);
