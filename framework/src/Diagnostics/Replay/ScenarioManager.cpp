#include <Vyk/Diagnostics/Replay/ScenarioManager.h>

#include "Diagnostics/Replay/ModelBuilder.h"
#include "Diagnostics/Replay/RecordingFileReader.h"
#include "Foundation/Log/FrameworkLog.h"

namespace Vyk
{

ScenarioManager::ScenarioManager() : models_(std::make_unique<ScenarioModels>()) {}

ScenarioManager::~ScenarioManager() = default;

bool ScenarioManager::LoadFromFile(const std::string& path)
{
    constexpr const char* kName = "Vyk::ScenarioManager::LoadFromFile";
    std::vector<ScenarioRecording> recordings;
    if (!BuildRecordingsFromFile(path, recordings))
        return FailFmt("{}: Failed to build Scenario from file [{}]", kName, path);
    return ComputeScenarioModels(recordings, *models_) ||
           FailFmt("{}: An error has occurred while computing agent scenario list", kName);
}

const std::list<AgentScenario>& ScenarioManager::GetAgentScenarioList() const { return models_->agents; }

const std::list<TargetScenario>& ScenarioManager::GetTargetScenarioList() const { return models_->targets; }

const std::list<ThreadGraphScenario>& ScenarioManager::GetThreadGraphScenarioList() const
{
    return models_->graphs;
}

const Dictionary& ScenarioManager::GetEngineConfigScenario() const { return models_->engineConfig; }

const std::chrono::nanoseconds& ScenarioManager::GetSaveTimeStamp() const { return models_->saveTime; }

}  // namespace Vyk
