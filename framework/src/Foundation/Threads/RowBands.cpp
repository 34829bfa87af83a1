/*
 * Cuts rows into bands of nearly equal height and hands them to the execution pool, or makes a
 * single call for all rows when there is no pool to use.
 */
#include "Foundation/Threads/RowBands.h"

#include <Vyk/Foundation/Threads/ThreadPool.h>

#include "Foundation/Threads/PooledTask.h"

#include <algorithm>
#include <cstdint>

namespace Vyk
{

namespace
{

/// Null when this thread must do the work itself.
ThreadPool* FindPool()
{
    ThreadPool* const pool = ThreadPool::ExecutionThreadPool();
    return pool && !pool->ManagesCurrentThread() ? pool : nullptr;
}

}  // namespace

bool ProcessRowBands(int height, int bandCount, const std::function<bool(int, int)>& work)
{
    // No more bands than rows, so none is empty. A height of 0 still leads to one call, work(0,
    // 0).
    bandCount = std::min(bandCount, height);
    ThreadPool* const pool = bandCount > 1 ? FindPool() : nullptr;
    if (!pool) return work(0, height);
    // Ten rows in three bands start at 0, 3 and 6 and end at 10. The product may exceed an int,
    // hence 64 bits.
    const auto start = [&](int band) { return static_cast<int>(std::int64_t{height} * band / bandCount); };
    std::vector<std::function<bool()>> jobs;
    for (int band = 0; band < bandCount; ++band)
        jobs.emplace_back([&work, first = start(band), end = start(band + 1)] { return work(first, end); });
    return ProcessWithCaller(*pool, std::move(jobs));
}

int CountBandThreads()
{
    const ThreadPool* const pool = FindPool();
    return pool ? std::max(static_cast<int>(pool->Count()), 1) : 1;
}

}  // namespace Vyk
