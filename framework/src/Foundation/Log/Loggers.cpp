/*
 * Writes messages to stderr, or passes them under a lock to a wrapped logger or a callback.
 * BasicLogger needs no lock of its own: it builds the whole line first and writes it with one
 * fputs, which keeps the lines of several threads apart.
 */
#include <Vyk/Foundation/Log/Loggers.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Foundation/Text/TextFormat.h>

#include "Foundation/Threads/Forks.h"

#include <cstdio>
#include <sstream>

#include <unistd.h>

namespace Vyk
{

namespace
{

std::string LineOf(LogLevel level, const std::string& channel, const std::string& message)
{
    std::ostringstream line;
    line << level << " [" << channel << "] " << message << '\n';
    return line.str();
}

}  // namespace

void BasicLogger::Logv(const wchar_t* channel, LogLevel level, const wchar_t* format, va_list arguments) const
{
    const std::string line = LineOf(level, ToUTF8(channel), ToUTF8(Format(format, arguments)));
    std::fputs(line.c_str(), stderr);
}

void BasicLogger::Logv(const char* channel, LogLevel level, const char* format, va_list arguments) const
{
    std::string line = LineOf(level, channel, Format(format, arguments));
    // Colours only a terminal, so that output sent to a file holds no escape codes. They join the
    // same string to keep to a single write.
    if ((level == LogLevel::Warning || level == LogLevel::Error) && isatty(STDERR_FILENO))
        line = (level == LogLevel::Warning ? "\x1b[93m" : "\x1b[91m") + line + "\x1b[39m";
    std::fputs(line.c_str(), stderr);
}

LogLock::LogLock()
{
    // Puts a new mutex in place without destroying the old one: a mutex held by another thread
    // during a fork would stay locked in the child, where that thread does not exist.
    OnFork(this, [this] { new (&mutex_) std::recursive_mutex; });
}

// The handler holds this object's address, so it must not outlive it.
LogLock::~LogLock() { ForgetOnFork(this); }

ThreadSafeLogger& ThreadSafeLogger::operator=(const ThreadSafeLogger& other)
{
    // The lock stays as it is, since a mutex cannot be assigned.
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
    callback_ = other.callback_.load();
    return *this;
}

// The callback takes narrow text, so wide messages are dropped.
void ThreadSafeCallbackLogger::Logv(const wchar_t*, LogLevel, const wchar_t*, va_list) const {}

void ThreadSafeCallbackLogger::Logv(const char* channel, LogLevel level, const char* format,
                                    va_list arguments) const
{
    const std::lock_guard guard(lock_);
    if (LogCallback callback = callback_) callback(channel, level, format, arguments);
}

}  // namespace Vyk
