#pragma once

#include <Vyk/Foundation/Export.h>

#include <memory>
#include <string>

namespace Vyk
{

class ScenarioAction;

/// The action that all copies of a ScenarioAction share. It never changes.
struct VYK_API BaseScenarioAction
{
    virtual ~BaseScenarioAction() = default;
    virtual std::string GetActionAsString() const = 0;
    virtual int GetActionAsInt() const = 0;
    virtual bool IsAction(const ScenarioAction& other) const = 0;
};

/// What a recorded call was: the class of the object, and an action of that class. Agents, targets and the
/// engine are the host's objects; only the host records their calls. ScenarioManager looks for these
/// parameters (kScenarioKey... in ScenarioKeys.h); with * it reads no further at a call that lacks them:
///
///     Agent   kConstructor          what ImageScenario() gives; ImagePath for an image from elsewhere
///             kLoad                 what ImageScenario() gives
///             kSetProfileImageInfo  Caf*, CafPath*, ProfileDescription*, IsNewProfile* (a bool)
///             kAddTarget            TargetInstanceId, EffectiveParameters (a Dictionary)
///     Target  kConstructor          TargetName*, TargetMode*, RelatedAgent*
///             kSetParameters        EffectiveParameters
///             kPrepare              ThreadGraph, ScheduleId, Scale, Priority
///             kProcessROI           the same, and ROI (ToValueArray in RegionValues.h)
///             kDidPrepare, kDidProcessROI  ScheduleId, Status
///     Engine  kInitialize           Config* (a Dictionary)
class VYK_API ScenarioAction
{
public:
    enum class ClassName : int
    {
        Agent = 0,
        Target = 1,
        ThreadGraph = 2,
        Image = 3,
        Engine = 4,
        Other = 5,  ///< calls without an object; its text is "(null)"
        Undefined = 6,
    };
    enum class FromAgent : int
    {
        kConstructor = 0,
        kDestructor = 1,
        kLoad = 2,
        kSetProfileImageInfo = 3,
        kSetCalibrationModuleContext = 4,
        kAddTarget = 5,
        kUndefined = 6,
    };
    enum class FromTarget : int
    {
        kConstructor = 0,
        kDestructor = 1,
        kSetParameters = 2,
        kPrepare = 3,
        kProcessROI = 4,
        kDidPrepare = 5,
        kDidProcessROI = 6,
        kUndefined = 7,
    };
    enum class FromThreadGraph : int
    {
        kConstructor = 0,
        kDestructor = 1,
        kRun = 2,
        kCompletedRun = 3,
        kReset = 4,
        kCancelled = 5,
        kUndefined = 6,
    };
    enum class FromImage : int
    {
        kLoad = 0,
        kDestructor = 1,
        kUndefined = 2,
    };
    enum class FromEngine : int
    {
        kInitialize = 0,
        kUndefined = 2,
    };
    enum class FromOther : int
    {
        kSaveScenario = 0,
        kUndefined = 1,
    };

    ScenarioAction(FromAgent action);
    ScenarioAction(FromTarget action);
    ScenarioAction(FromThreadGraph action);
    ScenarioAction(FromImage action);
    ScenarioAction(FromEngine action);
    ScenarioAction(FromOther action);

    /// From the texts of a recording file. An unknown class gives ClassName::Undefined and no action, an
    /// unknown action the kUndefined of its class; both are logged.
    ScenarioAction(const std::string& className, const std::string& action);

    ClassName GetName() const { return className_; }
    std::string GetNameAsString() const;

    // Without an action, as after a move, these give null, an empty text, -1 and false.
    BaseScenarioAction* GetBaseScenarioAction() const { return action_.get(); }
    std::string GetActionAsString() const;
    int GetActionAsInt() const;
    bool IsAction(const ScenarioAction& other) const;

    /// Adding a target and initialising the engine count too.
    bool IsActionConstructorOrLoad() const;
    bool IsActionLoad() const;
    bool IsActionDestructor() const;

private:
    ScenarioAction(ClassName className, int action);

    std::shared_ptr<BaseScenarioAction> action_;
    ClassName className_;
};

}  // namespace Vyk
