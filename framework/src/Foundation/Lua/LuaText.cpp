#include "Foundation/Lua/LuaText.h"

#include <Vyk/Foundation/Lua/LuaError.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Lua/LuaScript.h"

#include <algorithm>

namespace Vyk
{

Value ReadLuaGlobal(std::string text, const char* name)
{
    std::ranges::replace(text, '\\', '/');
    try
    {
        LuaScript script(LuaAllowance::ForImageFile());
        script.Load(text);
        return script.GetGlobal(name);
    }
    catch (const LuaError& error)
    {
        LogWarningFmt("{}", error.what());
        return {};
    }
}

}  // namespace Vyk
