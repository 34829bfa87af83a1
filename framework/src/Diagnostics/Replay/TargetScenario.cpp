/*
 * Ties a target to its agent and remembers which thread graph instance served each schedule id.
 */
#include <Vyk/Diagnostics/Replay/TargetScenario.h>

namespace Vyk
{

// Only the agent's address is kept, so the agent must outlive this object and must not move.
TargetScenario::TargetScenario(const AgentScenario& agent, const std::string& name,
                               const std::chrono::nanoseconds& start,
                               const std::chrono::nanoseconds& absoluteStart, const std::string& targetName,
                               const std::string& mode, const RecordType& recordType)
    : ScenarioModelBase(name, start, absoluteStart, recordType),
      targetName(targetName),
      mode(mode),
      agent(&agent)
{
}

void TargetScenario::AddScheduleId(unsigned int scheduleId, const std::string& threadGraphInstance)
{
    // An id that comes again takes the newer instance; the older one is forgotten.
    scheduleIds.insert_or_assign(scheduleId, threadGraphInstance);
}

std::optional<std::string> TargetScenario::GetThreadGraphInstanceFromScheduleId(unsigned int scheduleId) const
{
    const auto found = scheduleIds.find(scheduleId);
    if (found == scheduleIds.end()) return std::nullopt;
    return found->second;
}

}  // namespace Vyk
