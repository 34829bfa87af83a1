#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <string>
#include <string_view>

namespace Vyk
{

// Wide strings hold one code point in each element. What cannot be a character becomes U+FFFD.

VYK_API std::wstring FromUTF8(const char* data, std::uint64_t length);
VYK_API std::wstring FromUTF8(const std::string& text);
VYK_API std::string ToUTF8(const std::wstring& text);

VYK_API std::wstring FromUTF16(std::u16string_view text);
VYK_API std::u16string ToUTF16(const std::wstring& text);

/// Reads text that is not valid UTF-8 as Windows-1252, in which old programs wrote.
VYK_API std::wstring FromLocale(const std::string& text);

/// Empty when an element is not a character.
VYK_API std::string ToLocale(const std::wstring& text);

/// For names of files, which may hold any bytes: ToFileSystem gives back exactly the same ones.
VYK_API std::wstring FromFileSystem(const std::string& path);
VYK_API std::string ToFileSystem(const std::wstring& path);

VYK_API std::string ConvertToUTF8(const std::string& localeText);

/// The text itself when it is valid UTF-8.
VYK_API std::string ConvertToUTF8IfNeeded(const std::string& text);
VYK_API bool IsUTF8(const std::string& text);

}  // namespace Vyk
