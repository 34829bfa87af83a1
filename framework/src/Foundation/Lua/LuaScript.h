#pragma once

#include <Vyk/Foundation/Values/Value.h>

#include "Foundation/Lua/LuaSandbox.h"

#include <array>

namespace Vyk
{

/// Runs a text and gives its globals as Values. Everything throws LuaError when the interpreter fails.
class LuaScript
{
public:
    explicit LuaScript(const LuaAllowance& allowance) : sandbox_(allowance), resultLeft_(allowance.memory) {}

    /// The text ends at its first zero byte.
    void Load(const std::string& text) { sandbox_.Run(text.c_str()); }

    /// Numbers become real numbers. A table is a dictionary when its keys are texts, and else an array.
    /// Invalid when the global or anything in it has no such form.
    Value GetGlobal(const std::string& name);

private:
    bool Charge(std::size_t size);
    Value Parse(int index, int depth);
    Value ParseString(int index);
    Value ParseTable(int index, int depth);

    LuaSandbox sandbox_;

    /// Bytes that may still be copied: tables may hold each other many times.
    std::size_t resultLeft_;

    /// Texts repeat their strings, and Lua keeps each short one once: so they can share a Value. By address.
    struct KnownString
    {
        const char* address = nullptr;
        Value value;
    };
    std::array<KnownString, 251> knownStrings_;

    /// Saves an allocation for each long string or key.
    std::string buffer_;
};

}  // namespace Vyk
