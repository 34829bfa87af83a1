#include "Foundation/Threads/ThreadGraphExecution.h"

#include <Vyk/Foundation/FeatureToggles.h>
#include <Vyk/Foundation/Profiling/Profiling.h>
#include <Vyk/Foundation/Threads/ProgressBlock.h>
#include <Vyk/Foundation/Threads/ThreadPool.h>

#include "Foundation/Crash/SignalStack.h"
#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Profiling/ProfilingState.h"
#include "Foundation/Threads/PooledTask.h"
#include "Foundation/Threads/TaskScheduler.h"

#include <algorithm>
#include <chrono>
#include <future>
#include <sstream>
#include <system_error>
#include <thread>
#include <utility>

namespace Vyk
{

namespace
{

/// Enough for tasks that wait for devices or for each other.
constexpr int kThreads = 50;

/// How often the caller looks after its run: whether it was cancelled, and whether its threads are stuck.
constexpr std::chrono::milliseconds kLookInterval(10);

/// After so many looks without any change a caller inside a task no longer gives way to more urgent graphs:
/// they too may be waiting for a thread, or for that task.
constexpr int kPatience = 10;

int HardwareThreads()
{
    static const int count = static_cast<int>(std::thread::hardware_concurrency());
    return std::clamp(count, 1, kThreads);
}

thread_local constinit const RunningGraphTask* currentTask = nullptr;

bool UsesNewBackend() { return FeatureToggles::IsEnabled(FeatureToggles::Key::NewMultiThreadingBackend); }

/// With fewer threads when the system refuses so many.
IThreadPool& CreatePool()
{
    for (int count = kThreads;; count /= 2)
        try
        {
            return *new ThreadPool("ThreadGraph Pooled Thread", count);
        }
        catch (const std::system_error&)
        {
            if (count == 1) throw;
        }
}

/// Never destroyed: graphs may run while the process ends.
IThreadPool& Executor(bool newBackend)
{
    if (newBackend)
    {
        static IThreadPool& scheduler = *new Threading::TaskScheduler;
        return scheduler;
    }
    static IThreadPool& pool = CreatePool();
    return pool;
}

std::string DescribeLinks(const ThreadGraphNode& node)
{
    std::ostringstream text;
    text.imbue(std::locale::classic());
    text << &node;
    for (const ThreadGraphNode* successor : node.successors)
        text << ':' << successor;
    return text.str();
}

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

GraphTaskScope::GraphTaskScope(const RunningGraphTask* task) : outer_(std::exchange(currentTask, task)) {}

GraphTaskScope::~GraphTaskScope() { currentTask = outer_; }

class ThreadGraphExecution::Job : public Runnable
{
public:
    explicit Job(std::shared_ptr<ThreadGraphExecution> execution) : execution_(std::move(execution)) {}
    void Run() override { execution_->RunJob(); }

private:
    std::shared_ptr<ThreadGraphExecution> execution_;
};

ThreadGraphExecution::ThreadGraphExecution(const ThreadGraph& graph, ThreadGraphNodes& nodes,
                                           Progress& progress, bool sequential)
    : graph_(graph),
      progress_(progress),
      ranksGraphs_(!UsesNewBackend()),
      sequential_(sequential),
      isInside_(caller_ || CurrentPooledTask().pool),
      maxBranches_(sequential ? 1 : HardwareThreads())
{
    for (ThreadGraphNode& node : nodes)
    {
        totalWeight_ += node.weight;
        node.pendingPredecessors = node.predecessors.size();
        if (node.pendingPredecessors == 0) queue_.AddReadyNode(node);
    }
}

bool ThreadGraphExecution::Run()
{
    ThreadGraphRegistry::Instance().Register(entry_);
    PublishPriority();

    int quietLooks = 0;
    auto lastWithoutJob = std::chrono::steady_clock::now();
    while (true)
    {
        const bool cancelled = IsCancelled();
        std::optional<int> job;
        bool helps = false;
        {
            const std::lock_guard guard(mutex_);
            if (cancelled)
            {
                cancelled_ = true;
                queue_.ClearReadyNodes();
                PublishPriority();
            }
            if (queue_.IsIdle()) break;
            if (quietLooks > 0) AllowForStuckTasks();
            const auto now = std::chrono::steady_clock::now();
            if (!jobQueued_) lastWithoutJob = now;
            if (!isInside_) job = AskForThread();
            // A job waits for so long when all threads are busy. The caller cannot look while it helps.
            helps = isInside_ || now - lastWithoutJob >= kLookInterval;
            if (helps && !sequential_) maxBranches_ = kThreads;
        }
        if (!AddJob(job)) helps = true;
        if (helps && isInside_)
            RunBranch(quietLooks >= kPatience ? INT_MIN : Threshold());
        else if (helps)
            RunBranchApart();
        quietLooks = entry_.wakeUp.TimedWait(kLookInterval) ? 0 : quietLooks + 1;
    }
    ThreadGraphRegistry::Instance().Unregister(entry_);
    return !cancelled_;
}

std::string ThreadGraphExecution::DescribeQueue() const
{
    const std::lock_guard guard(mutex_);
    return fmt::format("queue size {} executing {}", queue_.ReadyCount(), queue_.ExecutingCount());
}

/// Also when the host's test throws, or the run would never end.
bool ThreadGraphExecution::IsCancelled() const
{
    return CallAndLogExceptions("Vyk::ThreadGraphExecution::IsCancelled",
                                [this] { return progress_.TestCancel(); })
        .value_or(true);
}

int ThreadGraphExecution::Threshold() const
{
    return ranksGraphs_ ? ThreadGraphRegistry::Instance().MaxPriority() : INT_MIN;
}

void ThreadGraphExecution::PublishPriority()
{
    readyPriority_ = queue_.ReadyPriority();
    const int priority = queue_.TopPriority();
    if (priority != entry_.priority) ThreadGraphRegistry::Instance().UpdatePriority(entry_, priority);
}

/// One thread for each of the processor's serves short tasks best. Those that end more seldom than the caller
/// looks may be waiting, so others run beside them.
void ThreadGraphExecution::AllowForStuckTasks()
{
    const int stuck = std::max(0, branches_ - finished_.exchange(0));
    if (!sequential_) maxBranches_ = std::clamp(HardwareThreads() + stuck, maxBranches_, kThreads);
}

/// The priority of a job to add when there is work for one more thread. That one will ask for the next, so
/// that short tasks don't wake threads which find nothing left.
std::optional<int> ThreadGraphExecution::AskForThread()
{
    if (jobQueued_ || branches_ >= maxBranches_ || !queue_.HasReadyNode(Threshold())) return {};
    jobQueued_ = true;
    return queue_.ReadyPriority();
}

bool ThreadGraphExecution::AddJob(std::optional<int> priority)
{
    if (!priority) return true;
    const auto add = [&] {
        return Executor(!ranksGraphs_).Add(std::make_unique<Job>(shared_from_this()), *priority);
    };
    if (CallAndLogExceptions("Vyk::ThreadGraphExecution::AddJob", add).value_or(false)) return true;
    const std::lock_guard guard(mutex_);
    jobQueued_ = false;
    return false;
}

void ThreadGraphExecution::RunJob()
{
    {
        const std::lock_guard guard(mutex_);
        jobQueued_ = false;
    }
    RunBranch(Threshold());
}

/// On a thread of its own, as tasks must not meet what the caller has set for itself, such as a scope that
/// records nothing.
void ThreadGraphExecution::RunBranchApart()
{
    std::future<void> branch;
    try
    {
        branch = std::async(std::launch::async, [this] {
            ProvideSignalStack();
            RunBranch(Threshold());
        });
    }
    catch (const std::system_error&)
    {
        return RunBranch(Threshold());
    }
    branch.get();
}

void ThreadGraphExecution::RunBranch(int threshold)
{
    std::unique_lock lock(mutex_);
    if (branches_ == maxBranches_) return;
    ++branches_;
    ThreadGraphNode* node = BeginNode(std::move(lock), threshold);
    while (node)
    {
        ExecuteNode(*node);
        ++finished_;
        if (IsCancelled()) cancelled_ = true;
        node = ChooseNext(*node);
    }
}

/// Begins the most urgent ready node, or ends the branch when there is none.
ThreadGraphNode* ThreadGraphExecution::BeginNode(std::unique_lock<std::mutex> lock, int threshold)
{
    if (cancelled_) queue_.ClearReadyNodes();
    ThreadGraphNode* const node = queue_.PopReadyNode(threshold);
    PublishPriority();
    if (!node)
    {
        --branches_;
        if (queue_.IsIdle()) entry_.wakeUp.Post(1);
        return nullptr;
    }
    const std::optional<int> job = AskForThread();
    lock.unlock();
    AddJob(job);
    return node;
}

ThreadGraphNode* ThreadGraphExecution::ChooseNext(const ThreadGraphNode& finished)
{
    const ThreadGraphLinks released = ReleaseSuccessors(finished);
    const int priority = finished.priority;
    // The usual case does without the lock: one takes the place of the other.
    if (released.size() == 1 && released[0]->priority == priority && readyPriority_ <= priority &&
        Threshold() <= priority)
        return released[0];

    std::unique_lock lock(mutex_);
    queue_.NodeFinishedExecution(finished);
    for (ThreadGraphNode* node : released)
        queue_.AddReadyNode(*node);
    PublishPriority();
    return BeginNode(std::move(lock), Threshold());
}

ThreadGraphLinks ThreadGraphExecution::ReleaseSuccessors(const ThreadGraphNode& node)
{
    ThreadGraphLinks released;
    if (cancelled_) return released;
    for (ThreadGraphNode* successor : node.successors)
        if (std::atomic_ref(successor->pendingPredecessors).fetch_sub(1) == 1) released.push_back(successor);
    return released;
}

void ThreadGraphExecution::ExecuteNode(const ThreadGraphNode& node)
{
    const RunningGraphTask task{&graph_, this, node.priority, caller_};
    const GraphTaskScope taskScope(&task);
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
}

}  // namespace Vyk
