#pragma once

struct lua_State;

namespace Vyk
{

/// A Lua function for the state of a LuaSandbox. Opens what can neither reach outside nor outlast the limits;
/// with a folder for includes, also dofile and require.
int OpenHarmlessLibraries(lua_State* state);

}  // namespace Vyk
