/*
 * Sends each message first to a recording hook and then to the current logger, for narrow and wide
 * text alike. The public functions meet in Dispatch, which picks the hook by a member pointer. The
 * logger is a replaceable atomic pointer, while the hooks share one lock that is held as they run.
 */
#include <Vyk/Foundation/Log/Log.h>
#include <Vyk/Foundation/Log/Loggers.h>

#include "Foundation/Log/LogAudience.h"
#include "Foundation/Threads/Forks.h"

#include <atomic>
#include <mutex>
#include <ostream>
#include <utility>

namespace Vyk
{

namespace
{

// Never destroyed: other statics may log while the process ends.
BasicLogger& DefaultLogger()
{
    static BasicLogger& logger = *new BasicLogger;
    return logger;
}

ThreadSafeCallbackLogger& CallbackLogger()
{
    static ThreadSafeCallbackLogger& logger = *new ThreadSafeCallbackLogger;
    return logger;
}

std::atomic<ILogger*>& CurrentLoggerPointer()
{
    static std::atomic<ILogger*>& pointer = *new std::atomic<ILogger*>(&DefaultLogger());
    return pointer;
}

struct RecordingHooks
{
    RecordingHooks() { LockOnFork(lock); }

    std::mutex lock;
    NarrowLogHook narrow;
    WideLogHook wide;
    // Lets HasLogAudience answer without waiting for a running hook, and also when it is asked
    // from inside one, where taking the lock again would block.
    std::atomic<bool> hasNarrow = false;  ///< read without the lock
};

RecordingHooks& Hooks()
{
    static RecordingHooks& hooks = *new RecordingHooks;
    return hooks;
}

thread_local bool insideHook = false;

template <class Character, class Hook>
void Dispatch(Hook RecordingHooks::*hook, const Character* channel, LogLevel level, const Character* format,
              va_list arguments)
{
    // Read once, so the level is tested on the same logger that gets the message, even if another
    // thread replaces it meanwhile.
    ILogger* logger = CurrentLogger();
    if (!insideHook)
    {
        RecordingHooks& hooks = Hooks();
        const std::lock_guard guard(hooks.lock);
        if (hooks.*hook)
        {
            // What the hook itself logs would wait for the lock that this thread holds.
            struct Mark
            {
                // A destructor clears the mark even when the hook throws; otherwise this thread's
                // later messages would never reach a hook again.
                Mark() { insideHook = true; }
                ~Mark() { insideHook = false; }
            } mark;
            va_list copy;
            // Reading a va_list uses it up, and the logger below still needs the original.
            va_copy(copy, arguments);
            (hooks.*hook)(channel, level, format, copy);
            va_end(copy);
        }
    }
    // Runs after the hooks' lock is released. The minimum level holds for the logger alone: hooks
    // get messages of every level.
    if (logger && level >= logger->MinimumLogLevel()) logger->Logv(channel, level, format, arguments);
}

}  // namespace

std::ostream& operator<<(std::ostream& stream, LogLevel level)
{
    switch (level)
    {
        case LogLevel::Info: return stream << "INFO";
        case LogLevel::Warning: return stream << "WARNING";
        case LogLevel::Error: return stream << "ERROR";
        default: return stream << "DEBUG";
    }
}

ILogger* CurrentLogger() { return CurrentLoggerPointer(); }

// Only the pointer is kept, so the logger must outlive its use here. Null turns the output off,
// though hooks still run.
void SetCurrentLogger(ILogger* logger) { CurrentLoggerPointer() = logger; }

void ResetToDefaultLogger() { SetCurrentLogger(&DefaultLogger()); }

void SetDefaultLoggerMinimumLevel(LogLevel level) { DefaultLogger().SetMinimumLogLevel(level); }

void SetLoggingToUseCallback(LogCallback callback)
{
    SetCurrentLogger(&CallbackLogger());
    CallbackLogger().SetLogCallback(callback);
}

void Log(const char* channel, LogLevel level, const char* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    Logv(channel, level, format, arguments);
    va_end(arguments);
}

void Logv(const char* channel, LogLevel level, const char* format, va_list arguments)
{
    Dispatch(&RecordingHooks::narrow, channel, level, format, arguments);
}

void Logv(const wchar_t* channel, LogLevel level, const wchar_t* format, va_list arguments)
{
    Dispatch(&RecordingHooks::wide, channel, level, format, arguments);
}

void SetLogRecordingHooks(NarrowLogHook narrow, WideLogHook wide)
{
    RecordingHooks& hooks = Hooks();
    const std::lock_guard guard(hooks.lock);
    // After the swap the old hooks sit in the parameters, which are destroyed after the guard, so
    // their cleanup runs without the lock.
    std::swap(hooks.narrow, narrow);
    std::swap(hooks.wide, wide);
    hooks.hasNarrow = hooks.narrow != nullptr;
}

bool HasLogAudience(LogLevel level)
{
    ILogger* const logger = CurrentLogger();
    return Hooks().hasNarrow || (logger && level >= logger->MinimumLogLevel());
}

}  // namespace Vyk
