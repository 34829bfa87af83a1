/*
 * Compares the cost of recording calls with familiar work: trace objects against small thread
 * graphs, and reading a recording against running its text in plain Lua. For the second,
 * RecordingText builds records in memory and writes them as Lua, and both sides then get that same
 * text. Each benchmark gives its two callables to CompareTimes.
 */
#include <Vyk/Diagnostics/Recording/CallRecording.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Lua/LuaSerializer.h>
#include <Vyk/Foundation/Text/TextFormat.h>
#include <Vyk/Foundation/Threads/Progress.h>
#include <Vyk/Foundation/Threads/ThreadGraph.h>
#include <Vyk/Foundation/Values/ValueArray.h>

#include "Support/Ratio.h"

#include <lua.hpp>

namespace
{

using namespace Vyk;

/// What every image and graph pays while nobody records, against building and running a graph of one task.
void CallWhileOff(benchmark::State& state)
{
    // Both sides repeat their work equally often, so their ratio is also that of a single call.
    constexpr int kCalls = 100;
    const auto calls = [&] {
        // The trace lives for one pass of the loop, so its construction and its destruction are
        // both timed.
        for (int i = 0; i < kCalls; ++i)
            const RecordScenarioTrace trace(&state, ScenarioAction::FromThreadGraph::kRun, {});
    };
    const auto graphs = [] {
        for (int i = 0; i < kCalls; ++i)
        {
            // A new graph in each pass makes building and destroying it count, while the empty
            // task adds next to no work.
            ThreadGraph graph;
            graph.AddTaskIfNotExist("task", [](Progress&) {});
            Progress progress;
            graph.Run(progress, "");
        }
    };
    CompareTimes(state, calls, graphs);
}

std::string RecordingText(int count)
{
    ValueArray records;
    for (int i = 0; i < count; ++i)
    {
        const Dictionary parameters{{"threadGraph", "0x55d0c0a81230"},
                                    {"scheduleId", i},
                                    {"scale", 0.25},
                                    {"priority", 1},
                                    {"roi", ValueArray().Append(0).Append(i).Append(640).Append(480)},
                                    {"isEstimation", false}};
        // There are 50 different ids, which then repeat: 49 gives 49 * 64 = 3136, or 0c40, and 50
        // gives 0000 again.
        const std::string id = Format("0x55d0c0a8%04x", i % 50 * 64);
        records.Append(
            ScenarioRecording(id, ScenarioAction::FromTarget::kProcessROI, parameters).AsDictionary());
    }
    std::string text;
    // ReadRecording must ask for this same name to find the records.
    LuaSerializer().Write("ScenarioRecordings", records, text);
    return text;
}

/// Into Values and within the limits, against only running the text.
void ReadRecording(benchmark::State& state)
{
    const ScopedFramework framework;  // as in a host: it makes the heap keep freed memory
    const std::string text = RecordingText(static_cast<int>(state.range(0)));
    const auto ours = [&] {
        if (!LuaSerializer::ReadValueFromString(text, "ScenarioRecordings", LuaSyntaxMode::Unescaped)
                 .IsValid())
            state.SkipWithError("not read");
    };
    // Each run pays for a fresh state and for freeing it, but converts nothing into Values.
    // luaL_dostring gives true on failure.
    const auto plain = [&] {
        lua_State* const lua = luaL_newstate();
        if (luaL_dostring(lua, text.c_str())) state.SkipWithError("not run");
        lua_close(lua);
    };
    CompareTimes(state, ours, plain);
}

}  // namespace

// A fixed number of iterations replaces the library's own search for one.
BENCHMARK(CallWhileOff)->UseManualTime()->Iterations(100);
BENCHMARK(ReadRecording)
    ->Arg(1000)
    ->Arg(50'000)
    ->UseManualTime()
    ->Iterations(7)
    ->Unit(benchmark::kMillisecond);
