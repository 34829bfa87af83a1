#pragma once

#include "Foundation/Threads/ThreadGraphQueue.h"
#include "Foundation/Threads/ThreadGraphRegistry.h"

#include <atomic>
#include <climits>
#include <memory>
#include <mutex>
#include <optional>
#include <string>

namespace Vyk
{

class ThreadGraphExecution;

/// The task of a graph that a thread runs.
struct RunningGraphTask
{
    const ThreadGraph* graph;
    const ThreadGraphExecution* execution;
    int priority;
    const RunningGraphTask* caller;  ///< that runs the graph; null outside of any
};

/// The innermost one that the calling thread works for; null when there is none.
const RunningGraphTask* CurrentGraphTask();

/// While it lives, the calling thread works for the task, which may be null.
class GraphTaskScope
{
public:
    explicit GraphTaskScope(const RunningGraphTask* task);
    GraphTaskScope(const GraphTaskScope&) = delete;
    GraphTaskScope& operator=(const GraphTaskScope&) = delete;
    ~GraphTaskScope();

private:
    const RunningGraphTask* outer_;
};

/// Runs the nodes of a graph once. Its jobs share it, since the last of them may begin when all is done.
class ThreadGraphExecution : public std::enable_shared_from_this<ThreadGraphExecution>
{
public:
    ThreadGraphExecution(const ThreadGraph& graph, ThreadGraphNodes& nodes, Progress& progress,
                         bool sequential);

    /// Returns when nothing runs and nothing can begin any more. False when cancelled.
    bool Run();

    /// For messages.
    std::string DescribeQueue() const;

private:
    class Job;

    bool IsCancelled() const;
    int Threshold() const;
    void PublishPriority();
    void AllowForStuckTasks();
    std::optional<int> AskForThread();
    bool AddJob(std::optional<int> priority);
    void RunJob();
    void RunBranchApart();
    void RunBranch(int threshold);
    void ExecuteNode(const ThreadGraphNode& node);
    ThreadGraphLinks ReleaseSuccessors(const ThreadGraphNode& node);
    ThreadGraphNode* ChooseNext(const ThreadGraphNode& finished);
    ThreadGraphNode* BeginNode(std::unique_lock<std::mutex> lock, int threshold);

    const ThreadGraph& graph_;
    const RunningGraphTask* const caller_ = CurrentGraphTask();
    Progress& progress_;
    const bool ranksGraphs_;
    const bool sequential_;
    const bool isInside_;  // the caller runs nodes too, since a pool's threads may all wait for such runs
    double totalWeight_ = 1.0;

    mutable std::mutex mutex_;
    ThreadGraphQueue queue_;
    int maxBranches_;
    int branches_ = 0;                         // threads that run nodes, one after another
    bool jobQueued_ = false;                   // that no thread has begun
    std::atomic<int> readyPriority_{INT_MIN};  // of the most urgent ready node
    std::atomic<int> finished_{0};             // nodes since the caller last looked
    std::atomic<bool> cancelled_{false};
    ThreadGraphRegistry::Entry entry_;
};

}  // namespace Vyk
