#pragma once

#include <Vyk/Diagnostics/Recording/ScenarioRecording.h>

#include "Diagnostics/Recording/ActionTable.h"

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace Vyk
{

/// A call as the recorder keeps it.
struct KeptCall
{
    ScenarioRecording recording;
    ActionRole role;

    /// What a newer call must share to take this one's place: the target that an AddTarget names, the agent
    /// of a new target, and whether a profile has a module.
    std::string subject;
    std::uint64_t number = 0;  ///< in the order of arrival
};

using KeptCalls = std::vector<KeptCall>;

/// The calls that brought the objects that still live into their state: what is in force, not its history.
///
/// A call's parameters may hold the last reference to an image, whose end is recorded in turn. So no call is
/// destroyed here, under the recorder's lock: they are moved to "dropped".
class LiveInstances
{
public:
    /// Ignores calls that change no state, and a second load of the same agent. The end of an object may go
    /// unrecorded, so a new one replaces all that is known of its address.
    void RegisterRecording(const KeptCall& call, KeptCalls& dropped);

    /// Gives the number of the call with which the object's life began; nothing for an unknown object.
    std::optional<std::uint64_t> RemoveInstance(const ScenarioRecording& destructor, KeptCalls& dropped);

    /// The calls whose number is not listed, in no particular order. A target that is not listed is left out
    /// when its agent is gone: no reader could place it.
    KeptCalls GetMissingCalls(const std::function<bool(std::uint64_t)>& isListed) const;

private:
    /// An object and its first member share an address.
    using Key = std::pair<ScenarioAction::ClassName, std::string>;

    /// The calls of one object. That with which its life began comes first.
    using StateCalls = std::map<std::pair<ActionRole, std::string>, KeptCall>;

    static Key KeyOf(const ScenarioRecording& recording);
    const KeptCall* FindBeginning(const Key& key) const;
    bool HasAgent(const KeptCall& newTarget) const;
    void Drop(const Key& key, KeptCalls& dropped);

    std::map<Key, StateCalls> instances_;
};

}  // namespace Vyk
