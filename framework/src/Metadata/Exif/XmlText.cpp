/*
 * Writes attribute values for XML and picks elements and attributes out of XML by plain text
 * search, without a parser. FindXmlElement cuts the text into views, whose attributes can go on to
 * GetXmlAttribute and whose rest can be searched for the next element. Values come back as they
 * stand, with their escapes.
 */
#include "Metadata/Exif/XmlText.h"

#include <Vyk/Foundation/Text/TextEncoding.h>

#include <algorithm>

namespace Vyk
{

namespace
{

constexpr std::size_t kNone = std::string_view::npos;

std::string_view SkipBlanks(std::string_view text)
{
    return text.substr(std::min(text.find_first_not_of(" \t\r\n"), text.size()));
}

/// Whether the name of an element may end there.
bool EndsNameAt(std::string_view text, std::size_t position)
{
    return position < text.size() && std::string_view(" \t\r\n/>").find(text[position]) != kNone;
}

}  // namespace

std::string EscapeXmlAttribute(const std::string& text)
{
    std::wstring escaped;
    for (const wchar_t c : FromLocale(text))
    {
        switch (c)
        {
            case L'&': escaped += L"&amp;"; break;
            case L'<': escaped += L"&lt;"; break;
            case L'>': escaped += L"&gt;"; break;
            case L'\'': escaped += L"&apos;"; break;
            case L'"': escaped += L"&quot;"; break;
            // Parsers turn a raw tab or line break in an attribute into a space, so these go out
            // as numbers: a tab becomes "&#9;".
            case L'\t':
            case L'\n':
            case L'\r': escaped += L"&#" + std::to_wstring(static_cast<int>(c)) + L';'; break;
            default:
                // XML has no way to write the others.
                const bool isAllowed = c >= 0x20 && c != 0xFFFE && c != 0xFFFF;
                escaped += isAllowed ? c : wchar_t{0xFFFD};
        }
    }
    return ToUTF8(escaped);
}

std::optional<XmlElement> FindXmlElement(std::string_view text, const std::string& name)
{
    const std::string startTag = '<' + name;
    const std::string endTag = "</" + name + '>';
    std::size_t start = text.find(startTag);
    // Passes over longer names that begin alike: a search for "a" must not stop at "<ab>".
    while (start != kNone && !EndsNameAt(text, start + startTag.size()))
        start = text.find(startTag, start + 1);
    const std::size_t end = start == kNone ? kNone : text.find('>', start);
    if (end == kNone) return std::nullopt;

    // For "<a x='1'>t</a>z", the attributes are " x='1'", the content "t" and the rest "z".
    XmlElement element;
    element.attributes = text.substr(start + startTag.size(), end - start - startTag.size());
    element.rest = text.substr(end + 1);
    // An element that closes itself has no end tag to look for. Its content stays empty, and the
    // slash stays in the attributes.
    if (element.attributes.ends_with('/')) return element;
    const std::size_t length = element.rest.find(endTag);
    if (length == kNone) return std::nullopt;
    element.content = element.rest.substr(0, length);
    element.rest.remove_prefix(length + endTag.size());
    return element;
}

// Returns a copy, which may outlive the text. An empty element and a missing one give the same
// result.
std::string GetXmlElementContent(std::string_view text, const std::string& name)
{
    const std::optional<XmlElement> element = FindXmlElement(text, name);
    return element ? std::string(element->content) : std::string();
}

std::string_view GetXmlAttribute(std::string_view attributes, std::string_view name)
{
    for (std::size_t start = attributes.find(name); start != kNone; start = attributes.find(name, start + 1))
    {
        std::string_view value = SkipBlanks(attributes.substr(start + name.size()));
        // The name may also turn up inside a value or a longer name; without an equals sign after
        // it, the search goes on.
        if (!value.starts_with('=')) continue;
        value = SkipBlanks(value.substr(1));
        const char quote = value.empty() ? '\0' : value.front();
        // The value ends at the same kind of quote that opened it, so the other kind may stand
        // inside. Without quotes or a closing one, the result is empty.
        const std::size_t end = quote == '"' || quote == '\'' ? value.find(quote, 1) : kNone;
        return end == kNone ? std::string_view() : value.substr(1, end - 1);
    }
    return {};
}

}  // namespace Vyk
