#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Profiling/Profiling.h>
#include <Vyk/Foundation/Threads/Semaphore.h>
#include <Vyk/Foundation/Threads/Thread.h>
#include <Vyk/Foundation/Threads/ThreadPool.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Threads/Forks.h"
#include "Foundation/Threads/PooledTask.h"

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <limits>
#include <map>
#include <mutex>
#include <stdexcept>
#include <thread>
#include <utility>

namespace Vyk
{

namespace
{

using Runnables = std::list<std::unique_ptr<Runnable>>;

constexpr int kNothing = std::numeric_limits<int>::min();

/// What one call of Add brought.
struct QueuedTasks
{
    int profiledTaskId;
    Runnables runnables;
};

}  // namespace

struct ThreadPool::Impl
{
    class PooledThread : public Thread
    {
    public:
        explicit PooledThread(ThreadPool::Impl& pool) : Thread(pool.name), pool_(pool) {}

    private:
        void Run() override
        {
            while (pool_.RunNextTask())
                continue;
        }

        ThreadPool::Impl& pool_;
    };

    Impl(const ThreadPool& pool, const std::string& poolName, unsigned threadCount)
        : owner(pool), name(poolName), count(threadCount)
    {
        OnFork(this, [=, this, &pool] { new (this) Impl(pool, poolName, threadCount); });
    }
    ~Impl() { ForgetOnFork(this); }

    void Start();
    void Stop();
    bool Enqueue(Runnables& runnables, int priority, int& threadsToWake);
    bool RunNextTask();
    bool MayRunAgain(int priority) const { return running && topPriority <= priority; }
    void UpdateTopPriority() { topPriority = queue.empty() ? kNothing : queue.begin()->first; }

    const ThreadPool& owner;
    const std::string name;
    const unsigned count;

    std::mutex threadsMutex;  // taken before the queue's
    std::vector<std::unique_ptr<PooledThread>> threads;

    std::mutex queueMutex;
    std::multimap<int, QueuedTasks, std::greater<>> queue;
    std::atomic<int> topPriority{kNothing};  // of the queue; changed under its mutex
    std::atomic<bool> running{false};        // the same
    std::atomic<bool> stopping{false};       // the threads still run
    int sleeping = 0;
    std::condition_variable work;
};

void ThreadPool::Impl::Start()
{
    std::unique_lock lock(threadsMutex);
    if (!threads.empty()) return;
    {
        const std::lock_guard guard(queueMutex);
        running = true;
    }
    try
    {
        while (threads.size() < count)
        {
            auto thread = std::make_unique<PooledThread>(*this);
            thread->Start();
            threads.push_back(std::move(thread));
        }
    }
    catch (...)
    {
        lock.unlock();
        Stop();
        throw;
    }
}

void ThreadPool::Impl::Stop()
{
    const std::lock_guard guard(threadsMutex);
    decltype(queue) discarded;
    {
        const std::lock_guard queueGuard(queueMutex);
        running = false;
        stopping = true;
        discarded.swap(queue);
        UpdateTopPriority();
    }
    discarded.clear();
    work.notify_all();
    for (const auto& thread : threads)
        thread->WaitFor();
    threads.clear();
    stopping = false;
}

/// False, with the runnables untouched, when the pool is stopped.
bool ThreadPool::Impl::Enqueue(Runnables& runnables, int priority, int& threadsToWake)
{
    const int taskId = GetCurrentProfiledTaskId();
    const int size = static_cast<int>(runnables.size());
    const std::lock_guard guard(queueMutex);
    if (!running) return false;
    if (size > 0) queue.emplace(priority, QueuedTasks{taskId, std::move(runnables)});
    UpdateTopPriority();
    threadsToWake = std::min(size, sleeping);
    return true;
}

/// False when the pool was stopped.
bool ThreadPool::Impl::RunNextTask()
{
    Runnables task;  // the element moves here without allocation, and is freed outside the lock
    std::unique_lock lock(queueMutex);
    while (queue.empty())
    {
        if (!running) return false;
        ++sleeping;
        work.wait(lock);
        --sleeping;
    }
    const auto first = queue.begin();
    const int priority = first->first;
    const int taskId = first->second.profiledTaskId;
    Runnables& runnables = first->second.runnables;
    task.splice(task.begin(), runnables, runnables.begin());
    if (runnables.empty()) queue.erase(first);
    UpdateTopPriority();
    lock.unlock();

    while (RunPooledTask({&owner, priority}, taskId, *task.front()))
    {
        if (MayRunAgain(priority)) continue;
        // Back to the front of its equals. This thread takes the more urgent work, so none has to be woken.
        lock.lock();
        if (!running) break;
        queue.emplace_hint(queue.lower_bound(priority), priority, QueuedTasks{taskId, std::move(task)});
        UpdateTopPriority();
        break;
    }
    return true;
}

ThreadPool::ThreadPool(const std::string& name, unsigned count)
{
    if (count == 0) count = std::max(1u, std::thread::hardware_concurrency());
    impl_ = std::make_unique<Impl>(*this, name, count);
    impl_->Start();
}

ThreadPool::~ThreadPool() { impl_->Stop(); }

bool ThreadPool::Add(std::list<std::unique_ptr<Runnable>> runnables, int priority)
{
    const int size = static_cast<int>(runnables.size());
    int threadsToWake = 0;
    while (!impl_->Enqueue(runnables, priority, threadsToWake))
    {
        // What stops it waits for tasks that may be waiting for this thread.
        if (impl_->stopping) return false;
        impl_->Start();
    }
    for (; threadsToWake > 0; --threadsToWake)
        impl_->work.notify_one();
    if (size > 0 || VYKSemaphore().Post(0)) return true;
    return FailFmt("{}: Semaphore could not Post", VYK_FUNCTION);
}

void ThreadPool::Stop() { impl_->Stop(); }

bool ThreadPool::ManagesCurrentThread() const { return CurrentPooledTask().pool == this; }

bool ThreadPool::GetCallingThreadTaskPriority(int& priority) const
{
    if (!ManagesCurrentThread()) return false;
    priority = CurrentPooledTask().priority;
    return true;
}

unsigned ThreadPool::Count() const { return impl_->count; }

ThreadPool* ThreadPool::ExecutionThreadPool()
{
    ScopedFramework* const framework = ScopedFramework::GetInstance();
    return framework ? &framework->GetExecutionThreadPool() : nullptr;
}

int ThreadPool::ExecutionThreadsCount_throws()
{
    const ThreadPool* const pool = ExecutionThreadPool();
    if (!pool) throw std::runtime_error("no ThreadPool instance");
    return static_cast<int>(pool->Count());
}

}  // namespace Vyk
