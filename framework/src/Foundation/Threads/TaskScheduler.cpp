/*
 * Puts tasks into a shared priority queue and requests one run on the growing threads for each. A
 * run takes the most urgent task left at that moment, so runs and tasks are not paired. Stopping
 * empties the queue, and runs that begin later find nothing to do.
 */
#include "Foundation/Threads/TaskScheduler.h"

#include <Vyk/Foundation/Profiling/Profiling.h>

#include "Foundation/Threads/Forks.h"
#include "Foundation/Threads/GrowingThreads.h"
#include "Foundation/Threads/PooledTask.h"

#include <stdexcept>

#include <tbb/concurrent_priority_queue.h>

namespace Vyk::Threading
{

namespace
{

struct Task
{
    int profiledTaskId;
    int priority;
    std::unique_ptr<Runnable> runnable;
};

using SharedTask = std::shared_ptr<Task>;

struct LessUrgent
{
    bool operator()(const SharedTask& left, const SharedTask& right) const
    {
        // The queue pops its greatest element first, so a higher number runs earlier.
        return left->priority < right->priority;
    }
};

}  // namespace

struct TaskScheduler::Queue : tbb::concurrent_priority_queue<SharedTask, LessUrgent>
{
};

TaskScheduler::TaskScheduler() : queue_(std::make_shared<Queue>())
{
    // Builds a new object in the same place without destroying the old one, so the old queue is
    // neither emptied nor released here.
    OnFork(this, [this] { new (this) TaskScheduler; });
}

TaskScheduler::~TaskScheduler()
{
    // Comes first, so that a fork can no longer rebuild an object that is being taken down.
    ForgetOnFork(this);
    Stop();
}

bool TaskScheduler::Add(std::list<std::unique_ptr<Runnable>> runnables, int priority)
{
    // Read on the calling thread, so that tasks run under the profiled id of whoever added them.
    const int profiledTaskId = GetCurrentProfiledTaskId();
    GrowingThreads& threads = GrowingThreads::Instance();
    for (auto& runnable : runnables)
    {
        queue_->push(std::make_shared<Task>(Task{profiledTaskId, priority, std::move(runnable)}));
        // The run shares ownership of the queue, which it may look into after the scheduler is
        // gone.
        threads.Run([queue = queue_, this] {
            // Not necessarily the one that was pushed with it. None is left after Stop.
            SharedTask task;
            if (queue->try_pop(task))
                RunPooledTask({this, task->priority}, task->profiledTaskId, *task->runnable);
        });
    }
    return true;
}

void TaskScheduler::Stop()
{
    // Drops only tasks that no thread has taken; those already running are not waited for.
    for (SharedTask task; queue_->try_pop(task);)
        task.reset();
}

bool TaskScheduler::ManagesCurrentThread() const
{
    throw std::runtime_error("Trying to query for thread information in a task based model");
}

bool TaskScheduler::GetCallingThreadTaskPriority(int&) const
{
    throw std::runtime_error("Trying to query for thread information in a task based model");
}

}  // namespace Vyk::Threading
