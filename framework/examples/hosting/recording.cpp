#include <Vyk/Diagnostics/Recording/CallRecording.h>
#include <Vyk/Diagnostics/Replay/ScenarioManager.h>
#include <Vyk/Foundation/Threads/Progress.h>
#include <Vyk/Foundation/Threads/ThreadGraph.h>

#include "Example.h"

namespace
{

using namespace Vyk;

/// Two runs of one graph, of which the user cancels the second.
void Session()
{
    ThreadGraph graph;
    Progress first, second;
    graph.AddTaskIfNotExist("render", [](Progress&) {});
    REQUIRE(graph.Run(first, ""));
    graph.AddTaskIfNotExist("render", [&](Progress&) { second.Cancel(); });
    REQUIRE(!graph.Run(second, ""));
}

void Host()
{
    EnableScenarioTraces(true);
    Session();
    REQUIRE(WriteRecordsIntoFile("session.lua"));
    EnableScenarioTraces(false);

    // Later, on the machine of whoever looks into the user's report.
    ScenarioManager manager;
    REQUIRE(manager.LoadFromFile("session.lua"));
    REQUIRE(manager.GetThreadGraphScenarioList().size() == 1);
    const auto& runs = manager.GetThreadGraphScenarioList().front().GetRuns();
    REQUIRE(runs.size() == 2 && !runs.front().isCancelled && runs.back().isCancelled);
}

}  // namespace

int main() { return Run(Host); }
