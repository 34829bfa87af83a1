#pragma once

#include <Vyk/Core/Regions/Region.h>
#include <Vyk/Foundation/Memory/SelfMovable.h>
#include <Vyk/Foundation/Values/Dictionary.h>

#include <chrono>
#include <string>

namespace Vyk
{

/// A recorded call with which a target scheduled an action on a thread graph, or reported its end. Scale,
/// priority and status mean what the host means by them.
class VYK_API TargetScheduleActionScenario
{
public:
    TargetScheduleActionScenario(std::chrono::nanoseconds timeStamp,
                                 std::chrono::nanoseconds absoluteTimeStamp, const std::string& targetName,
                                 unsigned int scheduleId, bool isEstimation);
    TargetScheduleActionScenario(const TargetScheduleActionScenario&) = default;
    TargetScheduleActionScenario(TargetScheduleActionScenario&&) = default;
    TargetScheduleActionScenario& operator=(const TargetScheduleActionScenario&) = default;
    TargetScheduleActionScenario& operator=(TargetScheduleActionScenario&&) = default;
    virtual ~TargetScheduleActionScenario() = default;

    std::chrono::nanoseconds timeStamp;
    std::chrono::nanoseconds absoluteTimeStamp;
    SelfMovable<std::string> targetName;  ///< the instance id of the target
    unsigned int scheduleId;              ///< the same for an action and the report of its end
    bool isEstimation;
};

class VYK_API TargetPrepareScenario : public TargetScheduleActionScenario
{
public:
    TargetPrepareScenario(std::chrono::nanoseconds timeStamp, std::chrono::nanoseconds absoluteTimeStamp,
                          const std::string& targetName, unsigned int scheduleId, bool isEstimation,
                          int scale, int priority, Dictionary parameters);

    int scale;
    int priority;
    Dictionary parameters;  ///< those of the target at that moment
};

class VYK_API TargetProcessROIScenario : public TargetScheduleActionScenario
{
public:
    TargetProcessROIScenario(std::chrono::nanoseconds timeStamp, std::chrono::nanoseconds absoluteTimeStamp,
                             const std::string& targetName, unsigned int scheduleId, bool isEstimation,
                             int scale, int priority, Region roi, Dictionary parameters);

    int scale;
    int priority;
    Region roi;
    Dictionary parameters;  ///< those of the target at that moment
};

class VYK_API TargetDidPrepareScenario : public TargetScheduleActionScenario
{
public:
    TargetDidPrepareScenario(std::chrono::nanoseconds timeStamp, std::chrono::nanoseconds absoluteTimeStamp,
                             const std::string& targetName, unsigned int scheduleId, bool isEstimation,
                             std::string status);

    SelfMovable<std::string> status;
};

class VYK_API TargetDidProcessScenario : public TargetScheduleActionScenario
{
public:
    TargetDidProcessScenario(std::chrono::nanoseconds timeStamp, std::chrono::nanoseconds absoluteTimeStamp,
                             const std::string& targetName, unsigned int scheduleId, bool isEstimation,
                             std::string status);

    SelfMovable<std::string> status;
};

}  // namespace Vyk
