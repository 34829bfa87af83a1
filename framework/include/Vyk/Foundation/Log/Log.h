#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdarg>
#include <functional>
#include <iosfwd>

namespace Vyk
{

/// Compared as numbers: a message passes when its level is at least the logger's minimum.
enum class LogLevel : int
{
    Debug = 1,
    Info = 2,
    Warning = 3,
    Error = 4,
};

VYK_API std::ostream& operator<<(std::ostream& stream, LogLevel level);

/// Receives every message of the framework. A host installs its own with SetCurrentLogger.
class VYK_API ILogger
{
public:
    virtual ~ILogger() = default;
    virtual LogLevel MinimumLogLevel() = 0;
    virtual void Logv(const wchar_t* channel, LogLevel level, const wchar_t* format,
                      va_list arguments) const = 0;
    virtual void Logv(const char* channel, LogLevel level, const char* format, va_list arguments) const = 0;
};

using LogCallback = void (*)(const char* channel, LogLevel level, const char* format, va_list arguments);

VYK_API ILogger* CurrentLogger();

/// The logger stays the caller's and must outlive its use; null silences all messages.
VYK_API void SetCurrentLogger(ILogger* logger);
VYK_API void ResetToDefaultLogger();
VYK_API void SetDefaultLoggerMinimumLevel(LogLevel level);

/// Another thread may still be in the old callback when this returns.
VYK_API void SetLoggingToUseCallback(LogCallback callback);

[[gnu::format(printf, 3, 4)]] VYK_API void Log(const char* channel, LogLevel level, const char* format, ...);
VYK_API void Logv(const char* channel, LogLevel level, const char* format, va_list arguments);
VYK_API void Logv(const wchar_t* channel, LogLevel level, const wchar_t* format, va_list arguments);

using NarrowLogHook = std::function<void(const char*, LogLevel, const char*, va_list)>;
using WideLogHook = std::function<void(const wchar_t*, LogLevel, const wchar_t*, va_list)>;

/// The hooks see every message before the level test. Empty functions clear them.
VYK_API void SetLogRecordingHooks(NarrowLogHook narrow, WideLogHook wide);

}  // namespace Vyk
