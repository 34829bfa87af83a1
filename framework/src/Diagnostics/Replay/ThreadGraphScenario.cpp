/*
 * Groups the schedule events of a thread graph into runs and answers which events of a run belong
 * together. Events wait in the ThreadGraphScenario: NewRun hands the waiting prepares and ROI
 * requests to a new run, and EndRun hands the waiting results to the last one. The runs hold
 * pointers only, so the events themselves must outlive them. Within a run, the schedule id links a
 * request to its results.
 */
#include <Vyk/Diagnostics/Replay/ThreadGraphScenario.h>

#include <algorithm>
#include <stdexcept>

namespace Vyk
{

namespace
{

// The vector is taken by value, so the filter works on a copy and the run keeps all its events.
template <class Event>
std::vector<const Event*> OfTarget(std::vector<const Event*> events, const std::string& targetName)
{
    std::erase_if(events, [&](const Event* event) { return event->targetName != targetName; });
    return events;
}

// Gives the first event with the action's schedule id, or null when there is none or the action is
// null. Later events with the same id are not found this way.
template <class Event>
const Event* RelatedTo(const std::vector<const Event*>& events, const TargetScheduleActionScenario* action)
{
    if (!action) return nullptr;
    const auto found = std::ranges::find_if(
        events, [&](const Event* event) { return event && event->scheduleId == action->scheduleId; });
    return found == events.end() ? nullptr : *found;
}

template <class To, class From>
void Append(std::vector<To>& events, const std::vector<From>& more)
{
    events.insert(events.end(), more.begin(), more.end());
}

}  // namespace

ThreadGraphRunScenario::ThreadGraphRunScenario(std::chrono::nanoseconds start, const Prepares& prepares,
                                               const ProcessROIs& processROIs)
    : prepares_(prepares), processROIs_(processROIs)
{
    lifeTime.start = start;
}

// Results are appended, while the end time is overwritten: a second call for the same run adds its
// results to the first ones and keeps the later call's end.
void ThreadGraphRunScenario::SetEndRun(std::chrono::nanoseconds end, const DidPrepares& didPrepares,
                                       const DidProcesses& didProcesses)
{
    lifeTime.end = end;
    Append(didPrepares_, didPrepares);
    Append(didProcesses_, didProcesses);
}

ThreadGraphRunScenario::Prepares ThreadGraphRunScenario::GetTargetPrepares(
    const std::string& targetName) const
{
    return OfTarget(prepares_, targetName);
}

ThreadGraphRunScenario::ProcessROIs ThreadGraphRunScenario::GetTargetProcessROIs(
    const std::string& targetName) const
{
    return OfTarget(processROIs_, targetName);
}

std::vector<const TargetScheduleActionScenario*> ThreadGraphRunScenario::GetTargetScheduledEventsPrepares(
    const std::string& targetName) const
{
    // Pointers to both kinds are converted to their common base. Prepares come first, then ROI
    // requests; the list is not sorted by time.
    std::vector<const TargetScheduleActionScenario*> events(prepares_.begin(), prepares_.end());
    Append(events, processROIs_);
    return OfTarget(std::move(events), targetName);
}

const TargetPrepareScenario* ThreadGraphRunScenario::GetRelatedTargetPrepare(
    const TargetScheduleActionScenario* action) const
{
    return RelatedTo(prepares_, action);
}

const TargetProcessROIScenario* ThreadGraphRunScenario::GetRelatedTargetProcessROI(
    const TargetScheduleActionScenario* action) const
{
    return RelatedTo(processROIs_, action);
}

const TargetDidPrepareScenario* ThreadGraphRunScenario::GetRelatedTargetDidPrepare(
    const TargetScheduleActionScenario* action) const
{
    return RelatedTo(didPrepares_, action);
}

const TargetDidProcessScenario* ThreadGraphRunScenario::GetRelatedTargetDidProcessROI(
    const TargetScheduleActionScenario* action) const
{
    return RelatedTo(didProcesses_, action);
}

ThreadGraphScenario::ThreadGraphScenario(const std::string& name, const std::chrono::nanoseconds& start,
                                         const std::chrono::nanoseconds& absoluteStart,
                                         const RecordType& recordType)
    : ScenarioModelBase(name, start, absoluteStart, recordType)
{
}

void ThreadGraphScenario::NewRun(const std::chrono::nanoseconds& start)
{
    // The run must take its copies before the two lists are cleared. Clearing keeps these events
    // from showing up again in the next run.
    runs_.emplace_back(start, prepares_, processROIs_);
    prepares_.clear();
    processROIs_.clear();
}

void ThreadGraphScenario::EndRun(const std::chrono::nanoseconds& end)
{
    // Without a run, the waiting results are dropped, so that they can't end up in a run that
    // starts later.
    if (!runs_.empty()) runs_.back().SetEndRun(end, didPrepares_, didProcesses_);
    didPrepares_.clear();
    didProcesses_.clear();
}

void ThreadGraphScenario::SetLastRunAsCancel()
{
    if (!runs_.empty()) runs_.back().isCancelled = true;
}

ThreadGraphRunScenario& ThreadGraphScenario::GetLastRun()
{
    // There is no run to refer to before the first NewRun, hence the exception; SetLastRunAsCancel
    // just does nothing in that case.
    if (runs_.empty()) throw std::runtime_error("ThreadGraphScenario " + name + " has no run");
    return runs_.back();
}

}  // namespace Vyk
