#include <Vyk/Diagnostics/Recording/CallRecording.h>
#include <Vyk/Foundation/FeatureToggles.h>
#include <Vyk/Foundation/Profiling/ActivityScopes.h>
#include <Vyk/Foundation/Threads/Progress.h>
#include <Vyk/Foundation/Threads/ThreadGraph.h>

#include "Foundation/Files/SystemPath.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Threads/ThreadGraphExecution.h"
#include "Foundation/Threads/ThreadGraphImpl.h"

#include <fstream>

namespace Vyk
{

namespace
{

constexpr const char* kCompleted = "ThreadGraph[shared].Completed";

bool IsWaiting(const ThreadGraphNode& node) { return node.pendingPredecessors > 0; }

void LogNodesThatWaitForEachOther(const ThreadGraphNodes& nodes)
{
    for (const ThreadGraphNode& node : nodes)
        for (const ThreadGraphNode* predecessor : node.predecessors)
            if (IsWaiting(*predecessor))
                LogErrorFmt("--- deadlock for node {} it's ancestor is also waiting {}", node.id,
                            predecessor->id);
}

}  // namespace

void ThreadGraph::Impl::LogStateOnError(const std::string& message,
                                        const ThreadGraphExecution& execution) const
{
    LogErrorFmt("{}::{}:: state (ERROR): priority queue info: \"{}\", TG state {}, nodes graph size {}",
                "Vyk::ThreadGraph::LogStateOnError", message, execution.DescribeQueue(), state.load(),
                size.load());
}

bool ThreadGraph::IsRunningCurrentThread()
{
    return CurrentGraphTask() && !FeatureToggles::IsEnabled(FeatureToggles::Key::NewMultiThreadingBackend);
}

bool ThreadGraph::Run(Progress& progress, const std::string& name)
{
    const bool sequential = sequentialExecutionByDefault && !parallelExecution;
    const ThreadGraphProfilingScope scope("Run", sequential);
    const RecordScenarioTrace runTrace(this, ScenarioAction::FromThreadGraph::kRun, {});
    if (progress.ProgressValue() > 1e-6) return FailFmt("Recycling progress is not permitted");
    const RunningGraphTask* const outer = CurrentGraphTask();
    for (const RunningGraphTask* task = outer; task; task = task->caller)
        if (task->graph == this)
        {
            impl_->LogStateOnError("Cannot run graph that is already running.", *task->execution);
            return false;
        }

    const std::lock_guard guard(impl_->mutex);
    if (impl_->table->nodes.empty()) return FailFmt("ThreadGraph is empty!");
    // No less urgent than the task that waits for it.
    if (outer)
        for (ThreadGraphNode& node : impl_->table->nodes)
            RaisePriority(node, outer->priority);
    if (!name.empty())
    {
        std::ofstream file(SystemPath(name + "_ThreadGraph.dot"));
        file.imbue(std::locale::classic());
        file << *this;
    }

    if (impl_->state != ThreadGraphState::kReady) impl_->ChangeState(ThreadGraphState::kReady);
    impl_->ChangeState(ThreadGraphState::kRunning);
    const auto execution =
        std::make_shared<ThreadGraphExecution>(*this, impl_->table->nodes, progress, sequential);
    if (execution->Run())
    {
        impl_->ChangeState(ThreadGraphState::kFinishedOk);
    }
    else
    {
        impl_->ChangeState(ThreadGraphState::kFinishedCancelled);
        const RecordScenarioTrace cancelledTrace(this, ScenarioAction::FromThreadGraph::kCancelled, {});
    }

    const auto& nodes = impl_->table->nodes;
    if (impl_->state == ThreadGraphState::kFinishedOk && std::any_of(nodes.begin(), nodes.end(), IsWaiting))
    {
        impl_->ChangeState(ThreadGraphState::kFinishedError);
        impl_->LogStateOnError(
            "Internal inconsistency - potential deadlock - some nodes did not finish execution", *execution);
        LogNodesThatWaitForEachOther(nodes);
    }
    impl_->Clear();

    progress.SetCurrentStep(kCompleted);
    const RecordScenarioTrace completedTrace(this, ScenarioAction::FromThreadGraph::kCompletedRun, {});
    if (impl_->state != ThreadGraphState::kFinishedOk) return false;
    progress.Complete();
    progress.EndCurrentStep(kCompleted);
    return true;
}

}  // namespace Vyk
