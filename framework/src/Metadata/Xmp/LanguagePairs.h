#pragma once

#include <string_view>

inline namespace VykXmp
{

class SXMPMeta;

// The toolkit overwrites the second of two language alternatives with the first, the default one, while it
// parses and again while it writes: a title "Night" with the French "Nuit" would lose the French.

/// The language of a third alternative, which prevents that while parsing.
constexpr std::string_view kThirdLanguage = "x-third";

/// Removes from the parsed packet the third alternatives and the languages that a text had not, and makes
/// common arrays of those that the toolkit takes for language alternatives. They look the same when they are
/// written.
void ReleaseAlternatives(SXMPMeta& packet);

}  // namespace VykXmp
