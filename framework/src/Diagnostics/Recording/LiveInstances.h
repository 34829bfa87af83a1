#pragma once

#include <Vyk/Diagnostics/Recording/ScenarioRecording.h>

#include "Diagnostics/Recording/ActionTable.h"

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

namespace Vyk
{

/// A call as the recorder keeps it.
struct KeptCall
{
    ScenarioRecording recording;
    ActionRole role;
    std::string addedTarget;   ///< the id that an AddTarget names
    std::uint64_t number = 0;  ///< in the order of arrival
};

using KeptCalls = std::vector<KeptCall>;

/// The calls that brought the objects that still live into their state.
///
/// A call's parameters may hold the last reference to an image, whose end is recorded in turn. So no call is
/// destroyed here, under the recorder's lock: they are moved to "dropped".
class LiveInstances
{
public:
    /// Ignores calls that change no state, and a second creation or load of the same object.
    void RegisterRecording(const KeptCall& call, KeptCalls& dropped);

    /// Gives the number of the call with which the object's life began; nothing for an unknown object.
    std::optional<std::uint64_t> RemoveInstance(const ScenarioRecording& destructor, KeptCalls& dropped);

    /// In no particular order.
    KeptCalls GetCalls() const;

private:
    void RemoveAdditionsOfTarget(const std::string& target, KeptCalls& dropped);

    // By the id of the instance.
    std::unordered_map<std::string, KeptCall> loadRecordings_;
    std::unordered_map<std::string, KeptCall> creationRecordings_;
    std::multimap<std::string, KeptCall> addTargetRecordings_;
    std::multimap<std::string, KeptCall> targetParameterRecordings_;
    std::multimap<std::string, KeptCall> profileRecordings_;

    std::optional<KeptCall> engineInitializeRecording_;
};

}  // namespace Vyk
