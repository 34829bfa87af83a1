#include "Foundation/Lua/LuaSandbox.h"

#include <Vyk/Foundation/Lua/LuaError.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Lua/LuaLibraries.h"

#include <algorithm>
#include <cstdlib>

#include <lua.hpp>

namespace Vyk
{

namespace
{

constexpr int kInstructionsBetweenChecks = 100;
constexpr std::size_t kLongStringSize = 64 * 1024;
constexpr std::size_t kCompiledBytesBetweenChecks = 4096;
constexpr const char* kTooLong = "The text takes too long.";

/// Feeds the compiler, whose time for some texts grows with the square of their size.
const char* ReadPiece(lua_State* state, void* context, std::size_t* size)
{
    if (LuaSandbox::Of(state).IsTimeUp()) RaiseTooLong(state);
    std::string_view& rest = *static_cast<std::string_view*>(context);
    const char* const piece = rest.data();
    *size = std::min(rest.size(), kCompiledBytesBetweenChecks);
    rest.remove_prefix(*size);
    return piece;
}

}  // namespace

void RaiseTooLong(lua_State* state) { luaL_error(state, kTooLong); }

LuaAllowance LuaAllowance::ForImageFile()
{
    // A load may run its text four times.
    return {.memory = 64 * 1024 * 1024,
            .instructions = 10'000'000,
            .processorTime = std::chrono::seconds(1),
            .depth = 32,
            .hasLibraries = false};
}

LuaAllowance LuaAllowance::ForHostText(std::size_t textSize)
{
    // Recordings have no limit on their size.
    LuaAllowance allowance = ForImageFile();
    allowance.memory += 32 * textSize;
    allowance.instructions += static_cast<std::int64_t>(textSize);
    allowance.processorTime = std::chrono::seconds(2) + std::chrono::microseconds(textSize);
    allowance.depth = 200;  // more than Lua's compiler takes
    allowance.hasLibraries = true;
    return allowance;
}

LuaSandbox::LuaSandbox(const LuaAllowance& allowance)
    : allowance_(allowance),
      memoryLimit_(allowance.memory),
      instructionsLeft_(allowance.instructions),
      timeLimit_(allowance.processorTime),
      state_(lua_newstate(&Allocate, this), &lua_close)
{
    if (!state_)
    {
        constexpr const char* kMessage = "Error initializing lua";
        LogErrorFmt(kMessage);
        throw LuaError(kMessage);
    }
    CheckLimitsEvery(kInstructionsBetweenChecks);
    if (!allowance.hasLibraries) return;
    lua_pushcfunction(State(), &OpenHarmlessLibraries);
    Call(0, 0);
}

LuaSandbox& LuaSandbox::Of(lua_State* state)
{
    void* context = nullptr;
    lua_getallocf(state, &context);
    return *static_cast<LuaSandbox*>(context);
}

void* LuaSandbox::Allocate(void* context, void* block, std::size_t oldSize, std::size_t newSize)
{
    LuaSandbox& sandbox = *static_cast<LuaSandbox*>(context);
    if (!block)
    {
        // The old size tells the kind of the object then. Comparing a long string can take half a second.
        if (oldSize == LUA_TSTRING && newSize > kLongStringSize) sandbox.CheckLimitsEvery(1);
        oldSize = 0;
    }
    if (newSize > oldSize && !sandbox.MayGrowBy(newSize - oldSize)) return nullptr;
    void* moved = nullptr;
    if (newSize == 0)
        std::free(block);
    else if (moved = std::realloc(block, newSize); !moved)
        return nullptr;
    sandbox.memoryUsed_ += newSize - oldSize;
    return moved;
}

bool LuaSandbox::MayGrowBy(std::size_t size)
{
    if (size <= memoryLimit_ && memoryUsed_ <= memoryLimit_ - size) return true;
    // Lua now collects all garbage and asks again, which one instruction can make it do a million times.
    if (IsTimeUp()) memoryLimit_ = 0;
    return false;
}

void LuaSandbox::CheckLimitsEvery(int instructions)
{
    lua_sethook(State(), &CheckLimits, LUA_MASKCOUNT, instructions);
}

void LuaSandbox::CheckLimits(lua_State* state, lua_Debug*)
{
    LuaSandbox& sandbox = Of(state);
    sandbox.instructionsLeft_ -= lua_gethookcount(state);
    if (sandbox.instructionsLeft_ <= 0 || sandbox.IsTimeUp()) RaiseTooLong(state);
}

bool LuaSandbox::Compile(std::string_view text, const char* name)
{
    // Compiled text could do anything.
    return lua_load(State(), &ReadPiece, &text, name, "t") == LUA_OK;
}

void LuaSandbox::Run(std::string_view text)
{
    // Messages quote the beginning of the text.
    if (!Compile(text, std::string(text.substr(0, LUA_IDSIZE)).c_str())) ThrowPushedError();
    Call(0, 0);
}

void LuaSandbox::PushGlobal(const char* name)
{
    lua_pushcfunction(State(), [](lua_State* state) {
        lua_getglobal(state, static_cast<const char*>(lua_touserdata(state, 1)));
        return 1;
    });
    lua_pushlightuserdata(State(), const_cast<char*>(name));
    Call(1, 1);
}

void LuaSandbox::Call(int arguments, int results)
{
    if (lua_pcall(State(), arguments, results, 0) != LUA_OK) ThrowPushedError();
}

void LuaSandbox::ThrowPushedError() const
{
    // Lua then says that there was not enough memory.
    if (memoryLimit_ == 0) throw LuaError(kTooLong);
    // Making text of anything else could raise the next error.
    const bool isText = lua_type(State(), -1) == LUA_TSTRING;
    throw LuaError(isText ? lua_tostring(State(), -1) : "The error is not a text.");
}

}  // namespace Vyk
