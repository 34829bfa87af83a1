#pragma once

#include <Vyk/Foundation/Log/LegacyLog.h>

/// Hosts expect the messages of composite models and agents at the older log interface.
[[gnu::format(printf, 2, 3)]] inline void LogEngine(VYKLog::vykLogLevel level, const char* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    VYKLog::LogEntryV("VykFramework", level, format, arguments);
    va_end(arguments);
}
