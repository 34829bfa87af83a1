#pragma once

#include <functional>
#include <vector>

class Runnable;

namespace Vyk
{

class IThreadPool;

struct PooledTask
{
    const IThreadPool* pool = nullptr;
    int priority = 0;
    bool runAgain = false;
};

/// The innermost pooled task that the calling thread runs; without a pool when there is none.
const PooledTask& CurrentPooledTask();

/// Runs it on the calling thread, below the profiled task that submitted it, and logs what it throws.
/// True when it has asked to run again.
bool RunPooledTask(const PooledTask& task, int profiledTaskId, Runnable& runnable);

/// Asks a ThreadPool to run the current task once more, after any work that is more urgent by then.
void AskToRunAgain();

/// Process for the library's own work, most urgent and with the caller in place of one thread. All others may
/// be busy for long, or wait for a lock that the caller holds.
bool ProcessWithCaller(IThreadPool& pool, std::vector<std::function<bool()>> functions);

}  // namespace Vyk
