#pragma once

#include <algorithm>
#include <chrono>
#include <vector>

#include <benchmark/benchmark.h>

/// Runs our way and another library's in turn. The benchmark's time is ours; the column "ratio" is our median
/// over theirs. Register with UseManualTime().
template <class Ours, class Theirs>
void CompareTimes(benchmark::State& state, Ours&& ours, Theirs&& theirs)
{
    const auto seconds = [](auto& work) {
        const auto start = std::chrono::steady_clock::now();
        work();
        return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    };
    const auto median = [](std::vector<double>& times) {
        std::nth_element(times.begin(), times.begin() + times.size() / 2, times.end());
        return times[times.size() / 2];
    };
    ours();
    theirs();
    std::vector<double> ourTimes, theirTimes;
    for (auto iteration : state)
    {
        ourTimes.push_back(seconds(ours));
        theirTimes.push_back(seconds(theirs));
        state.SetIterationTime(ourTimes.back());
    }
    state.counters["ratio"] = median(ourTimes) / median(theirTimes);
}
