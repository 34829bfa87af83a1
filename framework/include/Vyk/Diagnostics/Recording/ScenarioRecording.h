#pragma once

#include <Vyk/Diagnostics/Recording/ScenarioAction.h>
#include <Vyk/Foundation/Values/Dictionary.h>

#include <chrono>
#include <string>

namespace Vyk
{

/// One recorded call.
class VYK_API ScenarioRecording
{
public:
    /// A call that is made now.
    ScenarioRecording(const std::string& instanceId, const ScenarioAction& action,
                      const Dictionary& parameters);
    ScenarioRecording(const std::string& instanceId, const ScenarioAction& action,
                      const Dictionary& parameters, std::chrono::nanoseconds timeStamp,
                      std::chrono::nanoseconds absoluteTimeStamp);

    /// As a recording file holds it. The times are texts, since Lua's numbers come back as reals.
    Dictionary AsDictionary() const;

    /// ScenarioTrace Target "0x1234" SetParameters(name = left, mode = fast)
    std::string AsScenarioLog() const;

    /// The object's address as Format("%p", ...) gives it, or kNullString.
    std::string instanceId;
    ScenarioAction action;
    Dictionary parameters;

    /// By the steady clock.
    std::chrono::nanoseconds absoluteTimeStamp;

    /// Since recording was last switched on; 0 for what happened before.
    std::chrono::nanoseconds timeStamp;
};

}  // namespace Vyk
