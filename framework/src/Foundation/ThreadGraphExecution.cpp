/*
 * Runs the nodes of a graph on a thread pool, each after all its predecessors have finished. Run()
 * hands out jobs, polls for cancellation and waits until the queue is idle. Each job runs a
 * branch, which takes ready nodes one after another, and each finished node may release its
 * successors. The queue, the counters and the cancelled flag are shared under mutex_, which is not
 * held while a task runs. Thresholds from the registry of graphs make branches leave less urgent
 * nodes alone.
 */
#include "Foundation/ThreadGraphExecution.h"

#include <Vyk/Foundation/FeatureToggles.h>
#include <Vyk/Foundation/Profiling.h>
#include <Vyk/Foundation/ProgressBlock.h>
#include <Vyk/Foundation/ThreadPool.h>

#include "Foundation/ExceptionBarrier.h"
#include "Foundation/FrameworkLog.h"
#include "Foundation/FunctionName.h"
#include "Foundation/ProfilingState.h"
#include "Foundation/TaskScheduler.h"

#include <algorithm>
#include <optional>
#include <sstream>
#include <utility>

namespace Vyk
{

namespace
{

/// Enough for tasks that wait for devices or for each other.
constexpr int kThreads = 50;

/// Each job that begins asks for more while there is work, so that short tasks wake no thread in vain.
constexpr int kJobsAhead = 2;

/// How late a run may notice that it was cancelled while all its threads are busy.
constexpr std::chrono::milliseconds kCancellationInterval(100);

// Points to an object on the stack of ExecuteNode, so it is valid only while that call runs.
thread_local constinit const RunningGraphTask* currentTask = nullptr;

bool UsesNewBackend() { return FeatureToggles::IsEnabled(FeatureToggles::Key::NewMultiThreadingBackend); }

// All executions share these pools, and each one is created when it is first asked for.
IThreadPool& Executor(bool newBackend)
{
    if (newBackend)
    {
        static Threading::TaskScheduler scheduler;
        return scheduler;
    }
    static ThreadPool pool("ThreadGraph Pooled Thread", kThreads);
    return pool;
}

std::string DescribeLinks(const ThreadGraphNode& node)
{
    std::ostringstream text;
    text << &node;
    for (const ThreadGraphNode* successor : node.successors)
        text << ':' << successor;
    return text.str();
}

// Lets nothing escape, so the bookkeeping after a failed task still takes place.
template <class Function>
void CallAndLogTaskExceptions(Function&& function)
{
    try
    {
        function();
    }
    catch (const std::exception& exception)
    {
        LogErrorFmt("Thread graph task execution raised an exception. Error message {}", exception.what());
    }
    catch (...)
    {
        LogErrorFmt("Thread graph task execution raised an exception");
    }
}

}  // namespace

const RunningGraphTask* CurrentGraphTask() { return currentTask; }

class ThreadGraphExecution::Job : public Runnable
{
public:
    // A job may begin after Run() has returned. It then finds no node and leaves; progress_, a
    // mere reference, is touched only with a node in hand.
    explicit Job(std::shared_ptr<ThreadGraphExecution> execution) : execution_(std::move(execution)) {}
    void Run() override { execution_->RunJob(); }

private:
    std::shared_ptr<ThreadGraphExecution> execution_;
};

ThreadGraphExecution::ThreadGraphExecution(const ThreadGraph& graph, std::deque<ThreadGraphNode>& nodes,
                                           Progress& progress, bool sequential)
    : graph_(graph),
      progress_(progress),
      executor_(Executor(UsesNewBackend())),
      ranksGraphs_(!UsesNewBackend()),
      maxBranches_(sequential ? 1 : kThreads)
{
    for (ThreadGraphNode& node : nodes)
    {
        // The total starts at 1, so weights of 3 and 4 get shares of 3/8 and 4/8, and a graph
        // without weight does not divide by zero.
        totalWeight_ += node.weight;
        node.pendingPredecessors = node.predecessors.size();
        if (node.pendingPredecessors == 0) queue_.AddReadyNode(node);
    }
}

bool ThreadGraphExecution::Run()
{
    ThreadGraphRegistry::Instance().Register(entry_);
    PublishPriority();

    // Inside a task of a graph this thread does its share: all others may be waiting for graphs like this
    // one.
    bool helps = currentTask != nullptr;
    bool woken = true;
    while (true)
    {
        const bool cancelled = progress_.TestCancel();
        NewJobs jobs;
        {
            const std::lock_guard guard(mutex_);
            if (cancelled)
            {
                cancelled_ = true;
                queue_.ClearReadyNodesBelow(Threshold());
            }
            if (queue_.IsIdle()) break;
            if (!helps) jobs = ChooseNewJobs();
        }
        // Runs outside the lock, because AddJobs takes mutex_ itself on failure. Once the pool
        // refuses jobs, this thread runs nodes itself for the rest of the run.
        if (!AddJobs(jobs)) helps = true;
        // More urgent graphs come first, unless they too wait for a thread.
        if (helps) RunBranch(woken ? Threshold() : INT_MIN);
        woken = entry_.wakeUp.TimedWait(kCancellationInterval);
    }
    ThreadGraphRegistry::Instance().Unregister(entry_);
    return !cancelled_;
}

std::string ThreadGraphExecution::DescribeQueue() const
{
    const std::lock_guard guard(mutex_);
    return fmt::format("queue size {} executing {}", queue_.ReadyCount(), queue_.ExecutingCount());
}

int ThreadGraphExecution::Threshold() const
{
    // INT_MIN holds no node back, for the backend where graphs are not ranked against each other.
    return ranksGraphs_ ? ThreadGraphRegistry::Instance().MaxPriority() : INT_MIN;
}

void ThreadGraphExecution::PublishPriority()
{
    const int priority = queue_.TopPriority();
    if (priority != entry_.priority) ThreadGraphRegistry::Instance().UpdatePriority(entry_, priority);
}

ThreadGraphExecution::NewJobs ThreadGraphExecution::ChooseNewJobs()
{
    if (!queue_.HasReadyNode(Threshold())) return {};
    const int wanted = std::min(kJobsAhead, static_cast<int>(queue_.ReadyCount()));
    // Needs mutex_. With 5 nodes ready, 49 of 50 branches busy and no job queued, this is min(2,
    // 1) - 0 = 1; with one job queued it is 0. The jobs count as queued before they are added, so
    // that no other thread asks for them again.
    const int count = std::max(0, std::min(wanted, maxBranches_ - branches_) - queuedJobs_);
    queuedJobs_ += count;
    return {count, queue_.TopPriority()};
}

bool ThreadGraphExecution::AddJobs(const NewJobs& jobs)
{
    if (jobs.count == 0) return true;
    const auto add = [&] {
        std::list<std::unique_ptr<Runnable>> runnables;
        for (int i = 0; i < jobs.count; ++i)
            runnables.push_back(std::make_unique<Job>(shared_from_this()));
        return executor_.Add(std::move(runnables), jobs.priority);
    };
    // An exception counts as a refusal, and the jobs counted in advance are taken back.
    if (CallAndLogExceptions(VYK_FUNCTION, add).value_or(false)) return true;
    const std::lock_guard guard(mutex_);
    queuedJobs_ -= jobs.count;
    return false;
}

void ThreadGraphExecution::RunJob()
{
    {
        const std::lock_guard guard(mutex_);
        --queuedJobs_;
    }
    RunBranch(Threshold());
}

void ThreadGraphExecution::RunBranch(int threshold)
{
    std::unique_lock lock(mutex_);
    // Nothing is lost by leaving, since the running branches go on taking nodes. A thread that
    // helps counts as a branch too, so a sequential run never has two tasks at once.
    if (branches_ == maxBranches_) return;
    ++branches_;
    while (ThreadGraphNode* const node = queue_.PopReadyNode(threshold))
    {
        // Asks for helpers before the task starts, so that other ready nodes need not wait for it
        // to end.
        const NewJobs jobs = ChooseNewJobs();
        lock.unlock();
        AddJobs(jobs);
        ExecuteNode(*node);
        const bool cancelled = progress_.TestCancel();
        lock.lock();
        // Must be set before FinishNode, which then releases no successors.
        if (cancelled) cancelled_ = true;
        FinishNode(*node);
        threshold = Threshold();
    }
    --branches_;
    // Run() may be waiting for just this, as nothing is left to run.
    if (queue_.IsIdle()) entry_.wakeUp.Post(1);
}

void ThreadGraphExecution::ExecuteNode(const ThreadGraphNode& node)
{
    const RunningGraphTask task{&graph_, this, node.priority};
    // Tasks nest when a task runs a graph of its own and its thread helps there, so the outer one
    // is kept and put back.
    const RunningGraphTask* const outer = std::exchange(currentTask, &task);
    // The inner guard covers the task alone, so its block and step are completed even when it
    // throws. The outer one covers the progress calls.
    CallAndLogTaskExceptions([&] {
        progress_.SetCurrentStep(node.id);
        ProgressBlock block(&progress_, node.id, node.weight / totalWeight_);
        CallAndLogTaskExceptions([&] {
            std::optional<ProfilingScope> scope;
            if (IsProfilingEnabled())
                scope.emplace(std::initializer_list<std::string_view>{"ThreadGraph", "Node", "Run", node.id,
                                                                      DescribeLinks(node)});
            node.task(block);
        });
        block.Complete();
        progress_.EndCurrentStep(node.id);
    });
    currentTask = outer;
}

void ThreadGraphExecution::FinishNode(const ThreadGraphNode& node)
{
    // Needs mutex_, which also guards the successors' counts: of two predecessors, the one that
    // finishes last queues the node. A task that threw releases its successors like any other,
    // since ExecuteNode keeps its exception.
    queue_.NodeFinishedExecution(node);
    if (!cancelled_)
        for (ThreadGraphNode* successor : node.successors)
            if (--successor->pendingPredecessors == 0) queue_.AddReadyNode(*successor);
    PublishPriority();
}

}  // namespace Vyk
