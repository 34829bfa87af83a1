#include <Vyk/Foundation/Profiling/Profiling.h>
#include <Vyk/Foundation/Threads/Semaphore.h>
#include <Vyk/Foundation/Threads/ThreadPool.h>

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Log/FileLog.h"
#include "Foundation/Threads/CallerDuty.h"
#include "Foundation/Threads/PooledTask.h"
#include "Foundation/Threads/ThreadGraphExecution.h"

#include <algorithm>
#include <atomic>
#include <limits>

namespace Vyk
{

namespace
{

constexpr int kHighestPriority = std::numeric_limits<int>::max();

/// The functions of one call of Process. Shared with its jobs, which may outlast the call in the queue.
class Batch
{
public:
    Batch(std::vector<std::function<bool()>>&& functions, std::size_t jobs)
        : functions_(std::move(functions)), size_(functions_.size()), jobs_(jobs)
    {
    }

    /// Runs the next function that nobody has begun. True when there are more.
    bool RunNext()
    {
        const std::size_t index = next_++;
        if (index >= size_) return false;
        {
            const GraphTaskScope graphScope(graphTask_);
            const FileLogScope logScope(fileCall_);
            if (!CallAndLogExceptions("ThreadPool::Process::job", functions_[index]).value_or(false))
                succeeded_ = false;
        }
        Finish(1);
        return next_ < size_;
    }

    /// What no job will run any more has failed.
    void EndJob()
    {
        if (--jobs_ == 0) DiscardRest();
    }

    void DiscardRest()
    {
        const std::size_t begun = next_.exchange(size_);
        if (begun >= size_) return;
        succeeded_ = false;
        Finish(size_ - begun);
    }

    bool Wait()
    {
        CallerDuty::DoUntil(allFinished_);
        functions_.clear();
        return succeeded_;
    }

private:
    void Finish(std::size_t count)
    {
        if (finished_.fetch_add(count) + count == size_) allFinished_.Post(1);
    }

    std::vector<std::function<bool()>> functions_;
    const std::size_t size_;

    /// It waits for the functions, so a graph that they run is as urgent, and must not be its own.
    const RunningGraphTask* const graphTask_ = CurrentGraphTask();
    FileLogScope::Call* const fileCall_ = FileLogScope::CurrentCall();
    std::atomic<std::size_t> jobs_;
    std::atomic<std::size_t> next_{0};
    std::atomic<std::size_t> finished_{0};
    std::atomic<bool> succeeded_{true};
    VYKSemaphore allFinished_;
};

/// Runs one function at a time, so that more urgent work comes between them.
class BatchJob : public Runnable
{
public:
    explicit BatchJob(const std::shared_ptr<Batch>& batch) : batch_(batch) {}
    ~BatchJob() override { batch_->EndJob(); }

    void Run() override
    {
        if (batch_->RunNext()) AskToRunAgain();
    }

private:
    std::shared_ptr<Batch> batch_;
};

/// The caller waits for all functions; if it helps, it runs some of them itself.
bool RunBatch(IThreadPool& pool, std::vector<std::function<bool()>> functions, int priority, std::size_t jobs,
              bool helps)
{
    const ProfilingScope scope({"ThreadPool", "Process"});
    const auto batch = std::make_shared<Batch>(std::move(functions), jobs + helps);
    std::list<std::unique_ptr<Runnable>> runnables;
    for (std::size_t i = 0; i < jobs; ++i)
        runnables.push_back(std::make_unique<BatchJob>(batch));
    try
    {
        if (jobs > 0 && !pool.Add(std::move(runnables), priority) && !helps) batch->DiscardRest();
    }
    catch (...)
    {
        // Jobs that were queued all the same must not reach what the caller is about to leave.
        batch->DiscardRest();
        batch->Wait();
        throw;
    }
    if (helps)
    {
        BatchJob job(batch);
        while (RunPooledTask({&pool, priority}, GetCurrentProfiledTaskId(), job))
            continue;
    }
    return batch->Wait();
}

std::size_t CountUsefulThreads(const IThreadPool& pool, std::size_t functionCount)
{
    const auto* const threads = dynamic_cast<const ThreadPool*>(&pool);
    return threads ? std::min<std::size_t>(threads->Count(), functionCount) : functionCount;
}

}  // namespace

bool ProcessWithCaller(IThreadPool& pool, std::vector<std::function<bool()>> functions)
{
    if (functions.empty()) return true;
    const std::size_t others = CountUsefulThreads(pool, functions.size()) - 1;
    return RunBatch(pool, std::move(functions), kHighestPriority, others, true);
}

IThreadPool::~IThreadPool() = default;

bool IThreadPool::Add(std::unique_ptr<Runnable> runnable, int priority)
{
    std::list<std::unique_ptr<Runnable>> runnables;
    runnables.push_back(std::move(runnable));
    return Add(std::move(runnables), priority);
}

bool IThreadPool::AddHighestPriority(std::list<std::unique_ptr<Runnable>> runnables)
{
    return Add(std::move(runnables), kHighestPriority);
}

bool IThreadPool::AddHighestPriority(std::unique_ptr<Runnable> runnable)
{
    return Add(std::move(runnable), kHighestPriority);
}

bool IThreadPool::Process(std::vector<std::function<bool()>> functions, int priority)
{
    if (functions.empty()) return true;
    // This pool's threads may all be waiting for the task that calls, so a task does its share.
    const bool helps = CurrentPooledTask().pool || CurrentGraphTask();
    const std::size_t jobs = CountUsefulThreads(*this, functions.size());
    return RunBatch(*this, std::move(functions), priority, jobs, helps);
}

bool IThreadPool::Process(std::list<std::unique_ptr<Runnable>> runnables, int priority)
{
    std::vector<std::function<bool()>> functions;
    functions.reserve(runnables.size());
    for (const auto& runnable : runnables)
        functions.emplace_back([work = runnable.get()] {
            work->Run();
            return true;
        });
    return Process(std::move(functions), priority);
}

bool IThreadPool::ProcessHighestPriority(std::vector<std::function<bool()>> functions)
{
    return Process(std::move(functions), kHighestPriority);
}

bool IThreadPool::ProcessHighestPriority(std::list<std::unique_ptr<Runnable>> runnables)
{
    return Process(std::move(runnables), kHighestPriority);
}

}  // namespace Vyk
