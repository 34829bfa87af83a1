#pragma once

#include <Vyk/Diagnostics/Replay/AgentScenario.h>
#include <Vyk/Diagnostics/Replay/TargetScenario.h>
#include <Vyk/Diagnostics/Replay/ThreadGraphScenario.h>

#include <list>
#include <memory>

namespace Vyk
{

struct ScenarioModels;

/// Reads a file of WriteRecordsIntoFile into models of the agents, targets and thread graphs in it. Nothing
/// is executed: the host reads the models. One thread at a time may use a manager.
///
/// Where the parameters of a call name another object, they must hold the text of Format("%p", object). A
/// Value that holds a pointer does not survive the file.
class VYK_API ScenarioManager
{
public:
    ScenarioManager();
    ~ScenarioManager();

    /// Replaces all models by those of the file, whose name ends in ".lua". The path is UTF-8.
    ///
    /// A record that cannot be understood is logged and left out, and so is a call on an object that the
    /// recording does not know. False for a file that cannot be read, which changes nothing, and at a call
    /// that lacks what its model needs: the models up to there are then all there is.
    bool LoadFromFile(const std::string& path);

    // In the order in which the objects were made, the destroyed ones included.

    const std::list<AgentScenario>& GetAgentScenarioList() const;
    const std::list<TargetScenario>& GetTargetScenarioList() const;
    const std::list<ThreadGraphScenario>& GetThreadGraphScenarioList() const;

    /// What the engine was last initialised with.
    const Dictionary& GetEngineConfigScenario() const;

    /// When the file was written.
    const std::chrono::nanoseconds& GetSaveTimeStamp() const;

private:
    const std::unique_ptr<ScenarioModels> models_;
};

}  // namespace Vyk
