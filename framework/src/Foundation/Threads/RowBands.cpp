#include "Foundation/Threads/RowBands.h"

#include <Vyk/Foundation/Threads/ThreadPool.h>

#include <algorithm>
#include <cstdint>

namespace Vyk
{

bool ProcessRowBands(int height, int bandCount, const std::function<bool(int, int)>& work)
{
    bandCount = std::min(bandCount, height);
    ThreadPool* const pool = bandCount > 1 ? ThreadPool::ExecutionThreadPool() : nullptr;
    if (!pool || pool->ManagesCurrentThread()) return work(0, height);
    const auto start = [&](int band) { return static_cast<int>(std::int64_t{height} * band / bandCount); };
    std::vector<std::function<bool()>> jobs;
    for (int band = 0; band < bandCount; ++band)
        jobs.emplace_back([&work, first = start(band), end = start(band + 1)] { return work(first, end); });
    return pool->ProcessHighestPriority(std::move(jobs));
}

}  // namespace Vyk
