#pragma once

#include "Foundation/System/ProcessorTimeLimit.h"

#include <cstddef>
#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>

struct lua_Debug;
struct lua_State;

namespace Vyk
{

/// What a text may use.
struct LuaAllowance
{
    static LuaAllowance ForImageFile();
    static LuaAllowance ForHostText(std::size_t textSize);

    std::size_t memory;  ///< bytes for the interpreter, and as many for the result
    std::int64_t instructions;
    std::chrono::nanoseconds processorTime;
    int depth;  ///< of tables in the result
    bool hasLibraries;

    /// The real path of the folder whose texts it may run; empty for none.
    std::filesystem::path includeFolder = {};
};

/// Ends the running text with a Lua error.
void RaiseTooLong(lua_State* state);

/// An interpreter in which text can compute and nothing else. For one thread.
///
/// Lua's errors jump over destructors. So what can raise one runs inside Call, with no C++ object alive.
class LuaSandbox
{
public:
    /// Throws LuaError.
    explicit LuaSandbox(const LuaAllowance& allowance);
    LuaSandbox(const LuaSandbox&) = delete;
    LuaSandbox& operator=(const LuaSandbox&) = delete;

    lua_State* State() const { return state_.get(); }
    bool IsTimeUp() const { return timeLimit_.IsReached(); }

    // These throw LuaError.
    void Run(std::string_view text);
    void PushGlobal(const char* name);

    /// Pushes the text as a function, or else a message and returns false. Raises no error.
    bool Compile(std::string_view text, const char* name);

    static LuaSandbox& Of(lua_State* state);
    const LuaAllowance& Allowance() const { return allowance_; }

private:
    static void* Allocate(void* context, void* block, std::size_t oldSize, std::size_t newSize);
    bool MayGrowBy(std::size_t size);
    void CheckLimitsEvery(int instructions);
    static void CheckLimits(lua_State* state, lua_Debug*);
    void Call(int arguments, int results);
    [[noreturn]] void ThrowPushedError() const;

    LuaAllowance allowance_;
    std::size_t memoryLimit_;
    std::size_t memoryUsed_ = 0;
    std::int64_t instructionsLeft_;

    /// Counting instructions is not enough: one of them may copy megabytes.
    ProcessorTimeLimit timeLimit_;
    std::unique_ptr<lua_State, void (*)(lua_State*)> state_;
};

}  // namespace Vyk
