#include <Vyk/Foundation/Profiling.h>
#include <Vyk/Foundation/ThreadPool.h>
#include <Vyk/Foundation/WaitableCounter.h>

#include "Foundation/ExceptionBarrier.h"
#include "Foundation/PooledTask.h"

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
    explicit Batch(std::vector<std::function<bool()>>&& functions)
        : functions_(std::move(functions)), taken_(functions_.size()), unfinished_(functions_.size())
    {
    }

    /// Runs a function unless somebody has taken it already.
    void Run(std::size_t index)
    {
        if (taken_[index].exchange(true)) return;
        Finish(CallAndLogExceptions("ThreadPool::Process::job", functions_[index]).value_or(false));
    }

    /// Counts a function that nobody has taken as failed.
    void Discard(std::size_t index)
    {
        if (!taken_[index].exchange(true)) Finish(false);
    }

    void DiscardAll()
    {
        for (std::size_t i = 0; i < taken_.size(); ++i)
            Discard(i);
    }

    bool Wait()
    {
        finished_.Wait(1);
        functions_.clear();
        return succeeded_;
    }

private:
    void Finish(bool success)
    {
        if (!success) succeeded_ = false;
        if (--unfinished_ == 0) finished_.Inc();
    }

    std::vector<std::function<bool()>> functions_;
    std::vector<std::atomic<bool>> taken_;
    std::atomic<std::size_t> unfinished_;
    std::atomic<bool> succeeded_{true};
    WaitableCounter finished_;
};

class BatchJob : public Runnable
{
public:
    BatchJob(const std::shared_ptr<Batch>& batch, std::size_t index) : batch_(batch), index_(index) {}
    ~BatchJob() override { batch_->Discard(index_); }

    void Run() override { batch_->Run(index_); }

private:
    std::shared_ptr<Batch> batch_;
    std::size_t index_;
};

}  // namespace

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
    const ProfilingScope scope({"ThreadPool", "Process"});
    if (functions.empty()) return true;

    const std::size_t count = functions.size();
    const auto batch = std::make_shared<Batch>(std::move(functions));
    std::list<std::unique_ptr<Runnable>> jobs;
    for (std::size_t i = 0; i < count; ++i)
        jobs.push_back(std::make_unique<BatchJob>(batch, i));
    try
    {
        if (!Add(std::move(jobs), priority)) batch->DiscardAll();
    }
    catch (...)
    {
        // Jobs that were queued all the same must not reach what the caller is about to leave.
        batch->DiscardAll();
        batch->Wait();
        throw;
    }

    // On a thread of this pool the others may all be waiting like this one: it does what they have not begun.
    if (CurrentPooledTask().pool == this)
        for (std::size_t i = 0; i < count; ++i)
        {
            BatchJob job(batch, i);
            RunPooledTask({this, priority}, GetCurrentProfiledTaskId(), job);
        }
    return batch->Wait();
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
