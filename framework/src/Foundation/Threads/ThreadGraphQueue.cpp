#include "Foundation/Threads/ThreadGraphQueue.h"

#include <algorithm>
#include <climits>

namespace Vyk
{

namespace
{

bool IsLessUrgent(const ThreadGraphNode* left, const ThreadGraphNode* right)
{
    return left->priority < right->priority;
}

}  // namespace

void ThreadGraphQueue::AddReadyNode(ThreadGraphNode& node)
{
    ready_.push_back(&node);
    std::push_heap(ready_.begin(), ready_.end(), IsLessUrgent);
}

bool ThreadGraphQueue::HasReadyNode(int threshold) const
{
    return !ready_.empty() && ready_.front()->priority >= threshold;
}

ThreadGraphNode* ThreadGraphQueue::PopReadyNode(int threshold)
{
    if (!HasReadyNode(threshold)) return nullptr;
    std::pop_heap(ready_.begin(), ready_.end(), IsLessUrgent);
    ThreadGraphNode* const node = ready_.back();
    ready_.pop_back();
    executing_.push_back(node->priority);
    return node;
}

void ThreadGraphQueue::NodeFinishedExecution(const ThreadGraphNode& node)
{
    const auto found = std::find(executing_.begin(), executing_.end(), node.priority);
    *found = executing_.back();
    executing_.pop_back();
}

int ThreadGraphQueue::ReadyPriority() const { return ready_.empty() ? INT_MIN : ready_.front()->priority; }

int ThreadGraphQueue::TopPriority() const
{
    int top = ReadyPriority();
    for (const int priority : executing_)
        top = std::max(top, priority);
    return top;
}

}  // namespace Vyk
