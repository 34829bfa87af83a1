#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

namespace Vyk
{

/// The text as UTF-8 for a quoted attribute value.
std::string EscapeXmlAttribute(const std::string& text);

/// An element of a plain XML text. Its parts refer to that text.
struct XmlElement
{
    std::string_view attributes;
    std::string_view content;
    std::string_view rest;  ///< what follows the element
};

/// The first element of that name, which must not hold another of the same name.
std::optional<XmlElement> FindXmlElement(std::string_view text, const std::string& name);

/// The content of the first element of that name; empty when there is none.
std::string GetXmlElementContent(std::string_view text, const std::string& name);

/// Empty when there is no such attribute.
std::string_view GetXmlAttribute(std::string_view attributes, std::string_view name);

}  // namespace Vyk
