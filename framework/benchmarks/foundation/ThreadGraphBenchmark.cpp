#include <Vyk/Foundation/Threads/Progress.h>
#include <Vyk/Foundation/Threads/ThreadGraph.h>

#include "Support/Ratio.h"

#include <chrono>
#include <ctime>
#include <deque>
#include <string>
#include <vector>

#include <benchmark/benchmark.h>
#include <tbb/flow_graph.h>

// 10,000 tasks in 100 layers; each waits for two of the layer above. Built and run once in each round.

namespace
{

constexpr int kLayers = 100;
constexpr int kWidth = 100;
constexpr std::chrono::microseconds kBusyTime(50);

/// Uses so much of a processor's time, whatever else runs.
void BeBusy()
{
    const auto used = [] {
        timespec time;
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
    };
    const auto end = used() + kBusyTime;
    while (used() < end)
        continue;
}

/// A host has the names of its tasks, so their making does not count.
const std::string& Name(int layer, int place)
{
    static const std::vector<std::string> names = [] {
        std::vector<std::string> all;
        for (int i = 0; i < kLayers * kWidth; ++i)
            all.push_back("Tile" + std::to_string(i) + ".Execute");
        return all;
    }();
    return names[static_cast<std::size_t>(layer * kWidth + place % kWidth)];
}

void BuildAndRun(benchmark::State& state, const Vyk::ThreadGraph::Task& task)
{
    Vyk::ThreadGraph graph;
    for (int layer = 0; layer < kLayers; ++layer)
        for (int place = 0; place < kWidth; ++place)
        {
            const std::string& name = Name(layer, place);
            graph.AddTaskIfNotExist(name, task);
            if (layer == 0) continue;
            graph.SetDependency(Name(layer - 1, place), name);
            graph.SetDependency(Name(layer - 1, place + 1), name);
        }
    Vyk::Progress progress;
    if (!graph.Run(progress, "")) state.SkipWithError("the graph failed");
}

template <class Task>
void BuildAndRunFlowGraph(const Task& task)
{
    using Node = tbb::flow::continue_node<tbb::flow::continue_msg>;
    tbb::flow::graph graph;
    std::deque<Node> nodes;
    for (int layer = 0; layer < kLayers; ++layer)
        for (int place = 0; place < kWidth; ++place)
        {
            Node& node = nodes.emplace_back(graph, [&task](const tbb::flow::continue_msg&) { task(); });
            if (layer == 0) continue;
            const std::size_t above = static_cast<std::size_t>(layer - 1) * kWidth;
            tbb::flow::make_edge(nodes[above + place], node);
            tbb::flow::make_edge(nodes[above + (place + 1) % kWidth], node);
        }
    for (int place = 0; place < kWidth; ++place)
        nodes[place].try_put({});
    graph.wait_for_all();
}

/// Many rounds at a time: the threads of the other library would fall asleep between single ones.
void ThreadGraphEmptyTasks(benchmark::State& state)
{
    const auto repeat = [](auto round) {
        return [round] {
            for (int i = 0; i < 20; ++i)
                round();
        };
    };
    CompareTimes(state, repeat([&] { BuildAndRun(state, [](Vyk::Progress&) {}); }),
                 repeat([] { BuildAndRunFlowGraph([] {}); }));
}

/// The time tells how busy the cores are: tasks x 50 microseconds / cores / time.
void ThreadGraphBusyTasks(benchmark::State& state)
{
    CompareTimes(
        state, [&] { BuildAndRun(state, [](Vyk::Progress&) { BeBusy(); }); },
        [] { BuildAndRunFlowGraph(BeBusy); });
}

BENCHMARK(ThreadGraphEmptyTasks)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(ThreadGraphBusyTasks)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
