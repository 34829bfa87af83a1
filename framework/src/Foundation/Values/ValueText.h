#pragma once

#include <string>

namespace Vyk
{

class Value;

/// The text of a container: an indented line for each entry, between braces.
class BracedText
{
public:
    explicit BracedText(const std::string& indent) : indent_(indent), entryIndent_(indent + "  ") {}

    const std::string& EntryIndent() const { return entryIndent_; }
    void Add(const std::string& entry) { text_ += entryIndent_ + entry + ",\n"; }
    std::string Close() { return text_ + indent_ + '}'; }

private:
    std::string indent_;
    std::string entryIndent_;
    std::string text_ = "{\n";
};

/// Value::StringRepr with the keys of all dictionaries sorted.
std::string OrderedStringRepr(const Value& value, const std::string& indent);

}  // namespace Vyk
