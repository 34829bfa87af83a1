#pragma once

#include "Foundation/ThreadGraphQueue.h"
#include "Foundation/ThreadGraphRegistry.h"

#include <deque>
#include <memory>
#include <mutex>
#include <string>

namespace Vyk
{

class IThreadPool;
class ThreadGraphExecution;

/// The task of a graph that a thread runs.
struct RunningGraphTask
{
    const ThreadGraph* graph;
    const ThreadGraphExecution* execution;
    int priority;
};

/// Null when the calling thread runs none.
const RunningGraphTask* CurrentGraphTask();

/// Runs the nodes of a graph once. Its jobs share it, since the last of them may begin when all is done.
class ThreadGraphExecution : public std::enable_shared_from_this<ThreadGraphExecution>
{
public:
    ThreadGraphExecution(const ThreadGraph& graph, std::deque<ThreadGraphNode>& nodes, Progress& progress,
                         bool sequential);

    /// Returns when nothing runs and nothing can begin any more. False when cancelled.
    bool Run();

    /// For messages.
    std::string DescribeQueue() const;

private:
    class Job;

    struct NewJobs
    {
        int count = 0;
        int priority = 0;
    };

    int Threshold() const;
    void PublishPriority();
    NewJobs ChooseNewJobs();
    bool AddJobs(const NewJobs& jobs);
    void RunJob();
    void RunBranch(int threshold);
    void ExecuteNode(const ThreadGraphNode& node);
    void FinishNode(const ThreadGraphNode& node);

    const ThreadGraph& graph_;
    Progress& progress_;
    IThreadPool& executor_;
    const bool ranksGraphs_;
    const int maxBranches_;
    double totalWeight_ = 1.0;

    mutable std::mutex mutex_;
    ThreadGraphQueue queue_;
    int branches_ = 0;    // threads that run nodes, one after another
    int queuedJobs_ = 0;  // that no thread has begun
    bool cancelled_ = false;
    ThreadGraphRegistry::Entry entry_;
};

}  // namespace Vyk
