/*
 * An exception that puts a prefix before its text: "out of memory" is reported as "Lua Error: out
 * of memory" by both accessors.
 */
#pragma once

#include <Vyk/Foundation/Export.h>

#include <stdexcept>
#include <string>

namespace Vyk
{

/// A failure of the Lua interpreter.
class VYK_API LuaError : public std::runtime_error
{
public:
    // The text must not be null.
    explicit LuaError(const char* text)
        : std::runtime_error(text), message_(std::string("Lua Error: ") + text)
    {
    }

    const std::string& Message() const { return message_; }
    const char* what() const noexcept override { return message_.c_str(); }

private:
    std::string message_;
};

}  // namespace Vyk
