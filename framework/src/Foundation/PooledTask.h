#pragma once

class Runnable;

namespace Vyk {

class IThreadPool;

struct PooledTask
{
    const IThreadPool* pool = nullptr;
    int priority = 0;
};

/// The innermost pooled task that the calling thread runs; without a pool when there is none.
const PooledTask& CurrentPooledTask();

/// Runs it on the calling thread, below the profiled task that submitted it, and logs what it throws.
void RunPooledTask(const PooledTask& task, int profiledTaskId, Runnable& runnable);

}  // namespace Vyk
