/*
 * Tells whether XML nests deeper than a limit by scanning its tags, without building a tree. Text
 * in UTF-16 or UTF-32 is first narrowed to one byte per character, so that one scanner serves all
 * encodings. Tag names are not compared.
 */
#include "Metadata/Xmp/XmlDepth.h"

#include <algorithm>
#include <cstddef>
#include <string>

inline namespace VykXmp
{

namespace
{

/// Bytes of a character in a text that starts this way: 1 for UTF-8, 2 or 4.
std::size_t CharacterSize(std::string_view text)
{
    const auto zeroAt = [&](std::size_t i) { return i < text.size() && text[i] == 0; };
    // Big-endian: 00 3C gives 2 and 00 00 00 3C gives 4. The next test does the same for
    // little-endian, 3C 00 and 3C 00 00 00.
    if (zeroAt(0) || text.starts_with("\xFE\xFF")) return zeroAt(1) ? 4 : 2;
    if (zeroAt(1) || text.starts_with("\xFF\xFE")) return zeroAt(2) ? 4 : 2;
    return 1;
}

/// One byte for each character of a UTF-16 or UTF-32 text, zero for those outside ASCII.
std::string Narrow(std::string_view text, std::size_t characterSize)
{
    std::string narrow;
    narrow.reserve(text.size() / characterSize);
    for (; text.size() >= characterSize; text.remove_prefix(characterSize))
    {
        const std::string_view character = text.substr(0, characterSize);
        // All bytes but one must be zero, whatever the byte order; the largest is then the
        // character.
        const bool ascii =
            std::count(character.begin(), character.end(), '\0') + 1 == std::ptrdiff_t(characterSize);
        narrow += ascii ? *std::max_element(character.begin(), character.end()) : '\0';
    }
    return narrow;
}

std::size_t After(std::string_view text, std::string_view end, std::size_t from)
{
    // Without an end the rest of the text is skipped, which stops the caller's loop.
    const std::size_t found = text.find(end, from);
    return found == std::string_view::npos ? text.size() : found + end.size();
}

/// Position after the ">" of a tag; those in attribute values don't count.
std::size_t EndOfTag(std::string_view text, std::size_t at)
{
    while ((at = text.find_first_of("\"'>", at)) != std::string_view::npos && text[at] != '>')
        at = After(text, text.substr(at, 1), at + 1);
    return at == std::string_view::npos ? text.size() : at + 1;
}

bool IsDeeperThan(int depth, std::string_view text)
{
    int open = 0;
    std::size_t at = 0;
    while ((at = After(text, "<", at)) < text.size())
    {
        const std::string_view tag = text.substr(at);
        if (tag.starts_with("!--"))
            at = After(text, "-->", at);
        else if (tag.starts_with("![CDATA["))
            at = After(text, "]]>", at);
        else if (tag.starts_with('?'))
            at = After(text, "?>", at);
        else if (tag.starts_with('/'))
            --open;
        else
        {
            at = EndOfTag(text, at);
            const bool selfClosing = text[at - 2] == '/';
            // With depth 2, the third tag left open answers true at once; a self-closing one there
            // does not count.
            if (!selfClosing && ++open > depth) return true;
        }
    }
    return false;
}

}  // namespace

bool XmlIsDeeperThan(int depth, std::string_view text)
{
    const std::size_t size = CharacterSize(text);
    // The narrowed string lives until the end of this statement, so the view must not be kept in a
    // variable.
    return IsDeeperThan(depth, size == 1 ? text : std::string_view(Narrow(text, size)));
}

}  // namespace VykXmp
