#pragma once

#include <Vyk/Foundation/Threads/Semaphore.h>

#include <atomic>
#include <climits>
#include <mutex>
#include <vector>

namespace Vyk
{

/// The running graphs of the process. Only work as urgent as the most urgent of all may begin.
class ThreadGraphRegistry
{
public:
    /// What a run keeps here. Its caller waits on wakeUp.
    struct Entry
    {
        int priority = INT_MIN;
        VYKSemaphore wakeUp;
    };

    /// Never destroyed: graphs may run while the process ends.
    static ThreadGraphRegistry& Instance();

    void Register(Entry& entry);
    void Unregister(Entry& entry);

    /// Wakes the callers whose work may begin now.
    void UpdatePriority(Entry& entry, int priority);

    /// Priority of the most urgent work of all graphs.
    int MaxPriority() const { return maxPriority_; }

private:
    ThreadGraphRegistry();
    void UpdateMaximum();

    std::mutex mutex_;
    std::vector<Entry*> entries_;
    std::atomic<int> maxPriority_{INT_MIN};
};

}  // namespace Vyk
