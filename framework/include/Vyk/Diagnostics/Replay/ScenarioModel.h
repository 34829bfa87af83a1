#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Foundation/Memory/SelfMovable.h>

#include <chrono>
#include <cstdint>
#include <string>

namespace Vyk
{

// What the models of a recording share. A plain time counts from the moment at which recording was last
// switched on, and is 0 for everything before it; an absolute time is a reading of the steady clock.
//
// Models point to each other and own nothing that they point to. The pointers, also those in copies, are
// valid until their ScenarioManager loads another file or is destroyed.

enum class RecordType : std::int32_t
{
    kStandard = 0,
    kEstimation = 1,  ///< made inside another recorded call, an estimation scope or a task of a graph
};

class VYK_API ScenarioLifeTime
{
public:
    ScenarioLifeTime() = default;
    ScenarioLifeTime(const ScenarioLifeTime&) = default;
    ScenarioLifeTime& operator=(const ScenarioLifeTime&) = default;
    virtual ~ScenarioLifeTime() = default;

    /// Not positive when the end was not recorded.
    std::chrono::nanoseconds ComputeDuration() const;

    std::chrono::nanoseconds start{};
    std::chrono::nanoseconds end{};  ///< 0 when it was not recorded
};

/// One recorded object, from its constructor to its destructor.
class VYK_API ScenarioModelBase
{
public:
    virtual ~ScenarioModelBase() = default;

    SelfMovable<std::string>
        name;  ///< the instance id; objects that lived at one address in turn have the same
    RecordType recordType = RecordType::kStandard;
    ScenarioLifeTime lifeTime;
    ScenarioLifeTime absoluteLifeTime;

protected:
    ScenarioModelBase() = default;
    ScenarioModelBase(const std::string& name, const std::chrono::nanoseconds& start,
                      const std::chrono::nanoseconds& absoluteStart, const RecordType& recordType);
    ScenarioModelBase(const ScenarioModelBase&) = default;
    ScenarioModelBase(ScenarioModelBase&&) = default;
    ScenarioModelBase& operator=(const ScenarioModelBase&) = default;
    ScenarioModelBase& operator=(ScenarioModelBase&&) = default;
};

/// One change of an agent's calibration profile.
struct ProfileInfo
{
    SelfMovable<std::string> caf;  ///< kNullString when no module was set
    SelfMovable<std::string> cafPath;
    SelfMovable<std::string> profileDescription;
    std::chrono::nanoseconds timeStamp{};
    std::chrono::nanoseconds absoluteTimeStamp{};
    bool isNewProfile = false;
};

}  // namespace Vyk
