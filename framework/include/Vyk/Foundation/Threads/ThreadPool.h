#pragma once

#include <Vyk/Foundation/Threads/Runnable.h>

#include <functional>
#include <list>
#include <memory>
#include <string>
#include <vector>

namespace Vyk
{

/// Runs work on other threads, the highest priority first.
class VYK_API IThreadPool
{
public:
    virtual ~IThreadPool();
    virtual bool Add(std::list<std::unique_ptr<Runnable>> runnables, int priority) = 0;

    /// Destroys the work that has not begun.
    virtual void Stop() = 0;
    virtual bool ManagesCurrentThread() const = 0;

    /// False, with the priority unchanged, when the caller is not running one of the pool's tasks.
    virtual bool GetCallingThreadTaskPriority(int& priority) const = 0;

    bool Add(std::unique_ptr<Runnable> runnable, int priority);
    bool AddHighestPriority(std::list<std::unique_ptr<Runnable>> runnables);
    bool AddHighestPriority(std::unique_ptr<Runnable> runnable);

    /// Returns when all functions have finished; true when each returned true and none threw.
    bool Process(std::vector<std::function<bool()>> functions, int priority);
    bool Process(std::list<std::unique_ptr<Runnable>> runnables, int priority);
    bool ProcessHighestPriority(std::vector<std::function<bool()>> functions);
    bool ProcessHighestPriority(std::list<std::unique_ptr<Runnable>> runnables);
};

/// A fixed number of threads. Work of equal priority begins in the order in which it was added.
class VYK_API ThreadPool : public IThreadPool
{
public:
    /// 0 threads means one for each hardware thread.
    ThreadPool(const std::string& name, unsigned count);
    ThreadPool(const ThreadPool&) = delete;
    ThreadPool& operator=(const ThreadPool&) = delete;
    ~ThreadPool() override;

    using IThreadPool::Add;
    bool Add(std::list<std::unique_ptr<Runnable>> runnables, int priority) override;

    /// Waits for the work that has begun, and refuses more meanwhile. A later Add starts the threads again.
    void Stop() override;
    bool ManagesCurrentThread() const override;
    bool GetCallingThreadTaskPriority(int& priority) const override;

    unsigned Count() const;

    /// The framework object's pool, or null when there is no framework object.
    static ThreadPool* ExecutionThreadPool();
    static int ExecutionThreadsCount_throws();

private:
    struct Impl;
    std::unique_ptr<Impl> impl_;
};

}  // namespace Vyk
