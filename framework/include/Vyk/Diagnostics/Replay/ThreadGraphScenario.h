#pragma once

#include <Vyk/Diagnostics/Replay/ScenarioModel.h>
#include <Vyk/Diagnostics/Replay/TargetEvents.h>

#include <list>
#include <vector>

namespace Vyk
{

class TargetScenario;

/// One recorded run of a thread graph: what was scheduled before it began, and what had ended when it did.
/// All lists are in the order of the recording.
class VYK_API ThreadGraphRunScenario
{
public:
    using Prepares = std::vector<const TargetPrepareScenario*>;
    using ProcessROIs = std::vector<const TargetProcessROIScenario*>;
    using DidPrepares = std::vector<const TargetDidPrepareScenario*>;
    using DidProcesses = std::vector<const TargetDidProcessScenario*>;

    ThreadGraphRunScenario() = default;
    ThreadGraphRunScenario(std::chrono::nanoseconds start, const Prepares& prepares,
                           const ProcessROIs& processROIs);

    // Keep the address, which must not be null.

    void AddPrepare(const TargetPrepareScenario* event) { prepares_.push_back(event); }
    void AddProcessROI(const TargetProcessROIScenario* event) { processROIs_.push_back(event); }
    void AddDidPrepare(const TargetDidPrepareScenario* event) { didPrepares_.push_back(event); }
    void AddDidProcess(const TargetDidProcessScenario* event) { didProcesses_.push_back(event); }
    void AddRelatedTarget(const TargetScenario& target) { relatedTargets_.push_back(&target); }

    /// The events follow those that the run holds already.
    void SetEndRun(std::chrono::nanoseconds end, const DidPrepares& didPrepares,
                   const DidProcesses& didProcesses);

    const Prepares& GetTargetPrepares() const { return prepares_; }
    const ProcessROIs& GetTargetProcessROI() const { return processROIs_; }
    const DidPrepares& GetTargetDidPrepares() const { return didPrepares_; }
    const DidProcesses& GetTargetDidProcess() const { return didProcesses_; }
    const std::vector<const TargetScenario*>& GetRelatedTargets() const { return relatedTargets_; }

    // What the target with this instance id scheduled.

    Prepares GetTargetPrepares(const std::string& targetName) const;
    ProcessROIs GetTargetProcessROIs(const std::string& targetName) const;
    /// The prepares, then the regions.
    std::vector<const TargetScheduleActionScenario*> GetTargetScheduledEventsPrepares(
        const std::string& targetName) const;

    // The first event with the schedule id of the action, of whichever target. Null when there is none, and
    // for a null action.

    const TargetPrepareScenario* GetRelatedTargetPrepare(const TargetScheduleActionScenario* action) const;
    const TargetProcessROIScenario* GetRelatedTargetProcessROI(
        const TargetScheduleActionScenario* action) const;
    const TargetDidPrepareScenario* GetRelatedTargetDidPrepare(
        const TargetScheduleActionScenario* action) const;
    const TargetDidProcessScenario* GetRelatedTargetDidProcessROI(
        const TargetScheduleActionScenario* action) const;

    ScenarioLifeTime lifeTime;
    bool isCancelled = false;

private:
    SelfMovable<std::vector<const TargetScenario*>> relatedTargets_;
    SelfMovable<DidPrepares> didPrepares_;
    SelfMovable<DidProcesses> didProcesses_;
    SelfMovable<Prepares> prepares_;
    SelfMovable<ProcessROIs> processROIs_;
};

/// A recorded thread graph, whose life is cut into runs. A run never moves, not even with its graph.
class VYK_API ThreadGraphScenario : public ScenarioModelBase
{
public:
    ThreadGraphScenario() = default;
    ThreadGraphScenario(const std::string& name, const std::chrono::nanoseconds& start,
                        const std::chrono::nanoseconds& absoluteStart, const RecordType& recordType);

    // Keep the address of an event that waits for the next NewRun.

    void AddPrepare(const TargetPrepareScenario& event) { prepares_.push_back(&event); }
    void AddProcessROI(const TargetProcessROIScenario& event) { processROIs_.push_back(&event); }

    // The same for the next EndRun.

    void AddDidPrepare(const TargetDidPrepareScenario& event) { didPrepares_.push_back(&event); }
    void AddDidProcess(const TargetDidProcessScenario& event) { didProcesses_.push_back(&event); }

    void NewRun(const std::chrono::nanoseconds& start);

    /// Completes the last run. Without one the waiting events are dropped.
    void EndRun(const std::chrono::nanoseconds& end);
    void SetLastRunAsCancel();

    /// Throws std::runtime_error when there is no run.
    ThreadGraphRunScenario& GetLastRun();
    const std::list<ThreadGraphRunScenario>& GetRuns() const { return runs_; }

private:
    SelfMovable<std::list<ThreadGraphRunScenario>> runs_;
    SelfMovable<ThreadGraphRunScenario::DidPrepares> didPrepares_;
    SelfMovable<ThreadGraphRunScenario::DidProcesses> didProcesses_;
    SelfMovable<ThreadGraphRunScenario::Prepares> prepares_;
    SelfMovable<ThreadGraphRunScenario::ProcessROIs> processROIs_;
};

}  // namespace Vyk
