/*
 * Checks the mapping between the enumerators of recorded actions and the pairs of class name and
 * action name that stand for them. One table is used in both directions: enumerators are turned
 * into names, and the names are parsed back and compared with every row. A second table feeds in
 * names that do not exist and checks what remains of the action and which message is logged.
 */
#include <Vyk/Diagnostics/Recording/ScenarioAction.h>

#include "Support/LogCapture.h"

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

using Action = ScenarioAction;
using Agent = Action::FromAgent;
using Target = Action::FromTarget;
using Graph = Action::FromThreadGraph;

/// The names are those of stored files.
TEST(ScenarioAction, HasItsNamesAndKind)
{
    // The kinds drive three predicates: a load also counts as a constructor, but a constructor
    // does not count as a load. Adding a target and initializing the engine count as beginnings
    // too.
    enum Kind
    {
        kOther,
        kBegins,
        kLoads,
        kEnds
    };
    // Some names differ from their enumerators, such as "DidProcess" for kDidProcessROI, so a name
    // cannot be derived from the identifier.
    const std::tuple<Action, const char*, const char*, Kind> cases[] = {
        {Agent::kConstructor, "Agent", "Agent", kBegins},
        {Agent::kDestructor, "Agent", "~Agent", kEnds},
        {Agent::kLoad, "Agent", "Load", kLoads},
        {Agent::kSetProfileImageInfo, "Agent", "SetProfileWithImageInfo", kOther},
        {Agent::kSetCalibrationModuleContext, "Agent", "SetCalibrationModuleContext", kOther},
        {Agent::kAddTarget, "Agent", "AddTarget", kBegins},
        {Target::kConstructor, "Target", "Target", kBegins},
        {Target::kDestructor, "Target", "~Target", kEnds},
        {Target::kSetParameters, "Target", "SetParameters", kOther},
        {Target::kPrepare, "Target", "Prepare", kOther},
        {Target::kProcessROI, "Target", "ProcessROI", kOther},
        {Target::kDidPrepare, "Target", "DidPrepare", kOther},
        {Target::kDidProcessROI, "Target", "DidProcess", kOther},
        {Graph::kConstructor, "ThreadGraph", "ThreadGraph", kBegins},
        {Graph::kDestructor, "ThreadGraph", "~ThreadGraph", kEnds},
        {Graph::kRun, "ThreadGraph", "Run", kOther},
        {Graph::kCompletedRun, "ThreadGraph", "CompletedRun", kOther},
        {Graph::kReset, "ThreadGraph", "Reset", kOther},
        {Graph::kCancelled, "ThreadGraph", "Cancelled", kOther},
        {Action::FromImage::kLoad, "Image", "LoadImage", kLoads},
        {Action::FromImage::kDestructor, "Image", "~Image", kEnds},
        {Action::FromEngine::kInitialize, "Engine", "Initialize", kBegins},
        {Action::FromOther::kSaveScenario, "(null)", "SaveScenario", kOther},
    };
    for (const auto& [action, className, name, kind] : cases)
    {
        SCOPED_TRACE(name);
        EXPECT_EQ(action.GetNameAsString(), className);
        EXPECT_EQ(action.GetActionAsString(), name);
        EXPECT_EQ(action.IsActionConstructorOrLoad(), kind == kBegins || kind == kLoads);
        EXPECT_EQ(action.IsActionLoad(), kind == kLoads);
        EXPECT_EQ(action.IsActionDestructor(), kind == kEnds);
        // Comparing row addresses makes a match right only for the row itself, so an action that
        // is taken for one of another class, or for a neighbour in its own, fails here.
        for (const auto& other : cases)
            EXPECT_EQ(Action(className, name).IsAction(std::get<Action>(other)),
                      &std::get<Action>(other) == &action);
    }
}

TEST(ScenarioAction, ReportsUnknownNames)
{
    // A value of -1 goes with an unusable class: the class then reads "Undefined" and the action
    // name is empty. With a known class and an unknown action, the class name is kept and the
    // action gets a number, such as 7 for Target, that reads back as "Undefined".
    const std::tuple<const char*, const char*, int, const char*> cases[] = {
        {"Other", "SaveScenario", -1,
         "WARNING Vyk::ScenarioAction::ScenarioAction : \"Other\" is not a valid className"},
        {"Undefined", "Load", -1,
         "ERROR Vyk::ScenarioAction::ScenarioAction : 6 className enum is not handled"},
        {"Target", "Run", 7, "ERROR Vyk::CreateScenarioActionFromStrings : \"Run\" is not a valid action"},
        {"Engine", "", 2, "ERROR Vyk::CreateScenarioActionFromStrings : \"\" is not a valid action"},
    };
    for (const auto& [className, name, value, message] : cases)
    {
        const VykTest::LogCapture log;
        const Action action(className, name);
        EXPECT_EQ(action.GetActionAsInt(), value);
        EXPECT_EQ(action.GetActionAsString(), value < 0 ? "" : "Undefined");
        EXPECT_EQ(action.GetNameAsString(), value < 0 ? "Undefined" : className);
        // An action without a usable class equals nothing, not even itself.
        EXPECT_EQ(action.IsAction(action), value >= 0);
        // The whole log is compared, so the getters called above must not add messages of their
        // own.
        EXPECT_EQ(log.Lines(), std::vector<std::string>{message});
    }
    const VykTest::LogCapture log;
    // A number without a name gives an empty string and an error, unlike a failed parse, which
    // gives "Undefined".
    EXPECT_EQ(Action(Action::FromEngine{1}).GetActionAsString(), "");
    EXPECT_TRUE(log.Contains("::FromEngine,4>::GetActionAsString : enumeration is not handled"));
}

}  // namespace
