/*
 * Models a recorded agent and finds the last profile with a module up to a given time.
 */
#include <Vyk/Diagnostics/Recording/ScenarioKeys.h>
#include <Vyk/Diagnostics/Replay/AgentScenario.h>

namespace Vyk
{

AgentScenario::AgentScenario(const std::string& name, const std::chrono::nanoseconds& start,
                             const std::chrono::nanoseconds& absoluteStart, const RecordType& recordType)
    : ScenarioModelBase(name, start, absoluteStart, recordType)
{
}

const ProfileInfo* AgentScenario::GetLastCalibrationProfile(const std::chrono::nanoseconds& time) const
{
    const ProfileInfo* last = nullptr;
    for (const ProfileInfo* profile : calibrationProfileChanges)
    {
        // The changes must be in order of time. One at exactly this time still counts; without a
        // match the result is null.
        if (profile->timeStamp > time) break;
        if (profile->caf != kNullString) last = profile;
    }
    return last;
}

}  // namespace Vyk
