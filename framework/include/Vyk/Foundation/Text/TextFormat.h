#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdarg>
#include <string>
#include <type_traits>

namespace Vyk
{

/// printf into a string; empty when the arguments cannot be printed. The decimal point is always ".".
[[gnu::format(printf, 1, 2)]] VYK_API std::string Format(const char* format, ...);

/// The wide form takes wide text for "%s" and narrow text for "%S".
VYK_API std::wstring Format(const wchar_t* format, ...);

VYK_API std::string FormatList(const char* format, va_list arguments);
VYK_API std::wstring FormatList(const wchar_t* format, va_list arguments);

template <class List>
concept ArgumentList = !std::is_null_pointer_v<List> && requires(List list, void (*take)(va_list))
{
    take(list);
};

/// The same for an argument list. A template, because the 0 of Format("%d", 0) would also pass as a va_list.
template <class Character, ArgumentList List>
std::basic_string<Character> Format(const Character* format, List arguments)
{
    return FormatList(format, arguments);
}

}  // namespace Vyk
