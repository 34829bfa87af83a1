#include "Foundation/Lua/LuaText.h"

#include <Vyk/Foundation/Values/ByteArray.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/ValueArray.h>

#include "Foundation/Log/FrameworkLog.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <ctime>
#include <memory>
#include <string_view>

#include <lua.hpp>

namespace Vyk
{

namespace
{

constexpr std::size_t kMaximumMemory = 64 * 1024 * 1024;
constexpr int kMaximumInstructions = 10'000'000;
constexpr std::chrono::seconds kMaximumTime{2};
constexpr int kInstructionsBetweenChecks = 100;
constexpr int kMaximumDepth = 32;

/// What writers store for values that Lua does not have.
constexpr std::string_view kNilMarker = "vyk.preset.v6.value.nil";

std::chrono::nanoseconds GetThreadTime()
{
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
}

class Script
{
public:
    Script() : state_(lua_newstate(&Allocate, this), &lua_close) {}

    /// Logs why the text failed.
    bool Run(const std::string& text);
    Value GetGlobal(const char* name);

private:
    static void* Allocate(void* context, void* block, std::size_t oldSize, std::size_t newSize);
    static void CheckLimits(lua_State* state, lua_Debug*);
    bool Charge(std::size_t size);
    Value Convert(int index, int depth);
    Value ConvertText(int index);
    Value ConvertTable(int index, int depth);

    std::size_t memoryLeft_ = kMaximumMemory;
    int instructionsLeft_ = kMaximumInstructions;

    /// One instruction may copy megabytes.
    std::chrono::nanoseconds deadline_ = GetThreadTime() + kMaximumTime;

    /// Bytes that may still be copied: tables may hold each other many times.
    std::size_t resultLeft_ = kMaximumMemory;
    std::unique_ptr<lua_State, void (*)(lua_State*)> state_;
};

void* Script::Allocate(void* context, void* block, std::size_t oldSize, std::size_t newSize)
{
    std::size_t& left = static_cast<Script*>(context)->memoryLeft_;
    if (!block) oldSize = 0;  // it tells the kind of the object then
    if (newSize == 0)
    {
        std::free(block);
        left += oldSize;
        return nullptr;
    }
    if (newSize > oldSize && newSize - oldSize > left) return nullptr;
    void* const moved = std::realloc(block, newSize);
    if (moved) left = left + oldSize - newSize;
    return moved;
}

void Script::CheckLimits(lua_State* state, lua_Debug*)
{
    void* context = nullptr;
    lua_getallocf(state, &context);
    Script& script = *static_cast<Script*>(context);
    script.instructionsLeft_ -= kInstructionsBetweenChecks;
    if (script.instructionsLeft_ <= 0 || GetThreadTime() > script.deadline_)
        luaL_error(state, "The text takes too long.");
}

bool Script::Run(const std::string& text)
{
    if (!state_) return false;
    lua_sethook(state_.get(), &CheckLimits, LUA_MASKCOUNT, kInstructionsBetweenChecks);
    // Compiled text could do anything.
    if (luaL_loadbufferx(state_.get(), text.data(), text.size(), text.c_str(), "t") == LUA_OK &&
        lua_pcall(state_.get(), 0, 0, 0) == LUA_OK)
        return true;
    const char* const message = lua_tostring(state_.get(), -1);
    LogWarningFmt("Lua Error: {}", message ? message : "");
    return false;
}

Value Script::GetGlobal(const char* name)
{
    // An error would have nowhere to go here. Without libraries, lack of memory is the only one.
    memoryLeft_ = SIZE_MAX / 2;
    lua_getglobal(state_.get(), name);
    return Convert(lua_gettop(state_.get()), 0);
}

bool Script::Charge(std::size_t size)
{
    if (size > resultLeft_) return false;
    resultLeft_ -= size;
    return true;
}

Value Script::Convert(int index, int depth)
{
    constexpr std::size_t kValueCost = 64;
    if (depth > kMaximumDepth || !Charge(kValueCost)) return {};
    switch (lua_type(state_.get(), index))
    {
        case LUA_TBOOLEAN: return lua_toboolean(state_.get(), index) != 0;
        case LUA_TNUMBER: return double{lua_tonumber(state_.get(), index)};
        case LUA_TSTRING: return ConvertText(index);
        case LUA_TTABLE: return ConvertTable(index, depth);
        default: return {};
    }
}

Value Script::ConvertText(int index)
{
    const std::string text = lua_tostring(state_.get(), index);
    if (text == kNilMarker) return ByteArray();
    return Charge(text.size()) ? Value(text) : Value();
}

Value Script::ConvertTable(int index, int depth)
{
    constexpr const char* kFunction = "Vyk::LuaScript::ParseTable";
    Dictionary dictionary;
    ValueArray array;
    if (!lua_checkstack(state_.get(), 3)) return {};
    for (lua_pushnil(state_.get()); lua_next(state_.get(), index) != 0; lua_pop(state_.get(), 1))
    {
        const int entry = lua_gettop(state_.get());
        const int keyType = lua_type(state_.get(), entry - 1);
        const std::size_t keySize = keyType == LUA_TSTRING ? lua_rawlen(state_.get(), entry - 1) : 0;
        const Value value = Charge(keySize) ? Convert(entry, depth + 1) : Value();
        if (!value.IsValid())
        {
            LogErrorFmt("{} - failed getting value during lua parsing", kFunction);
            lua_pop(state_.get(), 2);
            return {};
        }
        if (keyType == LUA_TNUMBER || keyType == LUA_TBOOLEAN)
            array.Append(value);
        else if (keyType == LUA_TSTRING && lua_tostring(state_.get(), entry - 1) != kNilMarker)
            dictionary.SetValueForKey(lua_tostring(state_.get(), entry - 1), value);
    }
    if (dictionary.Empty()) return array;
    if (array.Empty()) return dictionary;
    LogErrorFmt("{}: Dictionary and ValueArray are both not empty", kFunction);
    return {};
}

}  // namespace

Value ReadLuaGlobal(std::string text, const char* name)
{
    std::ranges::replace(text, '\\', '/');
    Script script;
    return !text.empty() && script.Run(text) ? script.GetGlobal(name) : Value();
}

}  // namespace Vyk
