#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Foundation/Values/Value.h>

#include <filesystem>
#include <string>

namespace Vyk
{

/// A text must be read in the mode in which it was written. Files are always Unescaped.
enum class LuaSyntaxMode : int
{
    Unescaped = 0,  ///< strings are written as they are; every backslash is read as "/"
    Escaped = 1,
};

/// Writes a Value as a Lua statement that assigns it to a global, and reads it back by running such text.
///
/// Not everything comes back as it was: numbers become reals, an empty dictionary an empty array, and the
/// line ends in strings line feeds. What Lua does not have, such as a pointer or a rational, is written as a
/// marker and becomes an empty ByteArray.
///
/// A text can only compute. It reaches nothing outside itself, and has limits on its time and memory that
/// grow with its size. Why it failed is printed on standard output.
class VYK_API LuaSerializer
{
public:
    explicit LuaSerializer(LuaSyntaxMode mode = LuaSyntaxMode::Unescaped) : mode_(mode) {}
    LuaSerializer(const LuaSerializer&) = default;
    virtual ~LuaSerializer() = default;

    /// Appends the statement. The name must be a Lua name.
    void Write(const std::string& name, const Value& value, std::string& out);

    /// Appends an element with its comma. Called for each element at each depth.
    virtual void WriteElement(const std::string& name, const Value& value, std::string& out, bool inArray);

    /// A failure is logged and leaves the old file as it was.
    static bool WriteValueInFile(const std::string& filePath, const Value& value,
                                 const std::string& globalKey);

    /// The caller deletes the result. Null when the text fails or leaves no value in the global.
    const Value* Read(const std::string& globalKey, const std::string& text) const;

    // These give the invalid Value instead.
    static Value ReadValueFromString(const std::string& text, const std::string& globalKey,
                                     LuaSyntaxMode mode);
    static Value ReadValueFromFile(const std::string& fileName, const std::string& globalKey);

    /// A relative name starts at the folder. With dofile and require, the text may run other texts that lie
    /// inside the folder.
    static Value ReadValueFromFile(const std::string& fileName, const std::string& globalKey,
                                   const std::string& folder);

protected:
    void WriteNil(const std::string& name, const Value& value, std::string& out, bool inArray);
    void WriteBoolean(const std::string& name, const Value& value, std::string& out, bool inArray);
    void WriteNumber(const std::string& name, const Value& value, std::string& out, bool inArray);
    void WriteString(const std::string& name, const Value& value, std::string& out, bool inArray);
    void WriteArray(const std::string& name, const Value& value, std::string& out, bool inArray);
    void WriteDictionary(const std::string& name, const Value& value, std::string& out, bool inArray);
    void WriteTable(const std::string& name, const Value& value, std::string& out, bool inArray);
    void EscapeString(std::string& text) const;

private:
    void BeginElement(const std::string& name, std::string& out, bool inArray) const;
    std::string StringLiteral(std::string text) const;

    std::string indentation_;
    LuaSyntaxMode mode_;
};

namespace LuaSerializerInternal
{

/// Stores an output parameter like LuaSerializer::WriteValueInFile, but never throws.
VYK_API bool WriteValueInFile(const std::filesystem::path& filePath, const Value& value,
                              const std::string& globalKey);

}  // namespace LuaSerializerInternal

}  // namespace Vyk
