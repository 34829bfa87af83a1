/*
 * Turns a tree of Values into a Lua assignment and can put it into a file. WriteElement chooses a
 * writer by type, and the writers for arrays and tables call it again for their entries. They
 * share indentation_, which they lengthen before their entries and shorten afterwards. Each writer
 * ends its element with a comma and a line end, and Write removes the last comma when the tree is
 * done. Both ways into a file build the whole text first and then write and commit it.
 */
#include <Vyk/Foundation/Lua/LuaSerializer.h>
#include <Vyk/Foundation/Text/TextTools.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/ValueArray.h>

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Files/SafeFileWriter.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Lua/NilMarker.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace Vyk
{

namespace
{

// Tells whether a key can stand bare before the equals sign. "max_2" can; "2max", "a-b", "end" and
// the empty text cannot.
bool IsLuaName(std::string_view text)
{
    // Must stay sorted, because binary_search looks through it.
    static constexpr std::string_view kReservedWords[] = {
        "and", "break", "do",  "else", "elseif", "end",    "false",  "for",  "function", "goto",  "if",
        "in",  "local", "nil", "not",  "or",     "repeat", "return", "then", "true",     "until", "while"};
    const auto isLetter = [](char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_'; };
    return !text.empty() && isLetter(text.front()) &&
           std::ranges::all_of(text, [&](char c) { return isLetter(c) || (c >= '0' && c <= '9'); }) &&
           !std::ranges::binary_search(kReservedWords, text);
}

std::string NumberLiteral(const Value& value)
{
    // Lua has no words for these, and AsDouble refuses the infinities.
    if (value == HUGE_VAL) return "1/0";
    if (value == -HUGE_VAL) return "-1/0";
    const double number = value.AsDouble();
    if (std::isnan(number)) return "0/0";

    // With 17 significant digits a double reads back as the same number: 0.1 becomes
    // 0.10000000000000001. The longest result, such as -1.7976931348623157e+308, has 24 characters
    // and fits the buffer.
    constexpr int kDigits = 17;
    char text[32];
    return {text, std::to_chars(text, std::end(text), number, std::chars_format::general, kDigits).ptr};
}

/// In the shortest brackets that the text cannot close. Lua reads no escapes there.
std::string LongLiteral(const std::string& text)
{
    // Lua drops a line end that follows the opening bracket.
    const bool beginsWithLineEnd = text.starts_with('\n') || text.starts_with('\r');
    // The bracket at the end is the first one of the closing pair. It belongs to the search
    // because the text may end with a bracket itself: "a]" gives "a]]", which would close level
    // zero too early, so the result is [=[a]]=].
    const std::string closing = text.substr(0, beginsWithLineEnd ? 1 : 0) + text + ']';
    std::string level;
    // For x]]y]=] the levels "" and "=" are both found, so "==" is used. The loop ends, since the
    // text cannot contain brackets of every length.
    while (closing.find(']' + level + ']') != std::string::npos)
        level += '=';
    return '[' + level + '[' + closing + level + ']';
}

constexpr const char* kWriteFunction = "Vyk::LuaSerializer::WriteValueInFile";

// The key is written as it is, so one like "end" would make a file that Lua cannot compile.
bool CheckGlobalKey(const std::string& globalKey)
{
    return IsLuaName(globalKey) || FailFmt("{}: '{}' is not a Lua name", kWriteFunction, globalKey);
}

std::string Statement(const std::string& globalKey, const Value& value)
{
    std::string text;
    LuaSerializer().Write(globalKey, value, text);
    return text;
}

bool WriteAndCommit(SafeFileWriter& file, const std::string& text)
{
    return file.Write(text.data(), text.size()) && file.Commit();
}

}  // namespace

void LuaSerializer::Write(const std::string& name, const Value& value, std::string& out)
{
    // The text is appended, so a comma that was in the string before must stay. As an element ends
    // with a comma and a line end, the last comma found is its own: "a = 1," loses it, while those
    // inside a table remain.
    const std::size_t start = out.size();
    WriteElement(name, value, out, false);
    const std::size_t comma = out.rfind(',');
    if (comma != std::string::npos && comma >= start) out.erase(comma, 1);
}

void LuaSerializer::WriteElement(const std::string& name, const Value& value, std::string& out, bool inArray)
{
    switch (value.Type())
    {
        case ValueType::Boolean: return WriteBoolean(name, value, out, inArray);
        case ValueType::Integer:
        case ValueType::UnsignedInteger:
        case ValueType::Real: return WriteNumber(name, value, out, inArray);
        case ValueType::String: return WriteString(name, value, out, inArray);
        case ValueType::ValueArray: return WriteArray(name, value, out, inArray);
        case ValueType::Dictionary: return WriteTable(name, value, out, inArray);
        // A real nil would leave a gap in an array and remove a key from a table. The marker keeps
        // the place, though the content of the value is not written.
        default: return WriteNil(name, value, out, inArray);
    }
}

void LuaSerializer::BeginElement(const std::string& name, std::string& out, bool inArray) const
{
    out += indentation_;
    if (!inArray) out.append(name).append(" = ");
}

void LuaSerializer::WriteNil(const std::string& name, const Value&, std::string& out, bool inArray)
{
    BeginElement(name, out, inArray);
    out.append("\"").append(kNilMarker).append("\",\n");
}

void LuaSerializer::WriteBoolean(const std::string& name, const Value& value, std::string& out, bool inArray)
{
    BeginElement(name, out, inArray);
    out += value.AsBool() ? "true,\n" : "false,\n";
}

void LuaSerializer::WriteNumber(const std::string& name, const Value& value, std::string& out, bool inArray)
{
    BeginElement(name, out, inArray);
    out.append(NumberLiteral(value)).append(",\n");
}

void LuaSerializer::WriteString(const std::string& name, const Value& value, std::string& out, bool inArray)
{
    BeginElement(name, out, inArray);
    out.append(StringLiteral(value.AsCStr())).append(",\n");
}

void LuaSerializer::WriteArray(const std::string& name, const Value& value, std::string& out, bool inArray)
{
    BeginElement(name, out, inArray);
    out += "{\n";
    indentation_ += '\t';
    for (const Value& element : value.AsValueArray())
        WriteElement({}, element, out, true);
    indentation_.pop_back();
    out.append(indentation_).append("},\n");
}

void LuaSerializer::WriteDictionary(const std::string& name, const Value& value, std::string& out,
                                    bool inArray)
{
    WriteTable(name, value, out, inArray);
}

void LuaSerializer::WriteTable(const std::string& name, const Value& value, std::string& out, bool inArray)
{
    // Without a name, the entries stand right under the brace.
    const bool hasName = !name.empty();
    // Without a name there must be no equals sign either, even outside an array.
    BeginElement(name, out, inArray || !hasName);
    out += "{\n";
    if (hasName) indentation_ += '\t';
    // Sorted keys make the text independent of the order in which the entries were set.
    value.AsDictionary().Apply(
        Dictionary::TraversalOrder::Sorted, [&](const std::string& key, const Value& entry) {
            // The spaces inside the brackets matter: a key in long form begins with a bracket, and
            // "[[[" would open a long string instead of a key.
            WriteElement(IsLuaName(key) ? key : "[ " + StringLiteral(key.c_str()) + " ]", entry, out, false);
            return true;
        });
    if (hasName) indentation_.pop_back();
    out.append(indentation_).append("},\n");
}

std::string LuaSerializer::StringLiteral(std::string text) const
{
    const bool escapes = mode_ == LuaSyntaxMode::Escaped;
    const auto needsLongForm = [&](char c) { return c == '\n' || c == '\r' || (c == '"' && !escapes); };
    // Line ends cannot stand in a quoted Lua string, and a quote cannot without escapes. So in
    // Unescaped mode say "hi" becomes [[say "hi"]]. Long brackets take the text unescaped in both
    // modes.
    if (std::ranges::any_of(text, needsLongForm)) return LongLiteral(text);
    if (escapes) EscapeString(text);
    return '"' + std::move(text) + '"';
}

void LuaSerializer::EscapeString(std::string& text) const
{
    // Backslashes have to come first. Otherwise the one put before a quote would be doubled, and
    // the quote would end the string early.
    text = Replace(Replace(Replace(text, "\\", "\\\\"), "\"", "\\\""), "'", "\\'");
}

bool LuaSerializer::WriteValueInFile(const std::string& filePath, const Value& value,
                                     const std::string& globalKey)
{
    if (!CheckGlobalKey(globalKey)) return false;
    // Done before the writer exists, so an exception from serializing comes while no file is open.
    const std::string text = Statement(globalKey, value);
    SafeFileWriter file(filePath);
    if (!file.IsOpen()) return FailFmt("{}: cannot open file '{}' for writing", kWriteFunction, filePath);
    return WriteAndCommit(file, text) || FailFmt("{}: value {} is not completely written to the file '{}'",
                                                 kWriteFunction, globalKey, filePath);
}

bool LuaSerializerInternal::WriteValueInFile(const std::filesystem::path& filePath, const Value& value,
                                             const std::string& globalKey)
{
    const auto text = CallAndLogExceptions("LuaSerializer", [&] { return Statement(globalKey, value); });
    if (!text || !CheckGlobalKey(globalKey)) return FailFmt("Cannot serialize the output parameters");
    const auto write = [&] {
        SafeFileWriter file(filePath.string());
        return WriteAndCommit(file, *text);
    };
    // An exception and an incomplete write both count as false here and end in the same message.
    return CallAndLogExceptions("WriteLUAToFile", write).value_or(false) ||
           FailFmt("Failed to write outputParameter {} to file {}", globalKey, filePath.string());
}

}  // namespace Vyk
