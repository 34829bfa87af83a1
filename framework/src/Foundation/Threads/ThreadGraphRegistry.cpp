#include "Foundation/Threads/ThreadGraphRegistry.h"

#include "Foundation/Threads/Forks.h"

#include <algorithm>

namespace Vyk
{

ThreadGraphRegistry& ThreadGraphRegistry::Instance()
{
    static ThreadGraphRegistry& registry = *new ThreadGraphRegistry;
    return registry;
}

ThreadGraphRegistry::ThreadGraphRegistry()
{
    OnFork(this, [this] { new (this) ThreadGraphRegistry; });
}

void ThreadGraphRegistry::Register(Entry& entry)
{
    const std::lock_guard guard(mutex_);
    entries_.push_back(&entry);
}

void ThreadGraphRegistry::Unregister(Entry& entry)
{
    const std::lock_guard guard(mutex_);
    std::erase(entries_, &entry);
    UpdateMaximum();
}

void ThreadGraphRegistry::UpdatePriority(Entry& entry, int priority)
{
    const std::lock_guard guard(mutex_);
    entry.priority = priority;
    UpdateMaximum();
}

void ThreadGraphRegistry::UpdateMaximum()
{
    int maximum = INT_MIN;
    for (const Entry* entry : entries_)
        maximum = std::max(maximum, entry->priority);
    if (maximum == maxPriority_) return;
    maxPriority_ = maximum;
    for (Entry* entry : entries_)
        if (entry->priority == maximum) entry->wakeUp.Post(1);
}

}  // namespace Vyk
