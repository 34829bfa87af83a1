#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdarg>

/// The older C-style log interface; its messages reach Vyk::Logv unless the host replaces the callbacks.
class VYK_API VYKLog
{
public:
    enum vykLogLevel
    {
        DEBUG_LEVEL = 0,
        INFO_LEVEL = 1,
        WARNING_LEVEL = 2,
        ERROR_LEVEL = 3,
    };

    using EntryCallback = void (*)(const char* channel, vykLogLevel level, const char* format,
                                   va_list arguments);
    using StreamCallback = void (*)(const char* line);

    static void LogEntryV(const char* channel, vykLogLevel level, const char* format, va_list arguments);
    static void SetLogCallback(EntryCallback callback);
    static void SetLogCallback_stream(StreamCallback callback);

    /// Prints legacy messages on standard error instead of passing them to Vyk::Logv.
    static void ResetLogCallbacks();

    static void ForwardToLogv(const char* channel, vykLogLevel level, const char* format, va_list arguments);
    static void DefaultLogEntry(const char* channel, vykLogLevel level, const char* format,
                                va_list arguments);
    static void DefaultLogStream(const char* line);
};
