/*
 * Copies a global out of the interpreter into a tree of Values by walking the Lua stack. Parse
 * chooses by type, and ParseTable calls it again for the entries. An invalid entry makes the
 * tables around it invalid too, up to the global. The budget in resultLeft_ is not refilled
 * between calls of GetGlobal, so the globals of one script share it.
 */
#include "Foundation/Lua/LuaScript.h"

#include <Vyk/Foundation/Values/ByteArray.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/ValueArray.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Lua/NilMarker.h"

#include <lua.hpp>

namespace Vyk
{

namespace
{

// About what they take in memory, without their texts.
constexpr std::size_t kValueCost = 64;
constexpr std::size_t kDictionaryCost = 224;

}  // namespace

Value LuaScript::GetGlobal(const std::string& name)
{
    knownStrings_ = {};  // Lua may have used their addresses again
    sandbox_.PushGlobal(name.c_str());
    return Parse(lua_gettop(sandbox_.State()), 0);
}

bool LuaScript::Charge(std::size_t size)
{
    // Comparing first keeps the unsigned rest from wrapping around. A refused charge takes
    // nothing.
    if (size > resultLeft_) return false;
    resultLeft_ -= size;
    return true;
}

Value LuaScript::Parse(int index, int depth)
{
    // The depth limit also ends the walk through a table that contains itself. With a limit of 32,
    // a table at depth 32 passes if it is empty, but its entries would be at depth 33 and fail.
    if (depth > sandbox_.Allowance().depth || !Charge(kValueCost)) return {};
    lua_State* const state = sandbox_.State();
    switch (lua_type(state, index))
    {
        case LUA_TBOOLEAN: return lua_toboolean(state, index) != 0;
        case LUA_TNUMBER: return double{lua_tonumber(state, index)};
        case LUA_TSTRING: return ParseString(index);
        case LUA_TTABLE: return ParseTable(index, depth);
        default: return {};
    }
}

Value LuaScript::ParseString(int index)
{
    const std::string_view text = lua_tostring(sandbox_.State(), index);
    if (text == kNilMarker) return ByteArray();
    if (!Charge(text.size())) return {};
    // Addresses 2008 bytes apart (251 * 8) share a slot. The later string then replaces the
    // earlier one, which costs a new copy but never gives a wrong text.
    KnownString& known = knownStrings_[reinterpret_cast<std::uintptr_t>(text.data()) % knownStrings_.size()];
    if (known.address != text.data()) known = {text.data(), buffer_.assign(text)};
    return known.value;
}

Value LuaScript::ParseTable(int index, int depth)
{
    constexpr const char* kFunction = "Vyk::LuaScript::ParseTable";
    lua_State* const state = sandbox_.State();
    // A large table that was emptied takes long to walk, though it adds nothing to the result.
    if (!lua_checkstack(state, 3) || sandbox_.IsTimeUp()) return {};
    Dictionary dictionary;
    ValueArray array;
    for (lua_pushnil(state); lua_next(state, index) != 0; lua_pop(state, 1))
    {
        const int entry = lua_gettop(state);
        // The key must keep its type: lua_tostring would turn a number into a string in place, and
        // lua_next could not go on from it.
        const int keyType = lua_type(state, entry - 1);
        const std::size_t keySize = keyType == LUA_TSTRING ? lua_rawlen(state, entry - 1) : 0;
        const Value value = Charge(keySize) ? Parse(entry, depth + 1) : Value();
        if (!value.IsValid())
        {
            LogErrorFmt("{} - failed getting value during lua parsing", kFunction);
            // Takes off both key and value, so the caller finds the stack as it left it.
            lua_pop(state, 2);
            return {};
        }
        if (keyType == LUA_TNUMBER || keyType == LUA_TBOOLEAN)
            array.Append(value);
        else if (keyType == LUA_TSTRING && buffer_.assign(lua_tostring(state, entry - 1)) != kNilMarker)
            dictionary.SetValueForKey(buffer_, value);
    }
    // An empty Lua table comes back as an empty array, even if it was written from a dictionary.
    if (dictionary.Empty()) return array;
    if (array.Empty()) return Charge(kDictionaryCost) ? dictionary : Value();
    LogErrorFmt("{}: Dictionary and ValueArray are both not empty", kFunction);
    return {};
}

}  // namespace Vyk
