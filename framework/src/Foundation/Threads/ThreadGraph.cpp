/*
 * Builds a graph of tasks with unique ids and keeps the state of its run. Changes to the graph
 * happen under one mutex, and each link is stored at both of its ends. Urgency flows backwards:
 * whatever a task depends on gets at least that task's priority, whether the link or the higher
 * priority comes first.
 */
#include <Vyk/Diagnostics/Recording/CallRecording.h>
#include <Vyk/Foundation/Threads/ThreadGraph.h>

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Threads/ThreadGraphImpl.h"

#include <algorithm>

namespace Vyk
{

namespace
{

// A finished graph must return to kReady before it can run again. An error is reached only by way
// of kFinishedOk, not straight from kRunning.
bool IsAllowed(ThreadGraphState from, ThreadGraphState to)
{
    using enum ThreadGraphState;
    switch (from)
    {
        case kReady: return to == kRunning;
        case kRunning: return to == kFinishedOk || to == kFinishedCancelled;
        case kFinishedOk: return to == kFinishedError || to == kReady;
        case kFinishedError:
        case kFinishedCancelled: return to == kReady;
    }
    return false;
}

// A forbidden transition is only logged; ChangeState carries it out all the same.
void AssertValidStateTransition(ThreadGraphState from, ThreadGraphState to)
{
    if (!IsAllowed(from, to))
        LogErrorFmt("{} - internal inconsistency: transition from state {} to {} is forbidden", VYK_FUNCTION,
                    from, to);
}

bool Contains(const ThreadGraphLinks& nodes, const ThreadGraphNode* node)
{
    return std::find(nodes.begin(), nodes.end(), node) != nodes.end();
}

// Either end can answer, so the shorter list is searched: with 200 successors on one side and 2
// predecessors on the other, only the 2 are compared.
bool AreLinked(const ThreadGraphNode& previous, const ThreadGraphNode& current)
{
    return previous.successors.size() < current.predecessors.size()
               ? Contains(previous.successors, &current)
               : Contains(current.predecessors, &previous);
}

}  // namespace

std::ostream& operator<<(std::ostream& stream, ThreadGraphState state)
{
    // The state's number is the index, so the names must stand in the order of the enumeration.
    constexpr const char* kNames[] = {"kReady", "kRunning", "kFinishedOk", "kFinishedError",
                                      "kFinishedCancelled"};
    return stream << kNames[static_cast<int>(state)];
}

// Raises a node and all that it waits for, and lowers none. In a chain A, B, C with priority 0
// throughout, raising C to 5 brings all three to 5. A predecessor already at 7 is passed over with
// everything before it, which is at 7 or more by the same rule.
void RaisePriority(ThreadGraphNode& node, int priority)
{
    if (node.priority >= priority) return;
    std::vector<ThreadGraphNode*> toRaise = {&node};
    while (!toRaise.empty())
    {
        ThreadGraphNode& next = *toRaise.back();
        toRaise.pop_back();
        // A node can be listed several times when paths meet again. The first visit raises it and
        // later ones stop here, which also ends the walk if links form a circle.
        if (next.priority >= priority) continue;
        next.priority = priority;
        toRaise.insert(toRaise.end(), next.predecessors.begin(), next.predecessors.end());
    }
}

ThreadGraphNode* ThreadGraph::Impl::Find(std::string_view id)
{
    const auto found = table->byId.find(id);
    return found == table->byId.end() ? nullptr : found->second;
}

void ThreadGraph::Impl::ChangeState(ThreadGraphState next)
{
    AssertValidStateTransition(state, next);
    state = next;
}

void ThreadGraph::Impl::Clear()
{
    // Nodes and index are replaced together, as the index points to the nodes.
    table = std::make_unique<ThreadGraphTable>();
    size = 0;
}

bool ThreadGraph::sequentialExecutionByDefault = false;

ThreadGraph::ThreadGraph() : impl_(std::make_unique<Impl>())
{
    const RecordScenarioTrace trace(this, ScenarioAction::FromThreadGraph::kConstructor, {});
}

ThreadGraph::~ThreadGraph()
{
    // An exception that left a destructor would end the process, so a failing recording is caught
    // here.
    CallAndLogExceptions("Vyk::ThreadGraph::~ThreadGraph", [this] {
        const RecordScenarioTrace trace(this, ScenarioAction::FromThreadGraph::kDestructor, {});
    });
}

bool ThreadGraph::AddTaskIfNotExist(const std::string& id, const Task& task)
{
    return AddTaskIfNotExist(id, task, 0, 1.0);
}

bool ThreadGraph::AddTaskIfNotExist(const std::string& id, const Task& task, int priority, double weight)
{
    if (id.empty()) return FailFmt("{}:: cannot add task with empty id", VYK_FUNCTION);
    const std::lock_guard guard(impl_->mutex);
    if (ThreadGraphNode* const existing = impl_->Find(id))
    {
        // The existing task keeps its function and weight; only its priority can change, and only
        // upwards. False thus means that nothing was added, not that something failed.
        RaisePriority(*existing, priority);
        return false;
    }
    ThreadGraphNode& node =
        impl_->table->nodes.emplace_back(ThreadGraphNode{id, task, priority, weight, {}, {}});
    // The index keeps the node's address, so the container must not move its elements as it grows.
    impl_->table->byId.emplace(node.id, &node);
    impl_->size = impl_->table->nodes.size();
    return true;
}

bool ThreadGraph::SetDependency(const std::string& previous, const std::string& current)
{
    if (current.empty())
        return FailFmt("{}: Cannot set dependency, identifier is empty (current = {})", VYK_FUNCTION,
                       current);
    // An empty predecessor means that there is none, which counts as success. The current id is
    // tested first, so two empty ids fail.
    if (previous.empty()) return true;

    const std::lock_guard guard(impl_->mutex);
    ThreadGraphNode* const previousNode = impl_->Find(previous);
    if (!previousNode)
        return FailFmt("{}: Previous task {} does not exist (current = {})", VYK_FUNCTION, previous, current);
    ThreadGraphNode* const currentNode = impl_->Find(current);
    if (!currentNode) return FailFmt("{}: Task {} does not exist", VYK_FUNCTION, current);
    // Setting the same link again succeeds and changes nothing.
    if (AreLinked(*previousNode, *currentNode)) return true;
    previousNode->successors.push_back(currentNode);
    // Reaches beyond the previous task to all of its own predecessors that are less urgent.
    RaisePriority(*previousNode, currentNode->priority);
    currentNode->predecessors.push_back(previousNode);
    return true;
}

bool ThreadGraph::HasTask(const std::string& id) const
{
    const std::lock_guard guard(impl_->mutex);
    return impl_->Find(id) != nullptr;
}

bool ThreadGraph::IsEmpty() const { return impl_->size == 0; }

bool ThreadGraph::HasBeenCancelled() const { return impl_->state == ThreadGraphState::kFinishedCancelled; }

}  // namespace Vyk
