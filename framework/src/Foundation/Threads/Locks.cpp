/*
 * Builds a recursive lock from a pthread mutex by keeping the owner and the depth itself, and on
 * top of it a condition, a flag to wait for and a reader-writer lock. Waiters test their state in
 * a loop under the lock, and changes are signalled under the same lock, so no wake-up is missed
 * between test and wait.
 */
#include <Vyk/Foundation/Threads/Locks.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <atomic>
#include <utility>

Lockable::~Lockable() = default;

VYKCriticalSection::~VYKCriticalSection() { pthread_mutex_destroy(&mutex_); }

namespace
{

// Any thread may ask for the owner, but only the owner changes it.

bool IsOwner(pthread_t& owner)
{
    // Relaxed order is enough: a thread can find its own id here only if it stored it itself.
    return std::atomic_ref(owner).load(std::memory_order_relaxed) == pthread_self();
}

void SetOwner(pthread_t& owner, pthread_t thread)
{
    std::atomic_ref(owner).store(thread, std::memory_order_relaxed);
}

}  // namespace

bool VYKCriticalSection::Enter(int (*lock)(pthread_mutex_t*)) const
{
    if (!IsOwner(owner_))
    {
        if (lock(&mutex_) != 0) return false;
        SetOwner(owner_, pthread_self());
    }
    // Only the owner gets here, so the depth needs no atomic access.
    ++depth_;
    return true;
}

bool VYKCriticalSection::Lock() const { return Enter(pthread_mutex_lock); }
bool VYKCriticalSection::TryLock() const { return Enter(pthread_mutex_trylock); }

bool VYKCriticalSection::Unlock() const
{
    if (!IsOwner(owner_)) return false;
    if (--depth_ > 0) return true;
    // Cleared before the mutex opens; afterwards it could wipe out the id of the next owner.
    SetOwner(owner_, 0);
    return pthread_mutex_unlock(&mutex_) == 0;
}

ScopeLocker::ScopeLocker(const Lockable& lockable) : ScopeLocker(&lockable) {}

ScopeLocker::ScopeLocker(const Lockable* lockable) : lockable_(lockable)
{
    if (!lockable_->Lock())
        Vyk::LogErrorFmt("{} - unable to lock {}", VYK_FUNCTION, static_cast<const void*>(lockable_));
}

ScopeLocker::~ScopeLocker()
{
    if (!lockable_->Unlock())
        Vyk::LogErrorFmt("{} - unable to unlock {}", VYK_FUNCTION, static_cast<const void*>(lockable_));
}

VYKConditionLock::~VYKConditionLock() { pthread_cond_destroy(&condition_); }

bool VYKConditionLock::Signal() { return pthread_cond_broadcast(&condition_) == 0; }

bool VYKConditionLock::Wait(VYKCriticalSection& section)
{
    if (!IsOwner(section.owner_)) return false;
    // Gives up all levels at once. At depth 3, the 3 is put aside, others find depth 0 while this
    // thread waits, and 3 is restored once the mutex is held again.
    const int depth = std::exchange(section.depth_, 0);
    SetOwner(section.owner_, 0);
    const bool waited = pthread_cond_wait(&condition_, &section.mutex_) == 0;
    SetOwner(section.owner_, pthread_self());
    section.depth_ = depth;
    return waited;
}

namespace Vyk
{

bool FlagWaiter::GetValue() const
{
    const ScopeLocker locker(section_);
    return flag_;
}

bool FlagWaiter::Set()
{
    const ScopeLocker locker(section_);
    if (flag_) return true;
    flag_ = true;
    return condition_.Signal();
}

bool FlagWaiter::Wait() const
{
    const ScopeLocker locker(section_);
    while (!flag_)
        if (!condition_.Wait(section_)) return FailFmt("{} - Wait() failure", VYK_FUNCTION);
    return true;
}

namespace
{

// The state is 0 when free, this value while a writer holds it, and otherwise the number of
// readers.
constexpr std::uint32_t kWriter = 0xFFFFFFFF;

}  // namespace

void SharedMutex::Lock()
{
    const ScopeLocker locker(section_);
    while (state_ != 0)
        condition_.Wait(section_);
    state_ = kWriter;
}

void SharedMutex::Lock_Shared()
{
    const ScopeLocker locker(section_);
    while (state_ == kWriter)
        condition_.Wait(section_);
    ++state_;
}

void SharedMutex::Unlock()
{
    const ScopeLocker locker(section_);
    state_ = 0;
    condition_.Signal();
}

void SharedMutex::Unlock_Shared()
{
    const ScopeLocker locker(section_);
    --state_;
    // Wakes everybody after each reader, but a writer goes on only when the count has reached 0.
    condition_.Signal();
}

}  // namespace Vyk
