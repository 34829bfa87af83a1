#pragma once

#include <Vyk/Foundation/Threads/Semaphore.h>

#include "Foundation/Threads/ProcessorClaim.h"

#include <mutex>

namespace Vyk
{

/// A thread of a pool, which keeps this as long as it runs.
class PoolThread
{
public:
    PoolThread() = default;
    PoolThread(const PoolThread&) = delete;
    PoolThread& operator=(const PoolThread&) = delete;
    ~PoolThread() { processor_.Release(); }

    /// Before it works.
    void AllowToMove() { processor_.AllowToMove(); }

private:
    friend class IdleThreads;

    VYKSemaphore wakeUp_;
    ProcessorClaim& processor_ = ProcessorClaim::OfThisThread();
    PoolThread* next_ = nullptr;
};

/// The threads of a pool that sleep because there is no work. The pool's lock guards it.
class IdleThreads
{
public:
    /// Returns when another thread has taken and woken the calling one. The lock is released meanwhile.
    void Sleep(PoolThread& caller, std::unique_lock<std::mutex>& lock);

    /// At most so many, those that went to sleep last. They have to be woken, without the lock.
    IdleThreads Take(int count);
    bool IsEmpty() const { return !last_; }
    void WakeUp();

private:
    PoolThread* last_ = nullptr;
};

}  // namespace Vyk
