/*
 * Prints messages to stderr with level and channel, or passes them on to a wrapped logger or a
 * callback. Each logger holds its lock_ while it writes or calls. BasicLogger depends on that for
 * narrow messages, because it writes one line in several pieces.
 */
#include <Vyk/Foundation/Loggers.h>
#include <Vyk/Foundation/TextEncoding.h>
#include <Vyk/Foundation/TextFormat.h>

#include <cstdio>
#include <sstream>

#include <unistd.h>

namespace Vyk
{

namespace
{

std::string NameOf(LogLevel level)
{
    std::ostringstream name;
    // Uses the stream operator of LogLevel, so the names are spelled in one place.
    name << level;
    return name.str();
}

}  // namespace

void BasicLogger::Logv(const wchar_t* channel, LogLevel level, const wchar_t* format, va_list arguments) const
{
    // Formatted before the lock is taken, so other threads do not wait for the conversion of the
    // message.
    const std::string message = ToUTF8(Format(format, arguments));
    const std::lock_guard guard(lock_);
    std::fprintf(stderr, "%s [%s] %s\n", NameOf(level).c_str(), ToUTF8(channel).c_str(), message.c_str());
}

void BasicLogger::Logv(const char* channel, LogLevel level, const char* format, va_list arguments) const
{
    // Held until the last piece is out; otherwise another thread's text, or its colour, could land
    // within this line.
    const std::lock_guard guard(lock_);
    // Decided once, so a colour that was switched on is also switched off at the end.
    const bool colored = (level == LogLevel::Warning || level == LogLevel::Error) && isatty(STDERR_FILENO);
    if (colored) std::fputs(level == LogLevel::Warning ? "\x1b[93m" : "\x1b[91m", stderr);
    std::fprintf(stderr, "%s [%s] ", NameOf(level).c_str(), channel);
    // Prints straight from the arguments, without a buffer that could cut a long message. It uses
    // them up, so the caller cannot read them again.
    std::vfprintf(stderr, format, arguments);
    std::fputs("\n", stderr);
    if (colored) std::fputs("\x1b[39m", stderr);
}

ThreadSafeLogger& ThreadSafeLogger::operator=(const ThreadSafeLogger& other)
{
    wrapped_ = other.wrapped_;
    return *this;
}

void ThreadSafeLogger::Logv(const wchar_t* channel, LogLevel level, const wchar_t* format,
                            va_list arguments) const
{
    const std::lock_guard guard(lock_);
    wrapped_->Logv(channel, level, format, arguments);
}

void ThreadSafeLogger::Logv(const char* channel, LogLevel level, const char* format, va_list arguments) const
{
    const std::lock_guard guard(lock_);
    wrapped_->Logv(channel, level, format, arguments);
}

ThreadSafeCallbackLogger& ThreadSafeCallbackLogger::operator=(const ThreadSafeCallbackLogger& other)
{
    // An atomic cannot be copied, so its value is loaded and stored; the lock is left alone.
    callback_ = other.callback_.load();
    return *this;
}

void ThreadSafeCallbackLogger::Logv(const wchar_t*, LogLevel, const wchar_t*, va_list) const {}

void ThreadSafeCallbackLogger::Logv(const char* channel, LogLevel level, const char* format,
                                    va_list arguments) const
{
    const std::lock_guard guard(lock_);
    // Loaded once, so the pointer tested is the one called. Without a callback the message is
    // dropped.
    if (LogCallback callback = callback_) callback(channel, level, format, arguments);
}

}  // namespace Vyk
