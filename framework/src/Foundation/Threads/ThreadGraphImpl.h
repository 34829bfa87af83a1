#pragma once

#include "Foundation/Threads/ThreadGraphNode.h"

#include <atomic>
#include <iosfwd>
#include <mutex>
#include <string_view>
#include <unordered_map>

namespace Vyk
{

class ThreadGraphExecution;

enum class ThreadGraphState : int
{
    kReady = 0,
    kRunning = 1,
    kFinishedOk = 2,
    kFinishedError = 3,
    kFinishedCancelled = 4,
};

std::ostream& operator<<(std::ostream& stream, ThreadGraphState state);

/// The tasks in the order of their addition, and by name. Their memory is freed at once.
struct ThreadGraphTable
{
    std::pmr::monotonic_buffer_resource memory;
    ThreadGraphNodes nodes{&memory};
    std::pmr::unordered_map<std::string_view, ThreadGraphNode*> byId{
        &memory};  // the keys are the nodes' own texts
};

struct ThreadGraph::Impl
{
    ThreadGraphNode* Find(std::string_view id);
    void ChangeState(ThreadGraphState next);
    void Clear();
    void LogStateOnError(const std::string& message, const ThreadGraphExecution& execution) const;

    std::mutex mutex;  // held throughout a run
    std::unique_ptr<ThreadGraphTable> table = std::make_unique<ThreadGraphTable>();
    std::atomic<std::size_t> size{0};  // of nodes, for who asks without the mutex
    std::atomic<ThreadGraphState> state{ThreadGraphState::kReady};
};

}  // namespace Vyk
