#pragma once

#include <Vyk/Foundation/Log/LegacyLog.h>

namespace Vyk
{

/// Logs on the framework's channel through the older interface, whose callback a host may have replaced.
[[gnu::format(printf, 2, 3)]] inline void LogLegacy(VYKLog::vykLogLevel level, const char* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    VYKLog::LogEntryV("VykFramework", level, format, arguments);
    va_end(arguments);
}

}  // namespace Vyk
