#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>

#include <pthread.h>

/// A lock that ScopeLocker can hold.
class VYK_API Lockable
{
public:
    virtual ~Lockable() = 0;
    virtual bool Lock() const = 0;
    virtual bool Unlock() const = 0;
};

/// The thread that holds it may lock it again.
class VYK_API VYKCriticalSection : public Lockable
{
public:
    VYKCriticalSection() = default;
    VYKCriticalSection(const VYKCriticalSection&) = delete;
    VYKCriticalSection& operator=(const VYKCriticalSection&) = delete;
    ~VYKCriticalSection() override;

    bool Lock() const override;
    bool TryLock() const;
    bool Unlock() const override;

private:
    friend class VYKConditionLock;
    bool Enter(int (*lock)(pthread_mutex_t*)) const;

    // The system's recursive mutex lets a thread sleep at once, and that costs more than most sections last.
    mutable pthread_mutex_t mutex_ = PTHREAD_ADAPTIVE_MUTEX_INITIALIZER_NP;
    mutable pthread_t owner_ = 0;
    mutable int depth_ = 0;
};

/// Holds a lock for its own lifetime.
class VYK_API ScopeLocker
{
public:
    explicit ScopeLocker(const Lockable& lockable);
    explicit ScopeLocker(const Lockable* lockable);
    ScopeLocker(const ScopeLocker&) = delete;
    ScopeLocker& operator=(const ScopeLocker&) = delete;
    ~ScopeLocker();

private:
    const Lockable* lockable_;
};

/// Lets threads wait for a change of what a critical section guards.
class VYK_API VYKConditionLock
{
public:
    VYKConditionLock() = default;
    VYKConditionLock(const VYKConditionLock&) = delete;
    VYKConditionLock& operator=(const VYKConditionLock&) = delete;
    ~VYKConditionLock();

    /// Wakes every waiting thread.
    bool Signal();

    /// Leaves the section, which the caller holds, and enters it again when woken, also without a
    /// signal: test the condition in a loop. False when the caller does not hold the section.
    bool Wait(VYKCriticalSection& section);

private:
    pthread_cond_t condition_ = PTHREAD_COND_INITIALIZER;
};

namespace Vyk
{

/// A flag that is set once and wakes whoever waits for it.
class VYK_API FlagWaiter
{
public:
    bool GetValue() const;
    bool Set();
    bool Wait() const;

private:
    bool flag_ = false;
    mutable VYKCriticalSection section_;
    mutable VYKConditionLock condition_;
};

/// One writer or any number of readers. Not recursive.
class VYK_API SharedMutex
{
public:
    void Lock();
    void Lock_Shared();
    void Unlock();
    void Unlock_Shared();

private:
    VYKCriticalSection section_;
    VYKConditionLock condition_;
    std::uint32_t state_ = 0;  // readers, or kWriter
};

}  // namespace Vyk
