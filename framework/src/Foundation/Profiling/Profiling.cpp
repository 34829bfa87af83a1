/*
 * Collects profiling events in one list per thread and hands out copies of them. A thread enters
 * the store at its first use and from then on appends to its own list under its own mutex, so
 * recording threads do not wait for each other. Clearing and copying lock the store first and then
 * one thread at a time; recording holds just one of these locks at once. Scopes nest through
 * currentTaskId, which each scope replaces when it opens and puts back when it ends.
 */
#include <Vyk/Foundation/Profiling/Profiling.h>
#include <Vyk/Foundation/Profiling/ProfilingEvents.h>
#include <Vyk/Foundation/System/Timing.h>

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Profiling/ProfilingState.h"
#include "Foundation/Threads/Forks.h"

#include <atomic>
#include <mutex>
#include <tuple>
#include <utility>

namespace Vyk
{

namespace
{

// Initialized at compile time, so static objects of other files can use it before main.
constinit std::atomic<bool> enabled{false};
// Incremented before use, so ids begin at 1 and 0 is free to mean that there is no scope or no
// allocation.
constinit std::atomic<int> lastEventId{0};

// Stays in the store after its thread has ended, so the events of finished threads can still be
// reported.
struct ThreadData
{
    explicit ThreadData(int threadIndex) : index(threadIndex) {}

    const int index;
    int currentTaskId = 0;  // used by its own thread only
    std::mutex mutex;       // the owner appends while others clear and copy
    std::vector<std::shared_ptr<const ProfilingEvent>> events;
};

struct Store
{
    Store() { LockOnFork(mutex); }

    const std::uint64_t startClock = HighPrecisionClock();
    std::mutex mutex;
    // Held by pointer because each thread keeps the address of its entry while this vector grows.
    std::vector<std::unique_ptr<ThreadData>> threads;
};

/// Never destroyed: threads may record while the process ends.
Store& TheStore()
{
    static Store* const store = new Store;
    return *store;
}

ThreadData& CurrentThread()
{
    // A plain pointer has no destructor, so it stays usable while other thread-local objects of an
    // ending thread are destroyed.
    thread_local ThreadData* data = nullptr;
    if (!data)
    {
        Store& store = TheStore();
        const std::lock_guard guard(store.mutex);
        // Entries are not erased, so the position is a lasting number for the thread.
        const int index = static_cast<int>(store.threads.size());
        data = store.threads.emplace_back(std::make_unique<ThreadData>(index)).get();
    }
    return *data;
}

template <class Event, class... Arguments>
int Record(ThreadData& thread, Arguments&&... arguments)
{
    // Built before the lock is taken, so the mutex is held just for the append. The store exists
    // already, as it gave out this thread's entry, so startClock was read earlier than this time.
    auto event = std::make_shared<const Event>(HighPrecisionClock() - TheStore().startClock,
                                               std::forward<Arguments>(arguments)...);
    const int id = event->Id();
    const std::lock_guard guard(thread.mutex);
    thread.events.push_back(std::move(event));
    return id;
}

/// Answers the id of the new scope and the one it takes the place of.
std::pair<int, int> OpenScope(int parentId, LinkKind link, std::vector<std::string>&& labels)
{
    ThreadData& thread = CurrentThread();
    const int id = Record<StartScopeEvent>(thread, parentId, link, std::move(labels));
    // If task 5 was current and the new scope is 9, this answers {9, 5} and leaves 9 as the
    // current task. Recording comes first, so if it throws the current task is unchanged.
    return {id, std::exchange(thread.currentTaskId, id)};
}

// The views may point to strings that end with the caller's expression, while events outlive it.
std::vector<std::string> Copy(std::initializer_list<std::string_view> labels)
{
    return {labels.begin(), labels.end()};
}

}  // namespace

const char* ToString(ProfilingStep step)
{
    switch (step)
    {
        case ProfilingStep::AlgorithmExecutionStarts: return "AlgorithmExecutionStarts";
        case ProfilingStep::AlgorithmExecutionStops: return "AlgorithmExecutionStops";
        case ProfilingStep::ComputeInputROI: return "ComputeInputROI";
        case ProfilingStep::CreateCopySubImageSync: return "CreateCopySubImageSync";
        case ProfilingStep::Execute: return "Execute";
        case ProfilingStep::CreateMultiVYKImageLocal: return "CreateMultiVYKImageLocal";
        case ProfilingStep::Paste: return "Paste";
        case ProfilingStep::CreateMultiVYKImageWriteView: return "CreateMultiVYKImageWriteView";
        case ProfilingStep::CreateOutput: return "CreateOutput";
        case ProfilingStep::ExecuteFullImage: return "ExecuteFullImage";
    }
    return "";
}

// Relaxed order is enough, as no other data is published through the flag; the events have their
// mutexes.
bool IsProfilingEnabled() { return enabled.load(std::memory_order_relaxed); }

void StartProfiling() { enabled = true; }
void StopProfiling() { enabled = false; }

// Empties the lists but keeps the entries, to which running threads hold pointers. A scope that is
// open now will later record an end whose start is gone.
void ClearProfilingEvents()
{
    Store& store = TheStore();
    const std::lock_guard guard(store.mutex);
    for (const auto& thread : store.threads)
    {
        const std::lock_guard threadGuard(thread->mutex);
        thread->events.clear();
    }
}

// Copies the pointers and not the events, which are const and can therefore be shared with the
// caller. Threads without events get an empty list.
ProfilingEvents GetProfilingEvents()
{
    Store& store = TheStore();
    const std::lock_guard guard(store.mutex);
    ProfilingEvents events;
    for (const auto& thread : store.threads)
    {
        const std::lock_guard threadGuard(thread->mutex);
        events.emplace(thread->index, thread->events);
    }
    return events;
}

int GetCurrentProfiledTaskId() { return CurrentThread().currentTaskId; }

ProfilingScope::ProfilingScope(std::initializer_list<std::string_view> labels)
{
    const int parentId = GetCurrentProfiledTaskId();
    if (IsProfilingEnabled())
        std::tie(id_, previousTaskId_) = OpenScope(parentId, LinkKind::CurrentTask, Copy(labels));
}

ProfilingScope::ProfilingScope(std::vector<std::string>&& labels)
{
    const int parentId = GetCurrentProfiledTaskId();
    if (IsProfilingEnabled())
        std::tie(id_, previousTaskId_) = OpenScope(parentId, LinkKind::CurrentTask, std::move(labels));
}

// The given parent can belong to another thread. On this thread the scope still becomes the
// current task and later restores the former one.
ProfilingScope::ProfilingScope(int parentId, std::initializer_list<std::string_view> labels)
{
    if (IsProfilingEnabled())
        std::tie(id_, previousTaskId_) = OpenScope(parentId, LinkKind::ExplicitParent, Copy(labels));
}

ProfilingScope::ProfilingScope(int parentId, std::vector<std::string>&& labels)
{
    if (IsProfilingEnabled())
        std::tie(id_, previousTaskId_) = OpenScope(parentId, LinkKind::ExplicitParent, std::move(labels));
}

ProfilingScope::~ProfilingScope()
{
    // Nothing was opened. Otherwise the end is recorded even if profiling has been stopped since,
    // so that the scope is closed.
    if (id_ == 0) return;
    ThreadData& thread = CurrentThread();
    // Done before recording, which may fail, so that the nesting of this thread stays right in any
    // case.
    thread.currentTaskId = previousTaskId_;
    CallAndLogExceptions("Vyk::ProfilingScope::~ProfilingScope", [&] { Record<EndScopeEvent>(thread, id_); });
}

int RecordImageAllocation(const Size& size, SampleType type, SampleLayout layout, std::uint64_t bytes,
                          const std::vector<std::string>& labels)
{
    // The 0 tells RecordImageDeallocation to skip the release as well.
    if (!IsProfilingEnabled()) return 0;
    ThreadData& thread = CurrentThread();
    return Record<ImageAllocationEvent>(thread, thread.currentTaskId, size, type, layout, bytes, labels);
}

void RecordImageDeallocation(int allocationId)
{
    if (allocationId == 0 || !IsProfilingEnabled()) return;
    // Images end in destructors.
    CallAndLogExceptions("Vyk::RecordImageDeallocation", [&] {
        ThreadData& thread = CurrentThread();
        Record<ImageDeallocationEvent>(thread, thread.currentTaskId, allocationId);
    });
}

// The atomic increment keeps ids unique across threads. Their order need not be that of the clock
// times, since the clock was read before.
ProfilingEvent::ProfilingEvent(std::uint64_t clockTime, int taskId)
    : id_(++lastEventId), clockTime_(clockTime), taskId_(taskId)
{
}

ProfilingEvent::~ProfilingEvent() = default;

// For a start event the task id is the parent, while an end event carries the id of the scope it
// ends.
StartScopeEvent::StartScopeEvent(std::uint64_t clockTime, int parentId, LinkKind link,
                                 std::vector<std::string>&& labels)
    : ProfilingEvent(clockTime, parentId), link_(link), labels_(std::move(labels))
{
}

ImageAllocationEvent::ImageAllocationEvent(std::uint64_t clockTime, int taskId, const Size& size,
                                           SampleType type, SampleLayout layout, std::uint64_t bytes,
                                           const std::vector<std::string>& labels)
    : ProfilingEvent(clockTime, taskId),
      size_(size),
      type_(type),
      layout_(layout),
      bytes_(bytes),
      labels_(labels)
{
}

}  // namespace Vyk
