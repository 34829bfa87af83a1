/*
 * Runs Lua text, given directly or read from a file, and returns one of its globals as a Value,
 * which is invalid when that fails. The public overloads for files meet in ReadFile, which loads
 * the content and logs what went wrong, and then takes the same way as the string overload,
 * through ReadText. ReadText builds a new LuaScript per call, so no globals carry over from one
 * read to the next.
 */
#include <Vyk/Foundation/Files/FileSystem.h>
#include <Vyk/Foundation/Lua/LuaError.h>
#include <Vyk/Foundation/Lua/LuaSerializer.h>
#include <Vyk/Foundation/Text/TextTools.h>

#include "Foundation/Files/SystemPath.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Lua/LuaScript.h"

#include <iostream>
#include <optional>

namespace Vyk
{

namespace
{

namespace fs = std::filesystem;

constexpr const char* kReadFunction = "Vyk::LuaSerializer::ReadValueFromFile";

Value ReadText(const std::string& text, const std::string& globalKey, LuaSyntaxMode mode,
               const fs::path& folder)
{
    if (text.empty()) return {};
    // Lua would take a backslash for an escape: "C:\new" would get a line end in its middle. Here
    // it becomes "C:/new". The second call finds no backslash left and goes on below.
    if (mode == LuaSyntaxMode::Unescaped && text.find('\\') != std::string::npos)
        return ReadText(Replace(text, "\\", "/"), globalKey, mode, folder);
    // The limits grow with the text: 1000 bytes add 32000 bytes of memory, 1000 instructions and
    // one millisecond.
    LuaAllowance allowance = LuaAllowance::ForHostText(text.size());
    allowance.includeFolder = folder;
    LuaScript script(allowance);
    try
    {
        script.Load(text);
        return script.GetGlobal(globalKey);
    }
    catch (const LuaError& error)
    {
        std::cout << error.what() << std::endl;
    }
    catch (const std::string& thrown)
    {
        std::cout << "Exception caught: " << thrown << std::endl;
    }
    catch (...)
    {
        std::cout << "Exception caught in LuaSerializer" << std::endl;
    }
    return {};
}

// Keeps an unreadable file apart from an empty one: the first gives nullopt, the second an empty
// string, and ReadFile warns differently about them.
std::optional<std::string> ReadContent(const std::string& path)
{
    try
    {
        return ReadFileIntoString_throws(path);
    }
    catch (const std::exception&)
    {
    }
    return std::nullopt;
}

/// The folder may be empty.
Value ReadFile(const std::string& fileName, const std::string& globalKey, const fs::path& folder)
{
    if (fileName.empty())
    {
        LogWarningFmt("{}: no file set to load the content", kReadFunction);
        return {};
    }
    const auto text = ReadContent(folder / SystemPath(fileName));
    if (!text)
    {
        LogWarningFmt("{}: the file set stream {} is corrupted or does not exist", kReadFunction, fileName);
        return {};
    }
    const Value value = ReadText(*text, globalKey, LuaSyntaxMode::Unescaped, folder);
    if (!value.IsValid())
        LogWarningFmt("{}: no value can be created for globalkey {} in file {}", kReadFunction, globalKey,
                      fileName);
    return value;
}

}  // namespace

// The caller owns the returned copy and has to delete it; nullptr means that there was no valid
// value.
const Value* LuaSerializer::Read(const std::string& globalKey, const std::string& text) const
{
    const Value value = ReadValueFromString(text, globalKey, mode_);
    return value.IsValid() ? new Value(value) : nullptr;
}

Value LuaSerializer::ReadValueFromString(const std::string& text, const std::string& globalKey,
                                         LuaSyntaxMode mode)
{
    return ReadText(text, globalKey, mode, {});
}

Value LuaSerializer::ReadValueFromFile(const std::string& fileName, const std::string& globalKey)
{
    return ReadFile(fileName, globalKey, {});
}

Value LuaSerializer::ReadValueFromFile(const std::string& fileName, const std::string& globalKey,
                                       const std::string& folder)
{
    // Only for this text: the working directory of the process is that of all threads.
    LogInfoFmt("{}: will change working dir to {} for reading of file '{}'", kReadFunction, folder, fileName);
    std::error_code error;
    // The allowance wants a real path, so links are resolved here. On failure canonical returns an
    // empty path, which is no directory, so a missing folder also ends in the error below.
    const fs::path realFolder = fs::canonical(SystemPath(folder), error);
    if (fs::is_directory(realFolder, error)) return ReadFile(fileName, globalKey, realFolder);
    LogErrorFmt("{}: could not change working directory to {}", kReadFunction, folder);
    return {};
}

}  // namespace Vyk
