/*
 * Reads the lens description of a packet as a row of fractions. The text is split at blanks, and
 * TakeNumber then takes numerator and denominator off each piece in turn. One unreadable piece
 * makes the whole result empty.
 */
#include <Vyk/Foundation/Text/TextTools.h>
#include <Vyk/Metadata/Xmp/XmpLensInfo.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Foundation/Log/FileLog.h"
#include "Foundation/Log/FunctionName.h"

#include <charconv>
#include <cstddef>
#include <string_view>

namespace Vyk
{

namespace
{

/// Takes the next number off the text; empty when it is negative or too large.
std::optional<unsigned int> TakeNumber(std::string_view& text)
{
    const std::size_t start = text.find_first_of("0123456789");
    // A minus directly before the digits marks a negative number. Other characters before them,
    // such as the slash in "/10", are skipped.
    if (start == text.npos || (start > 0 && text[start - 1] == '-')) return {};
    unsigned int number = 0;
    const char* end = text.data() + text.size();
    const auto [next, error] = std::from_chars(text.data() + start, end, number);
    if (error != std::errc()) return {};
    // Removes everything up to the end of the number, so the next call finds the following one:
    // "28/10" gives 28 and leaves "/10".
    text.remove_prefix(static_cast<std::size_t>(next - text.data()));
    return number;
}

}  // namespace

std::optional<LensInfo> GetXmpLensInfo(const XmpMeta& packet)
{
    Value value;
    if (!packet.GetProperty(XmpNamespace::kAux, "LensInfo", value)) return {};
    const std::string text = value.AsString();
    const std::vector<std::string> pieces = Split(text, ' ');
    LensInfo info;
    if (pieces.size() != info.size())
        return NoteFmt<std::nullopt>("{}: Failed to split LensInfo tag {}", VYK_FUNCTION, text);
    for (std::size_t i = 0; i < info.size(); ++i)
    {
        std::string_view rest = pieces[i];
        const std::optional<unsigned int> numerator = TakeNumber(rest);
        // Without a numerator the second search is left out. A piece such as "24" has no
        // denominator and is refused.
        const std::optional<unsigned int> denominator = numerator ? TakeNumber(rest) : std::nullopt;
        if (!denominator)
            return NoteFmt<std::nullopt>("{}: Failed to read rational value {}", VYK_FUNCTION, pieces[i]);
        info[i] = {*numerator, *denominator};
    }
    return info;
}

}  // namespace Vyk
