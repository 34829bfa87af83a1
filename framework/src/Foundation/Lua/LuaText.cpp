/*
 * Runs a text once and collects the requested globals by name. When a LuaError ends this early,
 * the globals gathered until then are still returned, and the error is logged as a warning.
 */
#include "Foundation/Lua/LuaText.h"

#include <Vyk/Foundation/Lua/LuaError.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Lua/LuaScript.h"

#include <algorithm>

namespace Vyk
{

Dictionary ReadLuaGlobals(std::string text, const std::vector<const char*>& names)
{
    std::ranges::replace(text, '\\', '/');
    Dictionary globals;
    try
    {
        LuaScript script(LuaAllowance::ForImageFile());
        script.Load(text);
        // A global without a valid Value gets no entry.
        for (const char* const name : names)
            if (const Value value = script.GetGlobal(name); value.IsValid())
                globals.SetValueForKey(name, value);
    }
    catch (const LuaError& error)
    {
        LogWarningFmt("{}", error.what());
    }
    return globals;
}

Value ReadLuaGlobal(const std::string& text, const char* name)
{
    return ReadLuaGlobals(text, {name}).GetValueForKey(name);
}

}  // namespace Vyk
