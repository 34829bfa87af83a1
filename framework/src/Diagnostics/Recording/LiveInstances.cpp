#include "Diagnostics/Recording/LiveInstances.h"

namespace Vyk
{

namespace
{

template <class Table>
typename Table::iterator Drop(Table& table, typename Table::iterator entry, KeptCalls& dropped)
{
    dropped.push_back(std::move(entry->second));
    return table.erase(entry);
}

template <class Table>
void DropAllOf(Table& table, const std::string& id, KeptCalls& dropped)
{
    for (auto [entry, end] = table.equal_range(id); entry != end;)
        entry = Drop(table, entry, dropped);
}

template <class Table>
void AppendCalls(const Table& table, KeptCalls& calls)
{
    for (const auto& [id, call] : table)
        calls.push_back(call);
}

}  // namespace

void LiveInstances::RegisterRecording(const KeptCall& call, KeptCalls& dropped)
{
    const std::string& id = call.recording.instanceId;
    switch (call.role)
    {
        case ActionRole::Create: creationRecordings_.try_emplace(id, call); break;
        case ActionRole::Load: loadRecordings_.try_emplace(id, call); break;
        case ActionRole::AddTarget: addTargetRecordings_.emplace(id, call); break;
        case ActionRole::Parameters: targetParameterRecordings_.emplace(id, call); break;
        case ActionRole::Profile: profileRecordings_.emplace(id, call); break;
        case ActionRole::Engine:
            if (engineInitializeRecording_) dropped.push_back(std::move(*engineInitializeRecording_));
            engineInitializeRecording_ = call;
            break;
        case ActionRole::None:
        case ActionRole::Destroy: break;
    }
}

std::optional<std::uint64_t> LiveInstances::RemoveInstance(const ScenarioRecording& destructor,
                                                           KeptCalls& dropped)
{
    using Class = ScenarioAction::ClassName;
    const Class className = destructor.action.GetName();
    const std::string& id = destructor.instanceId;

    // An image has no constructor: its life begins with its load.
    auto& beginnings = className == Class::Image ? loadRecordings_ : creationRecordings_;
    const auto beginning = beginnings.find(id);
    if (beginning == beginnings.end()) return std::nullopt;
    const std::uint64_t number = beginning->second.number;
    Drop(beginnings, beginning, dropped);

    if (className == Class::Agent)
    {
        DropAllOf(loadRecordings_, id, dropped);
        DropAllOf(addTargetRecordings_, id, dropped);
        DropAllOf(profileRecordings_, id, dropped);
    }
    else if (className == Class::Target)
    {
        DropAllOf(targetParameterRecordings_, id, dropped);
        RemoveAdditionsOfTarget(id, dropped);
    }
    return number;
}

void LiveInstances::RemoveAdditionsOfTarget(const std::string& target, KeptCalls& dropped)
{
    for (auto entry = addTargetRecordings_.begin(); entry != addTargetRecordings_.end();)
        entry = entry->second.addedTarget == target ? Drop(addTargetRecordings_, entry, dropped)
                                                    : std::next(entry);
}

KeptCalls LiveInstances::GetCalls() const
{
    KeptCalls calls;
    AppendCalls(loadRecordings_, calls);
    AppendCalls(creationRecordings_, calls);
    AppendCalls(addTargetRecordings_, calls);
    AppendCalls(targetParameterRecordings_, calls);
    AppendCalls(profileRecordings_, calls);
    if (engineInitializeRecording_) calls.push_back(*engineInitializeRecording_);
    return calls;
}

}  // namespace Vyk
