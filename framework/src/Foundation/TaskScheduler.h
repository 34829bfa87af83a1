#pragma once

#include <Vyk/Foundation/ThreadPool.h>

namespace Vyk::Threading
{

/// Runs each task on a thread of its own choosing: the number of threads grows while tasks wait for others.
class TaskScheduler : public IThreadPool
{
public:
    TaskScheduler();
    ~TaskScheduler() override;

    using IThreadPool::Add;
    bool Add(std::list<std::unique_ptr<Runnable>> runnables, int priority) override;
    void Stop() override;

    /// Both throw: a task has no fixed thread.
    bool ManagesCurrentThread() const override;
    bool GetCallingThreadTaskPriority(int& priority) const override;

private:
    struct Shared;
    std::shared_ptr<Shared> shared_;
};

}  // namespace Vyk::Threading
