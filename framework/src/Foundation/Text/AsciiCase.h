#pragma once

#include <string>

namespace Vyk
{

// std::tolower follows the host's locale, whose letters may have other pairs, such as i and İ in Turkish.

constexpr char ToLowerAscii(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c; }
constexpr char ToUpperAscii(char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c; }

inline std::string ToLowerAscii(std::string text)
{
    for (char& c : text)
        c = ToLowerAscii(c);
    return text;
}

inline std::string ToUpperAscii(std::string text)
{
    for (char& c : text)
        c = ToUpperAscii(c);
    return text;
}

}  // namespace Vyk
