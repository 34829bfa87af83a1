#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

namespace Vyk
{

/// Compares at most the given number of characters, up to the first zero byte; only ASCII letters lose their
/// case.
VYK_API int CompareStringNoCase(const std::string& left, const std::string& right,
                                std::size_t count = std::string::npos);

/// -1, 0 or 1.
VYK_API int CompareStringNoCase(const std::wstring& left, const std::wstring& right);

/// The text before the first of the characters.
VYK_API std::string Cut(const std::string& text, const std::string& characters);

VYK_API std::string Trim(const std::string& text, const std::string& characters);
VYK_API std::wstring Trim(const std::wstring& text, const std::wstring& characters = L" \t\r\n");

/// The pieces between the separators, without the empty ones.
VYK_API std::vector<std::string> Split(const std::string& text, char separator);
VYK_API std::vector<std::wstring> Split(const std::wstring& text, wchar_t separator);

/// Replaces every occurrence, from left to right; what was inserted is not searched again.
VYK_API std::string Replace(const std::string& text, const std::string& search,
                            const std::string& replacement);
VYK_API std::wstring Replace(const std::wstring& text, const std::wstring& search,
                             const std::wstring& replacement);

VYK_API bool IsMultiLine(const std::string& text);

/// Reads a whole text as a number, also hexadecimal (0x) and octal (0); logs and returns false when it is
/// none.
VYK_API bool StringToLL(const std::string& text, long long& value);

/// Decimal digits only.
VYK_API bool StringToUInt(const std::string& text, std::uint32_t& value);

/// For readers: "1.5 KiB".
VYK_API std::string PrettyMemoryLength(std::uint64_t bytes);

}  // namespace Vyk
