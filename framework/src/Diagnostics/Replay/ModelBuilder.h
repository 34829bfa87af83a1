#pragma once

#include <Vyk/Diagnostics/Recording/ScenarioRecording.h>
#include <Vyk/Diagnostics/Replay/AgentScenario.h>
#include <Vyk/Diagnostics/Replay/TargetScenario.h>
#include <Vyk/Diagnostics/Replay/ThreadGraphScenario.h>

#include <list>
#include <span>

namespace Vyk
{

/// Everything that a recording tells. In lists, because the elements point to each other.
struct ScenarioModels
{
    std::list<AgentScenario> agents;
    std::list<TargetScenario> targets;
    std::list<ThreadGraphScenario> graphs;
    std::list<ProfileInfo> profiles;
    std::list<TargetPrepareScenario> prepares;
    std::list<TargetProcessROIScenario> processROIs;
    std::list<TargetDidPrepareScenario> didPrepares;
    std::list<TargetDidProcessScenario> didProcesses;
    Dictionary engineConfig;
    std::chrono::nanoseconds saveTime{};
};

/// Replaces the models by those of the recordings. Stops with false at the first one that lacks what its
/// model needs, or whose region would take too long to build.
bool ComputeScenarioModels(std::span<const ScenarioRecording> recordings, ScenarioModels& models);

}  // namespace Vyk
