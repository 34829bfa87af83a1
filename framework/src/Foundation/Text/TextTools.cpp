/*
 * Helpers that trim, split, replace and compare text, parse numbers and print byte counts. The
 * narrow and wide overloads of trimming, splitting and replacing share the templates of the
 * anonymous namespace. The comparisons pass Utf8Locale() along explicitly, so they neither depend
 * on the thread's locale nor change it. The parsers return whether they succeeded and put the
 * number into a parameter.
 */
#include <Vyk/Foundation/Text/TextFormat.h>
#include <Vyk/Foundation/Text/TextTools.h>

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Text/StandardErrors.h"
#include "Foundation/Text/Utf8Locale.h"

#include <algorithm>
#include <bit>
#include <charconv>
#include <cmath>
#include <cstring>

#include <wctype.h>

namespace Vyk
{

namespace
{

template <class Character>
std::basic_string<Character> TrimText(const std::basic_string<Character>& text,
                                      const std::basic_string<Character>& characters)
{
    // The characters are a set, not a word, and those inside the text stay: "==ab=c=" trimmed of
    // "=" is "ab=c". Text made up of them alone gives an empty result.
    const std::size_t first = text.find_first_not_of(characters);
    if (first == text.npos) return {};
    return text.substr(first, text.find_last_not_of(characters) - first + 1);
}

template <class Character>
std::vector<std::basic_string<Character>> SplitText(const std::basic_string<Character>& text,
                                                    Character separator)
{
    std::vector<std::basic_string<Character>> pieces;
    std::size_t start = 0;
    // Skips whole runs of separators, so no piece is ever empty: ",a,,b," gives "a" and "b", and
    // empty text gives no pieces.
    while ((start = text.find_first_not_of(separator, start)) != text.npos)
    {
        // After the last separator find returns npos, which min turns into the end of the text.
        const std::size_t end = std::min(text.find(separator, start), text.size());
        pieces.push_back(text.substr(start, end - start));
        start = end;
    }
    return pieces;
}

template <class Character>
std::basic_string<Character> ReplaceText(const std::basic_string<Character>& text,
                                         const std::basic_string<Character>& search,
                                         const std::basic_string<Character>& replacement)
{
    // An empty search text would be found at the same position again and again, and the loop would
    // not end.
    if (search.empty()) return text;
    std::basic_string<Character> result;
    std::size_t copied = 0;
    // The search goes on behind the match in the original text, so replacements are not searched
    // themselves: "aaa" with "aa" replaced by "b" gives "ba".
    for (std::size_t found; (found = text.find(search, copied)) != text.npos; copied = found + search.size())
        result.append(text, copied, found - copied).append(replacement);
    return result.append(text, copied);
}

}  // namespace

int CompareStringNoCase(const std::string& left, const std::string& right, std::size_t count)
{
    // Compares at most count bytes and stops at a null character.
    return strncasecmp_l(left.c_str(), right.c_str(), count, Utf8Locale());
}

int CompareStringNoCase(const std::wstring& left, const std::wstring& right)
{
    const auto upper = [locale = Utf8Locale()](wchar_t c) {
        return towupper_l(static_cast<wint_t>(c), locale);
    };
    for (std::size_t i = 0; i < std::min(left.size(), right.size()); ++i)
        if (const auto a = upper(left[i]), b = upper(right[i]); a != b) return a < b ? -1 : 1;
    // When the common part is equal, the shorter text comes first: "ab" before "ABC".
    return left.size() == right.size() ? 0 : left.size() < right.size() ? -1 : 1;
}

std::string Cut(const std::string& text, const std::string& characters)
{
    // Without a match find_first_of gives npos, and the whole text is kept.
    return text.substr(0, text.find_first_of(characters));
}

std::string Trim(const std::string& text, const std::string& characters)
{
    return TrimText(text, characters);
}
std::wstring Trim(const std::wstring& text, const std::wstring& characters)
{
    return TrimText(text, characters);
}

std::vector<std::string> Split(const std::string& text, char separator) { return SplitText(text, separator); }
std::vector<std::wstring> Split(const std::wstring& text, wchar_t separator)
{
    return SplitText(text, separator);
}

std::string Replace(const std::string& text, const std::string& search, const std::string& replacement)
{
    return ReplaceText(text, search, replacement);
}

std::wstring Replace(const std::wstring& text, const std::wstring& search, const std::wstring& replacement)
{
    return ReplaceText(text, search, replacement);
}

bool IsMultiLine(const std::string& text) { return text.find('\n') != text.npos; }

bool StringToLL(const std::string& text, long long& value)
{
    value = 0;
    std::size_t used = 0;
    // Base 0 lets the prefix choose: "0x1F" is 31 and "010" is 8.
    const auto number = CallAndLogExceptions("Vyk::StringToLL", [&] { return ToLongLong(text, &used, 0); });
    if (!number) return false;
    // "12abc" uses only 2 of 5 characters and is refused, and value keeps the 0 set above.
    if (used < text.size())
        return FailFmt(
            "{}: (input \"{}\") Can not perform the conversion between string and long long "
            "(string is not number representation)",
            VYK_FUNCTION, text);
    value = *number;
    return true;
}

bool StringToUInt(const std::string& text, std::uint32_t& value)
{
    if (!text.empty() && (text[0] < '0' || text[0] > '9'))
        return FailFmt("{}: string is not an unsigned number: got {}.", VYK_FUNCTION, text);
    const char* end = text.data() + text.size();
    // value counts only when the whole text was read: "12ab" stores 12 and then fails at stop ==
    // end, while an overflow leaves value as it was. Empty text fails here with an error.
    const auto [stop, error] = std::from_chars(text.data(), end, value);
    if (error == std::errc() && stop == end) return true;
    return FailFmt("{}: failed to parse string as an unsigned number: {}.", VYK_FUNCTION, text);
}

std::string PrettyMemoryLength(std::uint64_t bytes)
{
    if (bytes < 1024) return std::to_string(bytes) + " B";
    // Each 10 bits are one unit. 1536 has 11 bits, so the exponent is 1 and the text "1.5 KiB".
    // From 1024 up it is at least 1, and 64 bits give at most 6, so the index below stays within
    // the letters.
    const int exponent = (std::bit_width(bytes) - 1) / 10;
    return Format("%.1f %ciB", std::ldexp(static_cast<double>(bytes), -10 * exponent),
                  "KMGTPE"[exponent - 1]);
}

}  // namespace Vyk
