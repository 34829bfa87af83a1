/*
 * Keeps, for each living object, the calls that explain its present state. RegisterRecording adds
 * or replaces calls, RemoveInstance forgets an object at its end, and GetMissingCalls returns what
 * a list of recordings lacks. Calls that are replaced or removed are moved to the caller's list.
 * Nothing here locks.
 */
#include "Diagnostics/Recording/LiveInstances.h"

namespace Vyk
{

namespace
{

using Class = ScenarioAction::ClassName;

/// An image has no constructor: its life begins with its load.
bool BeginsLife(const KeptCall& call)
{
    return call.role == ActionRole::Create ||
           (call.role == ActionRole::Load && call.recording.action.GetName() == Class::Image);
}

}  // namespace

LiveInstances::Key LiveInstances::KeyOf(const ScenarioRecording& recording)
{
    // There is one engine, whatever its address.
    const Class className = recording.action.GetName();
    return {className, className == Class::Engine ? std::string() : recording.instanceId};
}

const KeptCall* LiveInstances::FindBeginning(const Key& key) const
{
    const auto instance = instances_.find(key);
    if (instance == instances_.end() || instance->second.empty()) return nullptr;
    // The map sorts by role first, and Create and Load precede the other roles that are kept. So a
    // beginning, if known, is the first entry; otherwise this is some later call and the answer is
    // null.
    const KeptCall& first = instance->second.begin()->second;
    return BeginsLife(first) ? &first : nullptr;
}

bool LiveInstances::HasAgent(const KeptCall& newTarget) const
{
    const KeptCall* const agent = FindBeginning({Class::Agent, newTarget.subject});
    // An agent with a higher number was created after the target, at an address used before, and
    // cannot be the target's own.
    return agent && agent->number < newTarget.number;
}

void LiveInstances::Drop(const Key& key, KeptCalls& dropped)
{
    const auto instance = instances_.find(key);
    if (instance == instances_.end()) return;
    for (auto& [kind, call] : instance->second)
        dropped.push_back(std::move(call));
    instances_.erase(instance);
}

void LiveInstances::RegisterRecording(const KeptCall& call, KeptCalls& dropped)
{
    if (call.role == ActionRole::None || call.role == ActionRole::Destroy) return;
    const Key key = KeyOf(call.recording);
    // An address can be used again, so calls left from its former object must go before the new
    // one is entered.
    if (BeginsLife(call)) Drop(key, dropped);
    const auto [entry, isNew] = instances_[key].try_emplace({call.role, call.subject}, call);
    if (isNew || call.role == ActionRole::Load) return;
    // Moved out before the assignment, which would otherwise destroy the old parameters right
    // here. Of two SetParameters calls with the same subject, the newer stays, with its own
    // number.
    dropped.push_back(std::move(entry->second));
    entry->second = call;
}

std::optional<std::uint64_t> LiveInstances::RemoveInstance(const ScenarioRecording& destructor,
                                                           KeptCalls& dropped)
{
    const Key key = KeyOf(destructor);
    const KeptCall* const beginning = FindBeginning(key);
    // An object whose beginning is unknown keeps its entries, and they are not dropped.
    if (!beginning) return std::nullopt;
    // Copied first, because Drop erases the entry that beginning points to.
    const std::uint64_t number = beginning->number;
    Drop(key, dropped);

    if (key.first != Class::Target) return number;
    // The empty string sorts before all others, so the search starts at the first agent. Each
    // agent loses the AddTarget call that names the ended target, which would otherwise refer to
    // an object that is gone.
    for (auto agent = instances_.lower_bound({Class::Agent, ""});
         agent != instances_.end() && agent->first.first == Class::Agent; ++agent)
        if (auto addition = agent->second.extract({ActionRole::AddTarget, key.second}))
            dropped.push_back(std::move(addition.mapped()));
    return number;
}

KeptCalls LiveInstances::GetMissingCalls(const std::function<bool(std::uint64_t)>& isListed) const
{
    KeptCalls missing;
    for (const auto& [key, calls] : instances_)
    {
        const KeptCall* const beginning = key.first == Class::Target ? FindBeginning(key) : nullptr;
        // Skips all calls of such a target, not only its creation. A target whose beginning is
        // unknown is not held back by this.
        if (beginning && !isListed(beginning->number) && !HasAgent(*beginning)) continue;
        for (const auto& [kind, call] : calls)
            if (!isListed(call.number)) missing.push_back(call);
    }
    return missing;
}

}  // namespace Vyk
