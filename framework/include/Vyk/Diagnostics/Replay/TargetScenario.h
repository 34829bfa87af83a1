#pragma once

#include <Vyk/Diagnostics/Replay/ScenarioModel.h>
#include <Vyk/Foundation/Values/Dictionary.h>

#include <optional>
#include <unordered_map>
#include <vector>

namespace Vyk
{

class AgentScenario;
class ThreadGraphRunScenario;

struct TargetParametersChange
{
    std::chrono::nanoseconds timeStamp{};
    std::chrono::nanoseconds absoluteTimeStamp{};
    Dictionary parameters;
};

/// A recorded target of the host: its agent, its parameters over time and the runs that it took part in.
class VYK_API TargetScenario : public ScenarioModelBase
{
public:
    explicit TargetScenario(const AgentScenario& agent) : agent(&agent) {}
    TargetScenario(const AgentScenario& agent, const std::string& name, const std::chrono::nanoseconds& start,
                   const std::chrono::nanoseconds& absoluteStart, const std::string& targetName,
                   const std::string& mode, const RecordType& recordType);

    /// Keeps the address of the run.
    void AddRelatedRun(const ThreadGraphRunScenario& run) { relatedRuns.push_back(&run); }
    const std::vector<const ThreadGraphRunScenario*>& GetRelatedRuns() const { return relatedRuns; }

    // The instance id of the graph on which the target last scheduled an action under this id.

    void AddScheduleId(unsigned int scheduleId, const std::string& threadGraphInstance);
    std::optional<std::string> GetThreadGraphInstanceFromScheduleId(unsigned int scheduleId) const;

    SelfMovable<std::string> targetName;  ///< what the host calls it, unlike name
    SelfMovable<std::string> mode;
    const AgentScenario* agent;
    Dictionary initialParameters;  ///< those with which it was added to its agent
    SelfMovable<std::vector<TargetParametersChange>> parameterChanges;
    SelfMovable<std::vector<const ThreadGraphRunScenario*>> relatedRuns;
    std::unordered_map<unsigned int, std::string> scheduleIds;
};

}  // namespace Vyk
