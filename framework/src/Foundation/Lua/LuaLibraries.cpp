#include "Foundation/Lua/LuaLibraries.h"

#include <Vyk/Foundation/Files/FileSystem.h>

#include "Foundation/Files/SystemPath.h"
#include "Foundation/Lua/LuaSandbox.h"

#include <algorithm>
#include <climits>
#include <cstdint>
#include <cstring>
#include <initializer_list>
#include <optional>

#include <lua.hpp>

namespace Vyk
{

namespace
{

/// Leaves the library on the stack, with only these members.
void Open(lua_State* state, const char* name, lua_CFunction open,
          std::initializer_list<std::string_view> kept)
{
    luaL_requiref(state, name, open, 1);
    for (lua_pushnil(state); lua_next(state, -2) != 0;)
    {
        lua_pop(state, 1);
        const char* const member = lua_tostring(state, -1);
        if (std::ranges::find(kept, member) != kept.end()) continue;
        lua_pushnil(state);
        lua_setfield(state, -3, member);
    }
}

/// Calls its upvalue, unless that would read more than the memory holds: a long string can be passed a
/// million times in one call.
int CallWithinLimits(lua_State* state)
{
    std::uint64_t size = 0;
    for (int i = lua_gettop(state); i > 0; --i)
        if (lua_type(state, i) == LUA_TSTRING) size += lua_rawlen(state, i);
    const LuaSandbox& sandbox = LuaSandbox::Of(state);
    if (size > sandbox.Allowance().memory || sandbox.IsTimeUp()) RaiseTooLong(state);
    return lua_tocfunction(state, lua_upvalueindex(1))(state);
}

/// Of the library on the stack.
void LimitCalls(lua_State* state)
{
    for (lua_pushnil(state); lua_next(state, -2) != 0;)
    {
        if (lua_iscfunction(state, -1)) lua_pushcclosure(state, &CallWithinLimits, 1);
        lua_setfield(state, -3, lua_tostring(state, -2));
    }
}

/// Inserting at a position can move any number of elements within one instruction.
int Append(lua_State* state)
{
    luaL_checktype(state, 1, LUA_TTABLE);
    if (lua_gettop(state) != 2) return luaL_error(state, "table.insert can only append");
    lua_rawseti(state, 1, static_cast<lua_Integer>(lua_rawlen(state, 1) + 1));
    return 0;
}

/// Nothing for what is missing, too large, no plain file, or leads out of the folder.
std::optional<std::string> ReadInsideFolder(const LuaAllowance& allowance, const char* name) noexcept
{
    namespace fs = std::filesystem;
    // A path takes many times the memory of its text, and none of the interpreter's.
    if (std::strlen(name) >= PATH_MAX) return std::nullopt;
    try
    {
        const fs::path& folder = allowance.includeFolder;
        const fs::path path = fs::canonical(folder / SystemPath(name));
        const bool isInside = std::ranges::mismatch(folder, path).in1 == folder.end();
        // A link's target may hold a backslash, which would be read as a separator.
        const bool opensAsItIs = SystemPath(path.string()) == path.string();
        if (isInside && opensAsItIs && fs::is_regular_file(path) && fs::file_size(path) <= allowance.memory)
            return ReadFileIntoString_throws(path.string());
    }
    catch (const std::exception&)
    {
    }
    return std::nullopt;
}

/// Pushes the file as a function; false when it cannot be read.
bool PushFile(lua_State* state, const char* name)
{
    LuaSandbox& sandbox = LuaSandbox::Of(state);
    const char* const chunkName = lua_pushfstring(state, "@%s", name);
    bool isCompiled = false;
    {
        const auto text = ReadInsideFolder(sandbox.Allowance(), name);
        if (!text) return false;
        isCompiled = sandbox.Compile(*text, chunkName);
    }
    if (!isCompiled) lua_error(state);
    return true;
}

int DoFile(lua_State* state)
{
    const char* const name = luaL_checkstring(state, 1);
    if (!PushFile(state, name)) return luaL_error(state, "cannot open %s inside the folder", name);
    const int below = lua_gettop(state) - 1;
    lua_call(state, 0, LUA_MULTRET);
    return lua_gettop(state) - below;
}

/// Its upvalue holds the results of the modules that have run.
int Require(lua_State* state)
{
    const char* const name = luaL_checkstring(state, 1);
    if (lua_getfield(state, lua_upvalueindex(1), name) != LUA_TNIL) return 1;

    const char* const path = luaL_gsub(state, name, ".", "/");
    if (!PushFile(state, lua_pushfstring(state, "%s.lua", path)) &&
        !PushFile(state, lua_pushfstring(state, "%s/init.lua", path)))
        return luaL_error(state, "module '%s' not found inside the folder", name);
    lua_pushvalue(state, 1);
    lua_call(state, 1, 1);
    if (lua_isnil(state, -1)) lua_pushboolean(state, true);
    lua_pushvalue(state, -1);
    lua_setfield(state, lua_upvalueindex(1), name);
    return 1;
}

}  // namespace

int OpenHarmlessLibraries(lua_State* state)
{
    // pcall would catch the error that ends a text, and metatables run code where no limit is checked.
    Open(state, "_G", &luaopen_base,
         {"assert", "error", "ipairs", "next", "pairs", "rawequal", "rawget", "rawlen", "rawset", "select",
          "tonumber", "tostring", "type"});

    // One call of rep, or with a pattern, can take any time.
    Open(state, "string", &luaopen_string,
         {"byte", "char", "format", "len", "lower", "pack", "packsize", "reverse", "sub", "unpack", "upper"});
    LimitCalls(state);

    Open(state, "table", &luaopen_table, {"concat", "pack", "unpack"});
    lua_pushcfunction(state, &Append);
    lua_setfield(state, -2, "insert");

    luaL_requiref(state, "utf8", &luaopen_utf8, 1);
    LimitCalls(state);

    luaL_requiref(state, "math", &luaopen_math, 1);
    lua_pushnil(state);
    lua_setfield(state, -2, "randomseed");  // it would set the generator of the whole process
    LimitCalls(state);

    if (LuaSandbox::Of(state).Allowance().includeFolder.empty()) return 0;
    lua_register(state, "dofile", &DoFile);
    lua_newtable(state);
    lua_pushcclosure(state, &Require, 1);
    lua_setglobal(state, "require");
    return 0;
}

}  // namespace Vyk
