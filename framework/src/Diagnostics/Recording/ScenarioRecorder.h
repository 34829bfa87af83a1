#pragma once

#include <Vyk/Diagnostics/Recording/CallRecording.h>

#include "Diagnostics/Recording/LiveInstances.h"

#include <mutex>

namespace Vyk
{

/// Lists calls while it is on, and at all times follows the objects that live, so that the list can begin at
/// any moment. Under its lock nothing logs and no parameter is destroyed: both could record a call.
class ScenarioRecorder
{
public:
    ScenarioRecorder();
    ~ScenarioRecorder();

    void Record(ScenarioRecording recording);
    void Enable(bool enable);
    void Clear(ClearState state);
    std::vector<ScenarioRecording> GetRecords() const;

private:
    bool IsListed(std::uint64_t numberOfLiveCall) const;
    void RecordDestructor(const KeptCall& call, KeptCalls& dropped);
    void ListWhatIsMissing();

    mutable std::mutex mutex_;
    bool isEnabled_ = false;
    KeptCalls list_;
    LiveInstances liveInstances_;

    /// Of listed objects that ended while it was off. Their addresses may be used again.
    KeptCalls heldBackDestructors_;

    std::uint64_t nextNumber_ = 0;

    // The live calls in the list are those since the last clearing, or all after switching on, and up to
    // switching off.
    std::uint64_t firstListed_ = 0;
    std::uint64_t firstWhileOff_ = 0;
};

}  // namespace Vyk
