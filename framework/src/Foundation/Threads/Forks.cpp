#include "Foundation/Threads/Forks.h"

#include <chrono>
#include <map>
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
    std::function<void()> beginAnew{};
    std::mutex* lock = nullptr;
    bool isLocked = false;
};

class Inheritance
{
public:
    static Inheritance& Instance()
    {
        static Inheritance& inheritance = *new Inheritance;
        return inheritance;
    }

    void Add(const void* object, Inherited inherited)
    {
        const std::lock_guard guard(mutex_);
        all_.try_emplace(object, std::move(inherited));
    }

    void Remove(const void* object)
    {
        const std::lock_guard guard(mutex_);
        all_.erase(object);
    }

private:
    Inheritance()
    {
        pthread_atfork([] { Instance().Lock(); }, [] { Instance().Unlock(); },
                       [] { Instance().BeginAnew(); });
    }

    /// The thread that forks may hold one itself, or another that waits for this thread. Those are given up.
    void Lock()
    {
        mutex_.lock();
        const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(500);
        for (auto& [object, inherited] : all_)
            while (inherited.lock && !(inherited.isLocked = inherited.lock->try_lock()) &&
                   std::chrono::steady_clock::now() < end)
                std::this_thread::yield();
    }

    void Unlock()
    {
        for (auto& [object, inherited] : all_)
            if (std::exchange(inherited.isLocked, false)) inherited.lock->unlock();
        mutex_.unlock();
    }

    void BeginAnew()
    {
        isForked = true;
        for (const auto& [object, inherited] : all_)
            if (inherited.lock && !inherited.isLocked) new (inherited.lock) std::mutex;
        Unlock();
        for (const auto& [object, inherited] : all_)
            if (inherited.beginAnew) inherited.beginAnew();
    }

    std::mutex mutex_;
    std::map<const void*, Inherited> all_;
};

}  // namespace

void OnFork(const void* object, std::function<void()> beginAnew)
{
    Inheritance::Instance().Add(object, {.beginAnew = std::move(beginAnew)});
}

void LockOnFork(std::mutex& lock) { Inheritance::Instance().Add(&lock, {.lock = &lock}); }

void ForgetOnFork(const void* object) { Inheritance::Instance().Remove(object); }

bool IsForkedProcess() { return isForked; }

}  // namespace Vyk
