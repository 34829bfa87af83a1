/*
 * Wraps pthread mutexes and conditions, and builds on them a flag to wait for and a mutex for many
 * readers or one writer. Both guard their state with a section that a ScopeLocker holds for the
 * length of a method. Waiting on the condition releases that section and takes it again before
 * returning.
 */
#include <Vyk/Foundation/Locks.h>

#include "Foundation/FrameworkLog.h"
#include "Foundation/FunctionName.h"

Lockable::~Lockable() = default;

VYKCriticalSection::~VYKCriticalSection() { pthread_mutex_destroy(&mutex_); }

bool VYKCriticalSection::Lock() const { return pthread_mutex_lock(&mutex_) == 0; }
bool VYKCriticalSection::TryLock() const { return pthread_mutex_trylock(&mutex_) == 0; }
bool VYKCriticalSection::Unlock() const { return pthread_mutex_unlock(&mutex_) == 0; }

ScopeLocker::ScopeLocker(const Lockable& lockable) : ScopeLocker(&lockable) {}

ScopeLocker::ScopeLocker(const Lockable* lockable) : lockable_(lockable)
{
    if (!lockable_->Lock()) Vyk::LogErrorFmt("{} - unable to lock {}", VYK_FUNCTION, static_cast<const void*>(lockable_));
}

ScopeLocker::~ScopeLocker()
{
    if (!lockable_->Unlock()) Vyk::LogErrorFmt("{} - unable to unlock {}", VYK_FUNCTION, static_cast<const void*>(lockable_));
}

VYKConditionLock::~VYKConditionLock() { pthread_cond_destroy(&condition_); }

// Wakes every waiter, since readers and writers of a SharedMutex wait on the same condition and a
// single wake-up could reach one that cannot go on.
bool VYKConditionLock::Signal() { return pthread_cond_broadcast(&condition_) == 0; }

bool VYKConditionLock::Wait(VYKCriticalSection& section)
{
    return pthread_cond_wait(&condition_, &section.mutex_) == 0;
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
    // A condition may wake without a signal, so the flag is tested again after each wait.
    while (!flag_)
    {
        if (condition_.Wait(section_)) continue;
        LogErrorFmt("{} - Wait() failure", VYK_FUNCTION);
        return false;
    }
    return true;
}

namespace
{

// Any other value of state_ is the number of readers, with 0 for a free mutex.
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
    // With two readers the state goes from 2 to 1 to 0, and only at 0 does a waiting writer get
    // past its loop.
    --state_;
    condition_.Signal();
}

}  // namespace Vyk
