/*
 * Times the making, running and awaiting of many jobs in the framework's pool against a task group
 * of TBB. The pool is made once, outside the rounds, so starting it is not measured.
 */
#include <Vyk/Foundation/Threads/ThreadPool.h>

#include "Support/Ratio.h"

#include <benchmark/benchmark.h>
#include <tbb/task_group.h>

// 100,000 empty jobs, from their creation to the end of the last.

namespace
{

constexpr int kJobs = 100'000;

void ThreadPoolProcess(benchmark::State& state)
{
    Vyk::ThreadPool pool("Benchmark", 0);
    const auto ours = [&] {
        // Process takes the jobs by move, so each round builds the list anew.
        std::vector<std::function<bool()>> jobs;
        jobs.reserve(kJobs);
        for (int i = 0; i < kJobs; ++i)
            jobs.emplace_back([] { return true; });
        if (!pool.Process(std::move(jobs), 0)) state.SkipWithError("a job failed");
    };
    const auto theirs = [] {
        tbb::task_group group;
        for (int i = 0; i < kJobs; ++i)
            group.run([] {});
        group.wait();
    };
    CompareTimes(state, ours, theirs);
}

BENCHMARK(ThreadPoolProcess)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
