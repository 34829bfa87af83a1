#pragma once

#include <Vyk/Foundation/Log/Log.h>

#include <atomic>
#include <memory>
#include <mutex>

namespace Vyk
{

/// Writes to standard error, warnings and errors in colour on a terminal.
class VYK_API BasicLogger : public ILogger
{
public:
    BasicLogger() = default;
    BasicLogger(const BasicLogger&) = delete;
    BasicLogger& operator=(const BasicLogger&) = delete;

    LogLevel MinimumLogLevel() override { return minimumLevel_; }
    void Logv(const wchar_t* channel, LogLevel level, const wchar_t* format,
              va_list arguments) const override;
    void Logv(const char* channel, LogLevel level, const char* format, va_list arguments) const override;
    virtual void SetMinimumLogLevel(LogLevel level) { minimumLevel_ = level; }

private:
    std::atomic<LogLevel> minimumLevel_{LogLevel::Warning};
};

/// A recursive lock that a forked process finds open.
class VYK_API LogLock
{
public:
    LogLock();
    LogLock(const LogLock&) = delete;
    LogLock& operator=(const LogLock&) = delete;
    ~LogLock();

    void lock() { mutex_.lock(); }
    void unlock() { mutex_.unlock(); }

private:
    std::recursive_mutex mutex_;
};

/// Lets one thread at a time into another logger, which stays the caller's.
class VYK_API ThreadSafeLogger : public ILogger
{
public:
    explicit ThreadSafeLogger(ILogger* wrapped) : wrapped_(wrapped) {}
    ThreadSafeLogger(const ThreadSafeLogger& other) : wrapped_(other.wrapped_) {}
    ThreadSafeLogger& operator=(const ThreadSafeLogger& other);

    LogLevel MinimumLogLevel() override { return wrapped_->MinimumLogLevel(); }
    void Logv(const wchar_t* channel, LogLevel level, const wchar_t* format,
              va_list arguments) const override;
    void Logv(const char* channel, LogLevel level, const char* format, va_list arguments) const override;

private:
    ILogger* wrapped_;
    mutable LogLock lock_;
};

/// Passes every narrow message to a C function of the host, one at a time.
class VYK_API ThreadSafeCallbackLogger : public ILogger
{
public:
    ThreadSafeCallbackLogger() = default;
    ThreadSafeCallbackLogger(const ThreadSafeCallbackLogger& other) : callback_(other.callback_.load()) {}
    ThreadSafeCallbackLogger& operator=(const ThreadSafeCallbackLogger& other);

    LogLevel MinimumLogLevel() override { return static_cast<LogLevel>(0); }
    void Logv(const wchar_t* channel, LogLevel level, const wchar_t* format,
              va_list arguments) const override;
    void Logv(const char* channel, LogLevel level, const char* format, va_list arguments) const override;
    void SetLogCallback(LogCallback callback) { callback_ = callback; }

private:
    mutable LogLock lock_;
    std::atomic<LogCallback> callback_{nullptr};
};

}  // namespace Vyk
