/*
 * Keeps a registry of locks and objects that a forked child needs in working order, and handles
 * them in pthread_atfork handlers. Before the fork, the registry's mutex is taken first and then
 * the registered locks. The parent just releases them; the child releases them too and then
 * rebuilds each entry in place.
 */
#include "Foundation/Threads/Forks.h"

#include <algorithm>
#include <chrono>
#include <list>
#include <new>
#include <thread>
#include <utility>

#include <pthread.h>

namespace Vyk
{

namespace
{

constinit bool isForked = false;

struct Inherited
{
    const void* object;
    std::function<void()> beginAnew;
    std::function<bool()> tryLock{};  ///< of locks only
    std::function<void()> unlock{};
    bool isLocked = false;
};

class Inheritance
{
public:
    static Inheritance& Instance()
    {
        // Never destroyed, because the fork handlers stay installed and may still run while static
        // objects are being destroyed.
        static Inheritance& inheritance = *new Inheritance;
        return inheritance;
    }

    void Add(Inherited inherited)
    {
        const std::lock_guard guard(mutex_);
        if (std::ranges::find(all_, inherited.object, &Inherited::object) == all_.end())
            all_.push_back(std::move(inherited));
    }

    void Remove(const void* object)
    {
        const std::lock_guard guard(mutex_);
        std::erase_if(all_, [object](const Inherited& inherited) { return inherited.object == object; });
    }

private:
    Inheritance()
    {
        pthread_atfork([] { Instance().Lock(); }, [] { Instance().Unlock(); },
                       [] { Instance().BeginAnew(); });
    }

    /// A thread that holds a lock may be waiting for this one. After half a second, such locks are given up.
    void Lock()
    {
        mutex_.lock();
        const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(500);
        while (!TryLockAll() && std::chrono::steady_clock::now() < end)
            std::this_thread::yield();
        // A failed attempt has released everything, so this takes each lock that is free now and
        // keeps it. The busy ones stay marked as not locked, and UnlockAll passes over them.
        for (Inherited& inherited : all_)
            if (inherited.tryLock && !inherited.isLocked) inherited.isLocked = inherited.tryLock();
    }

    /// Locks all or none: whoever holds the busy one may need another. The next attempt begins with that one.
    bool TryLockAll()
    {
        for (auto inherited = all_.begin(); inherited != all_.end(); ++inherited)
        {
            if (!inherited->tryLock || (inherited->isLocked = inherited->tryLock())) continue;
            UnlockAll();
            // With A, B and C in the list and C busy, A and B are released and the order becomes
            // C, A, B.
            all_.splice(all_.begin(), all_, inherited);
            return false;
        }
        return true;
    }

    void UnlockAll()
    {
        for (Inherited& inherited : all_)
            if (std::exchange(inherited.isLocked, false)) inherited.unlock();
    }

    void Unlock()
    {
        UnlockAll();
        mutex_.unlock();
    }

    void BeginAnew()
    {
        isForked = true;
        // Must come before the functions run: one that constructs its object again may call
        // OnFork, which takes the registry's mutex. As the object is already listed, that call
        // leaves the list unchanged during the loop.
        Unlock();
        for (const Inherited& inherited : all_)
            inherited.beginAnew();
    }

    std::mutex mutex_;
    std::list<Inherited> all_;
};

template <class Lock>
Lock& Add(Lock& lock, auto tryLock, auto unlock)
{
    Inheritance::Instance().Add({.object = &lock,
                                 .beginAnew = [&lock] { new (&lock) Lock; },
                                 .tryLock = [&lock, tryLock] { return (lock.*tryLock)(); },
                                 .unlock = [&lock, unlock] { (lock.*unlock)(); }});
    return lock;
}

}  // namespace

void OnFork(const void* object, std::function<void()> beginAnew)
{
    Inheritance::Instance().Add({.object = object, .beginAnew = std::move(beginAnew)});
}

std::mutex& LockOnFork(std::mutex& lock) { return Add(lock, &std::mutex::try_lock, &std::mutex::unlock); }

std::recursive_mutex& LockOnFork(std::recursive_mutex& lock)
{
    return Add(lock, &std::recursive_mutex::try_lock, &std::recursive_mutex::unlock);
}

VYKCriticalSection& LockOnFork(VYKCriticalSection& lock)
{
    return Add(lock, &VYKCriticalSection::TryLock, &VYKCriticalSection::Unlock);
}

void ForgetOnFork(const void* object) { Inheritance::Instance().Remove(object); }

bool IsForkedProcess() { return isForked; }

}  // namespace Vyk
