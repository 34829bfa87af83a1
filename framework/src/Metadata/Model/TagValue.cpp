/*
 * Writes tag values as text: std::visit finds the type that a value holds, and types with elements
 * go on to Print, which calls itself for nested ones.
 */
#include <Vyk/Metadata/Model/TagValue.h>

#include "Foundation/Text/EnumName.h"

#include <ostream>

namespace Vyk::Metadata
{

namespace
{

void Print(std::ostream& stream, const std::string& text) { stream << text; }

/// Parentheses around the elements, commas between them.
template <class List>
void Print(std::ostream& stream, const List& list)
{
    // Doubles as the opening bracket, so two elements give "(a, b)"; an empty list skips the loop
    // and gets both brackets at the end.
    const char* separator = "(";
    for (const auto& element : list)
    {
        stream << separator;
        Print(stream, element);
        separator = ", ";
    }
    stream << (list.empty() ? "()" : ")");
}

}  // namespace

std::ostream& operator<<(std::ostream& stream, ExposureProgram program)
{
    static constexpr const char* kNames[] = {
        "NotDefined",         "Manual",        "NormalProgram", "AperturePriority", "ShutterPriority",
        "CreativeProgram",    "ActionProgram", "PortraitMode",  "LandscapeMode",    "Bulb",
        "FlexiblePriorityAE", "NightScene",
    };
    return stream << EnumName(program, kNames);
}

std::ostream& operator<<(std::ostream& stream, const TagValue& value)
{
    std::visit(
        [&stream](const auto& content) {
            // std::string has begin() too, but the Print for text is preferred to the template, so
            // it stays in one piece.
            if constexpr (requires { content.begin(); })
                Print(stream, content);
            else
                stream << content;
        },
        value);
    return stream;
}

std::ostream& operator<<(std::ostream& stream, const std::vector<TagValue>& values)
{
    // The last value gets its comma too: "a,b,".
    for (const TagValue& value : values)
        stream << value << ',';
    return stream;
}

}  // namespace Vyk::Metadata
