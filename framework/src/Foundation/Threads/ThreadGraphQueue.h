#pragma once

#include "Foundation/Threads/ThreadGraphNode.h"

#include <cstddef>
#include <vector>

namespace Vyk
{

/// The tasks of a run that may begin and those that have begun. Its owner locks it.
class ThreadGraphQueue
{
public:
    void AddReadyNode(ThreadGraphNode& node);

    /// Begins the most urgent ready node, when it is at least so urgent.
    ThreadGraphNode* PopReadyNode(int threshold);
    bool HasReadyNode(int threshold) const;
    void NodeFinishedExecution(const ThreadGraphNode& node);

    void ClearReadyNodes() { ready_.clear(); }

    bool IsIdle() const { return ready_.empty() && executing_.empty(); }

    /// Priority of the most urgent ready node, and of all work; INT_MIN when there is none.
    int ReadyPriority() const;
    int TopPriority() const;
    std::size_t ReadyCount() const { return ready_.size(); }
    std::size_t ExecutingCount() const { return executing_.size(); }

private:
    std::vector<ThreadGraphNode*> ready_;  // a heap, the most urgent first
    std::vector<int> executing_;           // priorities
};

}  // namespace Vyk
