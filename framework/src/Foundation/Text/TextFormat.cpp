/*
 * Formats printf-style text, narrow and wide, under the UTF-8 locale, so that the locale the host
 * has set does not change the result. The variadic functions only gather their arguments for
 * FormatList. Narrow text is tried in a stack buffer and formatted again if it was too long, while
 * wide text goes through a memory stream. An output error gives an empty string.
 */
#include <Vyk/Foundation/Text/TextFormat.h>

#include "Foundation/Text/Utf8Locale.h"

#include <cstdio>
#include <cstdlib>
#include <cwchar>
#include <string_view>

namespace Vyk
{

namespace
{

constexpr std::size_t kUsualLength = 512;

/// In wide formats "%s" and "%c" stand for wide text and "%S" and "%C" for narrow text; here it is the other
/// way.
std::wstring TranslateWideFormat(std::wstring_view format)
{
    std::wstring result;
    bool insideConversion = false;
    for (std::size_t i = 0; i < format.size(); ++i)
    {
        const wchar_t c = format[i];
        if (!insideConversion)
        {
            insideConversion = c == L'%';
            result += c;
            continue;
        }
        // Being inside a conversion means that a "%" came before, so i is at least 1. "%s" becomes
        // "%ls", "%S" becomes "%s", and "%hs" stays.
        const bool hasWidth = format[i - 1] == L'h' || format[i - 1] == L'l';
        if ((c == L's' || c == L'c') && !hasWidth) result += L'l';
        // Flags, digits and length modifiers keep the conversion open; any other character ends
        // it, as does the second "%" of "%%".
        insideConversion = std::wstring_view(L"0123456789+-#' .*hlLjztq").find(c) != std::wstring_view::npos;
        result += c == L'S' ? L's' : c == L'C' ? L'c' : c;
    }
    return result;
}

}  // namespace

std::string FormatList(const char* format, va_list arguments)
{
    const ScopedUtf8Locale locale;
    va_list again;
    // The first pass uses up the arguments, so the copy for a second pass must be taken before it.
    va_copy(again, arguments);
    char usual[kUsualLength];
    const int length = std::vsnprintf(usual, sizeof(usual), format, arguments);

    std::string text;
    if (length >= 0 && length < static_cast<int>(sizeof(usual)))
        text.assign(usual, static_cast<std::size_t>(length));
    else if (length > 0)
    {
        text.resize(static_cast<std::size_t>(length));
        // The extra one is the string's own terminator, where the closing null goes.
        std::vsnprintf(text.data(), text.size() + 1, format, again);
    }
    va_end(again);
    return text;
}

std::wstring FormatList(const wchar_t* format, va_list arguments)
{
    const ScopedUtf8Locale locale;
    wchar_t* written = nullptr;
    std::size_t length = 0;
    // The library cannot measure wide output, so a stream takes it.
    std::FILE* stream = open_wmemstream(&written, &length);
    if (!stream) return {};
    const bool valid = std::vfwprintf(stream, TranslateWideFormat(format).c_str(), arguments) >= 0;
    // Closing the stream makes the pointer and the length final, so the text is built only
    // afterwards. The buffer then belongs to this function, which frees it.
    std::fclose(stream);
    std::wstring text(written, valid ? length : 0);
    std::free(written);
    return text;
}

std::string Format(const char* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    std::string text = FormatList(format, arguments);
    va_end(arguments);
    return text;
}

std::wstring Format(const wchar_t* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    std::wstring text = FormatList(format, arguments);
    va_end(arguments);
    return text;
}

}  // namespace Vyk
