/*
 * Numbers the calls it receives and keeps them in step with the objects they belong to. Record
 * passes a call to liveInstances_ first and then, while recording is on, to list_. Switching on
 * adds the calls of living objects that the list lacks and the destructors held back, then sorts
 * by time. The numbers firstListed_ and firstWhileOff_ tell which live calls the list already has.
 * Containers that take dropped calls are declared before the lock guard and so destroyed after it.
 */
#include "Diagnostics/Recording/ScenarioRecorder.h"

#include <Vyk/Diagnostics/Recording/ScenarioKeys.h>

#include "Diagnostics/Recording/RecordOrigin.h"
#include "Foundation/Threads/Forks.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace Vyk
{

namespace
{

// Tells apart calls of one role on the same object, such as two targets added to one agent.
std::string SubjectOf(const ScenarioRecording& call, ActionRole role)
{
    const auto read = [&](const std::string& key) { return call.parameters[key].AsCStr(); };
    switch (role)
    {
        case ActionRole::Create:
            return call.action.GetName() == ScenarioAction::ClassName::Target ? read(kScenarioKeyRelatedAgent)
                                                                              : "";
        case ActionRole::AddTarget: return read(kScenarioKeyTargetInstanceId);
        // The last profile with a module stays in force when one without follows.
        case ActionRole::Profile: return read(kScenarioKeyCaf) == kNullString ? kNullString : "";
        default: return {};
    }
}

}  // namespace

ScenarioRecorder::ScenarioRecorder() { LockOnFork(mutex_); }

ScenarioRecorder::~ScenarioRecorder() { ForgetOnFork(&mutex_); }

void ScenarioRecorder::Record(ScenarioRecording recording)
{
    const ActionRole role = RoleOf(recording.action);
    std::string subject = SubjectOf(recording, role);
    KeptCall call{std::move(recording), role, std::move(subject)};
    KeptCalls dropped;

    const std::lock_guard guard(mutex_);
    call.number = nextNumber_++;
    // Recording may have been switched on since the call was made.
    call.recording.timeStamp = TimeSinceRecordOrigin(call.recording.absoluteTimeStamp);
    if (role == ActionRole::Destroy) return RecordDestructor(call, dropped);
    liveInstances_.RegisterRecording(call, dropped);
    if (isEnabled_) list_.push_back(std::move(call));
}

void ScenarioRecorder::RecordDestructor(const KeptCall& call, KeptCalls& dropped)
{
    const auto beginning = liveInstances_.RemoveInstance(call.recording, dropped);
    if (!beginning) return;
    if (isEnabled_)
        list_.push_back(call);
    else if (IsListed(*beginning))
        heldBackDestructors_.push_back(call);
}

bool ScenarioRecorder::IsListed(std::uint64_t numberOfLiveCall) const
{
    // With firstListed_ 10 and recording switched off at 20, the calls 10 to 19 are listed; while
    // it is on there is no upper bound.
    return numberOfLiveCall >= firstListed_ && (isEnabled_ || numberOfLiveCall < firstWhileOff_);
}

void ScenarioRecorder::Enable(bool enable)
{
    const std::lock_guard guard(mutex_);
    if (enable)
    {
        // Comes first, because IsListed still needs the old bounds and the old isEnabled_.
        ListWhatIsMissing();
        RestartRecordOrigin();
        firstListed_ = 0;
    }
    else if (isEnabled_)
    {
        // Set on the change from on to off alone; a second switching off would move the bound past
        // calls that were not listed.
        firstWhileOff_ = nextNumber_;
    }
    isEnabled_ = enable;
}

void ScenarioRecorder::ListWhatIsMissing()
{
    KeptCalls missing =
        liveInstances_.GetMissingCalls([this](std::uint64_t number) { return IsListed(number); });

    // Nothing fails after this, so nothing is listed twice.
    list_.reserve(list_.size() + missing.size() + heldBackDestructors_.size());
    std::ranges::move(missing, std::back_inserter(list_));
    std::ranges::move(heldBackDestructors_, std::back_inserter(list_));
    heldBackDestructors_.clear();

    // What happened before the new origin gets the relative time zero. The absolute time and,
    // where that is equal, the number keep the order.
    for (KeptCall& call : list_)
        call.recording.timeStamp = {};
    std::ranges::sort(list_, {}, [](const KeptCall& call) {
        return std::pair(call.recording.absoluteTimeStamp, call.number);
    });
}

void ScenarioRecorder::Clear(ClearState state)
{
    KeptCalls droppedList;
    KeptCalls droppedDestructors;
    LiveInstances droppedInstances;

    const std::lock_guard guard(mutex_);
    std::swap(list_, droppedList);
    std::swap(heldBackDestructors_, droppedDestructors);
    if (state != ClearState::RecordingsOnly) std::swap(liveInstances_, droppedInstances);
    // Marks the calls so far as not listed, so that switching on again can bring back those of
    // live objects, if these were kept.
    firstListed_ = nextNumber_;
}

std::vector<ScenarioRecording> ScenarioRecorder::GetRecords() const
{
    std::vector<ScenarioRecording> recordings;
    const std::lock_guard guard(mutex_);
    recordings.reserve(list_.size());
    for (const KeptCall& call : list_)
        recordings.push_back(call.recording);
    return recordings;
}

}  // namespace Vyk
