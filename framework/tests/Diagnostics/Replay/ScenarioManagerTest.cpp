/*
 * Checks what ScenarioManager makes of a recording, which here is a Lua script. Each fixture test
 * passes a few calls to Load, which writes them behind the kShorthand prelude into a temporary
 * file and hands that file to the manager. The prelude's object helpers append one record per call
 * to ScenarioRecordings, so a record's number fixes its times: the fifth has 50 and 1050. The
 * tests then pick agents, targets, graphs and runs by index and compare them, and the captured log
 * lines, with what those calls should give. The last test needs no Lua and moves models within
 * vectors.
 */
#include <Vyk/Diagnostics/Replay/ScenarioManager.h>

#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <gmock/gmock.h>

using namespace Vyk;
using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;

namespace
{

/// The nth call of the file has the time 10 n and the absolute time 1000 + 10 n.
constexpr const char* kShorthand = R"(
    ScenarioRecordings = {}
    NULL = '(null)'
    local function Class(className)
        return function(id, action, parameters)
            local n = #ScenarioRecordings + 1
            ScenarioRecordings[n] = {className = className, instanceId = id, action = action,
                                     parameters = parameters or {}, timestamp = tostring(10 * n),
                                     timestampAbsolute = tostring(1000 + 10 * n)}
            return ScenarioRecordings[n]
        end
    end
    agent, target, graph = Class("Agent"), Class("Target"), Class("ThreadGraph")
    image, engine, other = Class("Image"), Class("Engine"), Class(NULL)
    function NewTarget(id, agentId)
        return target(id, "Target", {name = "view", mode = "fast", relatedAgent = agentId, isEstimation = false})
    end
    function NewObjects() agent("a", "Agent") NewTarget("t", "a") graph("g", "ThreadGraph") end
    function Profile(caf) return {caf = caf, cafPath = "", profileDescription = "", isNewProfile = true} end
)";

// The members live through a whole test, so a second Load meets a manager that already holds
// models. The manager is declared last and therefore destroyed first, while the log and the folder
// still exist.
class ScenarioReplay : public testing::Test
{
protected:
    // Returns the manager's own verdict, so false is the wanted result for a recording that must
    // be refused. The calls share one Lua chunk with the prelude, so a syntax error in them keeps
    // the prelude from running as well.
    bool Load(const std::string& calls, const std::string& name = "calls.lua")
    {
        VykTest::WriteFile(folder.File(name), kShorthand + calls);
        // Drops the lines of an earlier Load, so that the checks that follow concern this one
        // alone.
        log.Clear();
        return manager.LoadFromFile(folder.File(name));
    }

    template <class Model>
    static const Model& At(const std::list<Model>& models, std::size_t index)
    {
        // Stepping past the end of a list is undefined, so a missing model throws instead, which
        // GoogleTest reports as a failure of the test. A negative index turns into a huge unsigned
        // one and throws too.
        if (index >= models.size()) throw std::out_of_range("too few models");
        return *std::next(models.begin(), index);
    }
    // The index follows the order of construction, and a destroyed object keeps its place: of two
    // agents that lived at one address in turn, the first stays Agent(0).
    const AgentScenario& Agent(int index) const { return At(manager.GetAgentScenarioList(), index); }
    const TargetScenario& Target(int index) const { return At(manager.GetTargetScenarioList(), index); }
    const ThreadGraphScenario& Graph(int index) const
    {
        return At(manager.GetThreadGraphScenarioList(), index);
    }
    // Runs are counted within their graph, so RunOf(0, 1) is the second run of the first graph.
    const ThreadGraphRunScenario& RunOf(int graph, int run) const { return At(Graph(graph).GetRuns(), run); }

    VykTest::TemporaryFolder folder;
    VykTest::LogCapture log{LogLevel::Warning};
    ScenarioManager manager;
};

}  // namespace

// An agent takes the path from the image that is alive under its imageId when it is constructed.
// Agent "b" comes after ~Image and gets nothing, while "c" comes after the second LoadImage and
// gets the new path.
TEST_F(ScenarioReplay, AnAgentGetsTheImageThatLivesAtTheAddress)
{
    ASSERT_TRUE(Load(R"(
        image("i", "LoadImage", {imagePath = "first.nef"})
        agent("a", "Agent", {imageId = "i"})
        image("i", "~Image")
        agent("b", "Agent", {imageId = "i"})
        image("i", "LoadImage", {imagePath = "second.nef"})
        agent("c", "Agent", {imageId = "i", imagePath = 7})
        agent("d", "Agent", {imageId = "i", imagePath = "own.nef"}))"));
    EXPECT_EQ(Agent(0).imagePath, "first.nef");
    EXPECT_EQ(Agent(1).imagePath, "");
    EXPECT_FALSE(Agent(1).isImageLoadRecorded);
    EXPECT_EQ(Agent(2).imagePath, "second.nef");
    EXPECT_TRUE(Agent(2).isImageLoadRecorded);
    // LoadImage is the fifth call and agent "c" the sixth, so 50 shows that the time of the image
    // load is used and not that of the constructor.
    EXPECT_EQ(Agent(2).loadTime, 50ns);
    EXPECT_EQ(Agent(2).absoluteLoadTime, 1050ns);
    // A path of the agent's own wins over that of the image, and then no load counts as recorded.
    // The number 7 given to "c" is no usable path, and is passed over without a warning.
    EXPECT_EQ(Agent(3).imagePath, "own.nef");
    EXPECT_FALSE(Agent(3).isImageLoadRecorded || Agent(3).loadTime);
    EXPECT_THAT(log.Lines(), IsEmpty());
}

// Image facts are taken from Load calls and not from the constructor, which is why agent "a" keeps
// a width of 0. A second Load overwrites the facts of the first one by one.
TEST_F(ScenarioReplay, ALoadDescribesTheImageAnew)
{
    ASSERT_TRUE(Load(R"(
        local facts = {width = 30, height = 20, sampleType = "8u", sampleLayout = "Y", imageFileType = "RGB",
                       colorSpace = "sRGB"}
        agent("a", "Agent", facts)
        agent("b", "Agent", {isEstimation = true})
        agent("b", "Load", facts)
        agent("b", "Load", {width = 1919.9, height = -5, sampleType = 1, sampleLayout = "RGB",
                            imageFileType = "RAW", colorSpace = "wide"}))"));
    EXPECT_EQ(Agent(0).width, 0) << "it was not loaded";
    const AgentScenario& agent = Agent(1);
    EXPECT_EQ(agent.recordType, RecordType::kEstimation);
    EXPECT_EQ(agent.loadTime, 40ns);
    // The fraction of 1919.9 is cut off and the negative height becomes 0.
    EXPECT_EQ(std::pair(agent.width, agent.height), std::pair(1919, 0));
    // The second Load gives sampleType as a number, so "8u" from the first Load stays and the
    // mismatch is logged. The other three fields take their new values.
    EXPECT_THAT((std::vector{agent.sampleType, agent.sampleLayout, agent.imageFileType, agent.colorSpace}),
                ElementsAre("8u", "RGB", "RAW", "wide"));
    EXPECT_THAT(log.Lines(),
                ElementsAre("WARNING `anonymous-namespace'::TraceToAgentScenario: ValueType is not "
                            "correct in \"sampleType\" field (Actual = real, Expected = string)"));
}

// The five profiles have the times 20, 30, 40, 90 and 60, because the fourth has its time
// overwritten and the last keeps that of the sixth call. All five are listed, but the one with
// NULL as its caf never comes into force.
TEST_F(ScenarioReplay, TheProfileInForceIsTheLastOneWithAModule)
{
    ASSERT_TRUE(Load(R"(
        agent("a", "Agent")
        for _, caf in ipairs{"first", NULL, "third"} do agent("a", "SetProfileWithImageInfo", Profile(caf)) end
        agent("a", "SetProfileWithImageInfo", Profile("late")).timestamp = "90"
        agent("a", "SetProfileWithImageInfo", Profile("behind it")))"));
    EXPECT_EQ(Agent(0).GetCalibrationProfileChanges().size(), 5u);
    // At 39 the answer is still "first", since the profile of time 30 is skipped. At 89 it is
    // "third" although "behind it" has the time 60: it stands behind the entry of time 90, so a
    // lookup must not go on past a later entry.
    for (const auto& [time, caf] :
         {std::pair(19ns, "none"), {20ns, "first"}, {39ns, "first"}, {40ns, "third"}, {89ns, "third"}})
    {
        const ProfileInfo* const profile = Agent(0).GetLastCalibrationProfile(time);
        EXPECT_EQ(profile ? profile->caf : "none", caf) << time.count();
    }
}

// Destroying an object frees its id for a new model, and the old model stays in the list. The
// second round of NewObjects must therefore link its target to the second agent, although both
// agents have the id "a".
TEST_F(ScenarioReplay, ObjectsAtOneAddressGetModelsOfTheirOwn)
{
    ASSERT_TRUE(Load(R"(
        NewObjects() graph("g", "~ThreadGraph") target("t", "~Target") agent("a", "~Agent")
        NewObjects())"));
    EXPECT_EQ(Graph(0).lifeTime.ComputeDuration(), 10ns);
    EXPECT_EQ(Target(0).absoluteLifeTime.end, 1050ns);
    EXPECT_EQ(Agent(0).lifeTime.end, 60ns);
    // An object that is never destroyed keeps an end of 0, so the agent constructed at 70 has the
    // duration 0 - 70 = -70.
    EXPECT_EQ(Agent(1).lifeTime.ComputeDuration(), -70ns);
    EXPECT_EQ(Graph(1).name, "g");
    for (const int i : {0, 1})
    {
        EXPECT_EQ(Target(i).agent, &Agent(i));
        EXPECT_THAT(Agent(i).GetRelatedTargets(), ElementsAre(&Target(i)));
    }
}

// Prepare and ProcessROI wait at their graph until its next Run takes them. DidPrepare and
// DidProcess wait until the next CompletedRun, which gives them to the latest run, or drops them
// if there is none yet.
TEST_F(ScenarioReplay, EventsBelongToTheNextRunAndReportsToTheNextCompletion)
{
    ASSERT_TRUE(Load(R"(
        NewObjects() NewTarget("u", "a") graph("h", "ThreadGraph")
        local function On(id, n) return {threadGraph = id, scheduleId = n, roi = {}} end
        target("t", "ProcessROI", On("g", 1))
        target("t", "DidProcess", {scheduleId = 1, status = "before any run"})
        graph("g", "CompletedRun") graph("g", "Cancelled")
        target("u", "Prepare", On("g", 2))
        target("t", "Prepare", On("g", 3))
        graph("g", "Run")
        target("u", "Prepare", On("h", 2))
        target("u", "DidPrepare", {scheduleId = 2, status = "on h"})
        target("t", "Prepare", On("g", 4))
        target("t", "DidPrepare", {scheduleId = 3, status = "first"})
        graph("g", "CompletedRun")
        target("t", "DidPrepare", {scheduleId = 3, status = "second"})
        graph("g", "CompletedRun")
        graph("g", "Run") graph("g", "Run") graph("h", "Run") graph("h", "CompletedRun"))"));
    const ThreadGraphRunScenario& first = RunOf(0, 0);
    // Run is the twelfth call. The second CompletedRun is the nineteenth and moves the end from
    // 170 to 190, as no other run of "g" has started between the two.
    EXPECT_EQ(first.lifeTime.start, 120ns);
    EXPECT_EQ(first.lifeTime.end, 190ns);
    // The Cancelled call came before the first run and must not mark a run that starts later.
    EXPECT_FALSE(first.isCancelled);
    EXPECT_THAT(first.GetRelatedTargets(), ElementsAre(&Target(0), &Target(1)));
    ASSERT_EQ(first.GetTargetPrepares().size(), 2u);
    // Both reports belong to target "t": "first" arrives with the completion at 170 and "second"
    // with that at 190. The DidProcess from before the run went with the CompletedRun that found
    // no run.
    ASSERT_EQ(first.GetTargetDidPrepares().size(), 2u);
    EXPECT_THAT(first.GetTargetDidProcess(), IsEmpty());

    const TargetPrepareScenario* const prepare = first.GetTargetPrepares()[1];
    EXPECT_THAT(first.GetTargetPrepares("t"), ElementsAre(prepare));
    EXPECT_THAT(first.GetTargetProcessROIs("u"), IsEmpty());
    // The result lists prepares before process calls, not by time: the ProcessROI was recorded at
    // 60 and the Prepare at 110.
    EXPECT_THAT(first.GetTargetScheduledEventsPrepares("t"),
                ElementsAre(prepare, first.GetTargetProcessROI().at(0)));
    // Two reports carry schedule id 3, and the lookup returns the earlier one. In the other
    // direction both lead back to the same Prepare.
    EXPECT_EQ(first.GetRelatedTargetDidPrepare(prepare), first.GetTargetDidPrepares()[0]);
    EXPECT_EQ(first.GetRelatedTargetPrepare(first.GetTargetDidPrepares()[1]), prepare);
    EXPECT_EQ(first.GetRelatedTargetProcessROI(prepare), nullptr);
    EXPECT_EQ(first.GetRelatedTargetDidPrepare(nullptr), nullptr);

    // This Prepare was recorded at 150, while the first run was still open, and yet it goes to the
    // run that starts at 200. That run is never completed, so its end stays 0.
    EXPECT_EQ(RunOf(0, 1).GetTargetPrepares().at(0)->scheduleId, 4u);
    EXPECT_EQ(RunOf(0, 1).lifeTime.end, 0ns);
    // The run before it has already taken the waiting events, so none is handed out twice.
    EXPECT_THAT(RunOf(0, 2).GetTargetPrepares(), IsEmpty());
    EXPECT_THAT(Target(0).GetRelatedRuns(), ElementsAre(&first, &RunOf(0, 1)));
    // Target "u" used schedule id 2 on "g" and later on "h". The report follows the later use,
    // which is why none of the reports on "g" is from "u".
    EXPECT_EQ(RunOf(1, 0).GetTargetDidPrepares().at(0)->status, "on h");
    EXPECT_THROW(ThreadGraphScenario().GetLastRun(), std::runtime_error);
}

// Events that still wait at a graph go away with it. The new graph has the same id "g", but its
// run must not receive the Prepare meant for the old one.
TEST_F(ScenarioReplay, ANewGraphInheritsNoTargets)
{
    ASSERT_TRUE(Load(R"(
        NewObjects()
        target("t", "Prepare", {threadGraph = "g"})
        graph("g", "~ThreadGraph") graph("g", "ThreadGraph") graph("g", "Run"))"));
    EXPECT_THAT(RunOf(1, 0).GetRelatedTargets(), IsEmpty());
    EXPECT_THAT(Target(0).GetRelatedRuns(), IsEmpty());
}

// A load that fails while the file is being read must leave the earlier models, configuration and
// save time as they were. A file that can be read replaces all of them, even if it records
// nothing.
TEST_F(ScenarioReplay, OnlyAReadableFileReplacesTheLastOne)
{
    // The reference is taken before the first load and read after several others, so the manager
    // has to update this dictionary in place.
    const Dictionary& config = manager.GetEngineConfigScenario();
    ASSERT_TRUE(Load(R"(
        engine("e", "Initialize", {config = {threads = 1}}) engine("e", "Initialize", {config = {threads = 2}})
        NewObjects() other(NULL, "SaveScenario"))"));
    const AgentScenario* const agent = &Agent(0);

    // The file holds a valid script, so only the upper-case extension can be the reason for the
    // refusal.
    EXPECT_FALSE(Load("", "calls.LUA"));
    EXPECT_TRUE(log.Contains("BuildRecordingsFromFile : Input file is not a lua file ("));
    EXPECT_FALSE(manager.LoadFromFile(folder.File("missing.lua")));
    VykTest::WriteFile(folder.File("sparse.lua"), "");
    // Gives the file a size of 2^43 bytes, or 8 TiB, without writing them. The load has to fail
    // cleanly and not by running out of memory.
    std::filesystem::resize_file(folder.File("sparse.lua"), std::uintmax_t{1} << 43);
    EXPECT_FALSE(manager.LoadFromFile(folder.File("sparse.lua")));
    // A script that does not parse, calls os.exit or clears the table leaves no value to read,
    // hence "invalid type". That the test goes on after os.exit(1) shows that a recording cannot
    // end the host's process.
    for (const auto& [text, type] : {std::pair("agent('cut", "invalid type"),
                                     {"os.exit(1)", "invalid type"},
                                     {"ScenarioRecordings = nil", "invalid type"},
                                     {"ScenarioRecordings = 3", "real"},
                                     {"ScenarioRecordings = {a = 1}", "dictionary"}})
    {
        EXPECT_FALSE(Load(text));
        EXPECT_TRUE(log.Contains(std::string("in \"ScenarioRecordings\" (Actual = ") + type +
                                 ", Expected = value array)"))
            << text;
        EXPECT_TRUE(
            log.Contains("ERROR Vyk::ScenarioManager::LoadFromFile: Failed to build Scenario from file ["));
    }
    // Comparing addresses shows that the old models were kept, not rebuilt with equal content.
    EXPECT_EQ(&Agent(0), agent);
    EXPECT_EQ(config, (Dictionary{{"threads", 2}}));
    EXPECT_EQ(manager.GetSaveTimeStamp(), 60ns);

    // The prelude alone leaves an empty ScenarioRecordings, which is a valid recording without
    // calls.
    ASSERT_TRUE(Load(""));
    EXPECT_TRUE(manager.GetAgentScenarioList().empty() && manager.GetTargetScenarioList().empty() &&
                manager.GetThreadGraphScenarioList().empty());
    EXPECT_TRUE(config.Empty());
    EXPECT_EQ(manager.GetSaveTimeStamp(), 0ns);
}

// Each case damages the second of three records, after all the calls have been made. The load
// succeeds in every case: without a usable class, action or time the record is dropped, while a
// bad instanceId or bad parameters are only reported.
TEST_F(ScenarioReplay, ADamagedRecordIsDroppedOrCompleted)
{
    struct Case
    {
        const char* damage;
        bool kept;
        const char* message;
    };
    // Times must be strings that are numbers from end to end, so both the number 20 and "20 " are
    // refused. 9223372036854775808 is 2^63, one more than a signed 64-bit integer can hold.
    const Case cases[] = {
        {"r.className = nil", false, "in  \"className\" field(Actual = invalid type, Expected = string) "},
        {"r.className = 'Undefined'", false, "trying to match the value of className or action"},
        {"r.className = 'Target'", false, "trying to match the value of className or action"},
        {"r.timestamp = 20", false, "Can't convert the time stamp (timestamp)"},
        {"r.timestamp = '20 '", false, "Can't convert the time stamp (timestamp)"},
        {"r.timestampAbsolute = '9223372036854775808'", false,
         "Can't convert the absolute time stamp (timestampAbsolute)"},
        {"ScenarioRecordings[2] = 'text'", false, "Invalid conversion from 'string' to 'dictionary'"},
        {"r.instanceId = nil", true, "in  \"instanceId\" field"},
        {"r.parameters = {1}", true,
         "in  \"parameters\" field(Actual = value array, Expected = dictionary) "},
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.damage);
        EXPECT_TRUE(
            Load(std::string("agent('a', 'Agent') r = agent('b', 'Agent') agent('c', 'Agent') ") + c.damage));
        EXPECT_EQ(manager.GetAgentScenarioList().size(), c.kept ? 3u : 2u);
        EXPECT_TRUE(log.Contains(c.message)) << testing::PrintToString(log.Lines());
    }
}

// Most calls that do not fit the models are passed over, with or without a warning, and the load
// goes on. Where a handler throws, the load fails and the remaining calls are not processed.
TEST_F(ScenarioReplay, OnlyAnImpossibleCallEndsTheModels)
{
    struct Case
    {
        const char* calls;
        const char* failedClass;  ///< null when the call is only passed over
        const char* message;      ///< null when the handler has none
    };
    const Case cases[] = {
        {"agent('a', 'Agent')", nullptr,
         "WARNING Vyk::ScenarioManager::GetAgentConstructorScenario : AgentScenario a already exists in the "
         "map"},
        {"agent('x', '~Agent')", nullptr,
         "WARNING Vyk::ScenarioManager::GetAgentDestructorScenario : The AgentScenario x doesn't exists in "
         "the map"},
        {"agent('x', 'AddTarget')", nullptr, "GetAgentAddTarget : AgentScenario x doesn't exists in the map"},
        {"agent('a', 'AddTarget', {targetInstance = 'x'})", nullptr,
         "WARNING Vyk::ScenarioManager::GetAgentAddTarget : Target x doesn't exists in the map"},
        {"agent('a', 'SetProfileWithImageInfo', Profile(1))", "Agent", nullptr},
        {"agent('x', 'SetCalibrationModuleContext')", nullptr, nullptr},
        {"agent('a', 'Load', {width = 1e300})", nullptr,
         "\"height\" field (Actual = invalid type, Expected = integer)"},
        {"NewTarget('t', 'a')", nullptr, "TargetScenario t already exists in the map"},
        {"NewTarget('u', 'a').parameters.isEstimation = nil", "Target", nullptr},
        {"agent('a', '~Agent') NewTarget('u', 'a')", nullptr,
         "GetTargetConstructorScenario : AgentScenario a doesn't exists in the map"},
        {"target('x', 'SetParameters')", nullptr, "GetTargetSetParameters : TargetScenario x doesn't exists"},
        {"target('t', 'SetParameters', {mode = 'fast'})", nullptr,
         "GetTargetSetParameters : The call has no \"effectiveParameters\""},
        {"target('x', 'Prepare')", nullptr, "TargetScenario x doesn't exists in the map"},
        {"target('t', 'Prepare', {threadGraph = 'x'})", nullptr,
         "PrepareOrProcessROIScenario : ThreadGraph x doesn't exists in the map"},
        {"target('t', 'ProcessROI', {threadGraph = 'g'})", nullptr, "Cannot cast the Value as a ValueArray."},
        {"target('t', 'DidProcess', {scheduleId = 9})", nullptr, nullptr},
        {"target('t', 'Prepare', {threadGraph = 'g'}) graph('g', '~ThreadGraph') target('t', 'DidPrepare')",
         nullptr, "DidPrepareOrDidProcessScenario : ThreadGraph g doesn't exists in the map"},
        {"graph('g', 'ThreadGraph')", nullptr, "ThreadGraphScenario g already exists in the map"},
        {"graph('x', '~ThreadGraph')", nullptr, "GetThreadGraphDestructorScenario : ThreadGraphScenario x"},
        {"graph('x', 'Run')", nullptr,
         "WARNING Vyk::ScenarioManager::GetThreadGraphRunScenario : ThreadGraphScenario x doesn't exists in "
         "the map"},
        {"graph('x', 'CompletedRun')", nullptr, "GetThreadGraphCompletedRun : ThreadGraphScenario x"},
        {"graph('x', 'Cancelled')", nullptr, "GetThreadGraphCancelled : ThreadGraphScenario x"},
        {"graph('x', 'Reset')", nullptr, nullptr},
        {"engine('e', 'Initialize')", "Engine", nullptr},
        {"engine('e', 'Initialize', {config = {}})", nullptr, nullptr},
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.calls);
        EXPECT_EQ(Load(std::string("NewObjects() ") + c.calls + " agent('last', 'Agent')"), !c.failedClass);
        // Agent "last" is recorded behind the call under test, so it tells whether processing went
        // on. After a failure the models built up to then remain, and the newest agent is "a" from
        // NewObjects.
        EXPECT_EQ(manager.GetAgentScenarioList().back().name, c.failedClass ? "a" : "last");
        std::vector<std::string> lines = log.Lines();
        if (c.failedClass)
        {
            ASSERT_GE(lines.size(), 2u);
            EXPECT_THAT(lines.back(),
                        testing::EndsWith("An error has occurred while computing agent scenario list"));
            EXPECT_THAT(lines.end()[-2],
                        testing::EndsWith(std::string("Failed to process the trace ") + c.failedClass));
            // Takes off the two lines that every failed load ends with, so that a case without a
            // message can demand that nothing else was logged.
            lines.resize(lines.size() - 2);
        }
        if (c.message)
            EXPECT_THAT(lines, testing::Contains(testing::HasSubstr(c.message)));
        else
            EXPECT_THAT(lines, IsEmpty());
    }
}

// Many separate rectangles make regions slow to build, so a load must give up instead of keeping
// the host waiting. Dots leaves a gap between its rectangles so that they cannot merge.
TEST_F(ScenarioReplay, RefusesRegionsThatTakeTooLongToBuild)
{
    const std::string shorthand = R"(
        NewObjects()
        roi = {}
        function Dots(n) for i = 1, n do roi[#roi + 1] = {2 * i, 0, 1, 1} end end
        function Bars(n) for i = 1, n do roi[#roi + 1] = {0, 2 * i, 999, 1} end end
        function Posts(n) for i = 1, n do roi[#roi + 1] = {2 * i, 0, 1, 999} end end
        function Process(n) for i = 1, n do target("t", "ProcessROI", {threadGraph = "g", roi = roi}) end end
    )";
    // Two regions of 1000 rectangles each are still accepted, which shows that the refusals below
    // come from the amount and not from the shape.
    EXPECT_TRUE(Load(shorthand + "Dots(1000) Process(2)"));
    // The cases exceed the limit in three ways: 10000 rectangles in one region, 100 regions of
    // 1000 that are each acceptable alone, and 200 long strips. The strips cross at 100 * 100 =
    // 10000 places, so a short list can still make a large region.
    for (const char* calls :
         {"Dots(10000) Process(1)", "Dots(1000) Process(100)", "Bars(100) Posts(100) Process(1)"})
    {
        EXPECT_FALSE(Load(shorthand + calls)) << calls;
        EXPECT_TRUE(log.Contains("The regions of the recording have too many rectangles")) << calls;
    }
}

// A host may filter a vector by moving the models it keeps towards the front. As long as none has
// been removed, each model is moved onto itself, and its strings, lists and region must survive
// that.
TEST(ScenarioModels, SurviveThatAHostThinsOutAVector)
{
    const auto keepAll = [](auto& models) {
        std::size_t count = 0;
        // Nothing is filtered out, so count equals the model's own index and both sides name the
        // same object.
        for (auto& model : models)
            models[count++] = std::move(model);
    };
    const AgentScenario agent;
    const ThreadGraphRunScenario run;
    std::vector targets{TargetScenario(agent, "id", 1ns, 2ns, "name", "mode", RecordType::kStandard)};
    targets[0].AddRelatedRun(run);
    keepAll(targets);
    EXPECT_EQ(targets[0].name + targets[0].targetName + targets[0].mode, "idnamemode");
    // The target keeps the address of the run, not a copy, so the run has to outlive it.
    EXPECT_THAT(targets[0].GetRelatedRuns(), ElementsAre(&run));

    std::vector events{TargetProcessROIScenario(1ns, 2ns, "id", 3, false, 0, 0, Rect(1, 2, 3, 4), {})};
    keepAll(events);
    EXPECT_EQ(events[0].targetName, "id");
    EXPECT_EQ(events[0].roi, Region(Rect(1, 2, 3, 4)));
}
