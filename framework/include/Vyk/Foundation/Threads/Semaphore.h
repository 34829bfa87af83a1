#pragma once

#include <Vyk/Foundation/Export.h>

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <string>

/// Not a std::exception.
class VYK_API VYKSynchroException
{
public:
    VYKSynchroException(int code, const std::string& message) : code_(code), message_(message) {}
    VYKSynchroException(const VYKSynchroException&) = default;
    virtual ~VYKSynchroException();
    virtual int GetErrorCode() const { return code_; }
    virtual std::string GetDescription() const;

protected:
    int code_;
    std::string message_;
};

class VYK_API VYKSemaphoreException : public VYKSynchroException
{
public:
    using VYKSynchroException::VYKSynchroException;
    VYKSemaphoreException(const VYKSemaphoreException&) = default;
    ~VYKSemaphoreException() override;
    std::string GetDescription() const override;
};

/// Counts from 0 to 0x7FFFFFFF.
class VYK_API VYKSemaphore
{
public:
    VYKSemaphore() = default;
    VYKSemaphore(const VYKSemaphore&) = delete;
    VYKSemaphore& operator=(const VYKSemaphore&) = delete;

    /// Adds n, which must be positive, and wakes up to n waiting threads.
    bool Post(int n);

    /// Waits until the count is positive and takes one.
    bool Wait();
    bool TryWait();

    /// False when the time is over. 0xFFFFFFFF milliseconds mean no limit.
    bool TimedWait(const std::chrono::milliseconds& timeout);

private:
    int count_ = 0;
    int waiting_ = 0;
    std::mutex mutex_;
    std::condition_variable condition_;
};
