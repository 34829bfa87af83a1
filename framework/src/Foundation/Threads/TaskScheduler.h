#pragma once

#include <Vyk/Foundation/Threads/ThreadPool.h>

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
    struct Queue;
    std::shared_ptr<Queue> queue_;  // also held by the tasks that are still to run
};

}  // namespace Vyk::Threading
