/*
 * Constructors of the events that a recording tells about a target's schedule.
 * TargetScheduleActionScenario holds what they share: two times, the target's name, the schedule
 * id and the estimation flag. Each derived event passes these on and adds its own data.
 * ThreadGraphRunScenario later filters by the name and pairs events by the id, so both must be
 * those of the recording.
 */
#include <Vyk/Diagnostics/Replay/TargetEvents.h>

namespace Vyk
{

using std::chrono::nanoseconds;

// Members and parameters share their names: in each initializer the name outside the parentheses
// is the member, the one inside the parameter.
TargetScheduleActionScenario::TargetScheduleActionScenario(nanoseconds timeStamp,
                                                           nanoseconds absoluteTimeStamp,
                                                           const std::string& targetName,
                                                           unsigned int scheduleId, bool isEstimation)
    : timeStamp(timeStamp),
      absoluteTimeStamp(absoluteTimeStamp),
      targetName(targetName),
      scheduleId(scheduleId),
      isEstimation(isEstimation)
{
}

// The dictionary comes by value and is moved into the member, so a caller that passes a temporary
// pays for no copy.
TargetPrepareScenario::TargetPrepareScenario(nanoseconds timeStamp, nanoseconds absoluteTimeStamp,
                                             const std::string& targetName, unsigned int scheduleId,
                                             bool isEstimation, int scale, int priority,
                                             Dictionary parameters)
    : TargetScheduleActionScenario(timeStamp, absoluteTimeStamp, targetName, scheduleId, isEstimation),
      scale(scale),
      priority(priority),
      parameters(std::move(parameters))
{
}

// Unlike a prepare, this event also carries a region. Region and dictionary are both taken by
// value and moved in.
TargetProcessROIScenario::TargetProcessROIScenario(nanoseconds timeStamp, nanoseconds absoluteTimeStamp,
                                                   const std::string& targetName, unsigned int scheduleId,
                                                   bool isEstimation, int scale, int priority, Region roi,
                                                   Dictionary parameters)
    : TargetScheduleActionScenario(timeStamp, absoluteTimeStamp, targetName, scheduleId, isEstimation),
      scale(scale),
      priority(priority),
      roi(std::move(roi)),
      parameters(std::move(parameters))
{
}

// The status is kept as the text given; nothing here checks it.
TargetDidPrepareScenario::TargetDidPrepareScenario(nanoseconds timeStamp, nanoseconds absoluteTimeStamp,
                                                   const std::string& targetName, unsigned int scheduleId,
                                                   bool isEstimation, std::string status)
    : TargetScheduleActionScenario(timeStamp, absoluteTimeStamp, targetName, scheduleId, isEstimation),
      status(std::move(status))
{
}

TargetDidProcessScenario::TargetDidProcessScenario(nanoseconds timeStamp, nanoseconds absoluteTimeStamp,
                                                   const std::string& targetName, unsigned int scheduleId,
                                                   bool isEstimation, std::string status)
    : TargetScheduleActionScenario(timeStamp, absoluteTimeStamp, targetName, scheduleId, isEstimation),
      status(std::move(status))
{
}

}  // namespace Vyk
