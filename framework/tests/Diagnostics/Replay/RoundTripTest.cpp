// A host records a session; the stock interpreter and the manager both read the file.

#include <Vyk/Core/TileImage.h>
#include <Vyk/Diagnostics/Recording/CallRecording.h>
#include <Vyk/Diagnostics/Recording/ImageScenario.h>
#include <Vyk/Diagnostics/Recording/RegionValues.h>
#include <Vyk/Diagnostics/Recording/ScenarioKeys.h>
#include <Vyk/Diagnostics/Replay/ScenarioManager.h>
#include <Vyk/Foundation/Text/TextFormat.h>
#include <Vyk/Foundation/Threads/Progress.h>
#include <Vyk/Foundation/Threads/ThreadGraph.h>
#include <Vyk/ImageIO/LoadImage.h>

#include "Support/JpegFile.h"
#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <cstdlib>
#include <functional>
#include <sstream>

#include <gmock/gmock.h>

using namespace Vyk;
using namespace std::chrono_literals;
using std::chrono::nanoseconds;
using testing::ElementsAre;
using testing::IsEmpty;

namespace
{

using Agent = ScenarioAction::FromAgent;
using Target = ScenarioAction::FromTarget;
using Graph = ScenarioAction::FromThreadGraph;

// Must print an address exactly as the recorder does, because the tests find an object's records
// by comparing this text with their instance ids.
std::string Id(const void* object) { return Format("%p", object); }

void Record(const void* object, const ScenarioAction& action, const Dictionary& parameters = {})
{
    const RecordScenarioTrace trace(object, action, parameters);
}

// Stands in for an agent of the host and records its beginning and end. The graph member is built
// before the constructor's body and destroyed after the destructor's, so the graph's lifetime
// encloses the agent's under the same id. Whoever reads the records must therefore go by class as
// well as by id.
struct HostAgent
{
    explicit HostAgent(const Image& image) { Record(this, Agent::kConstructor, ImageScenario(image, true)); }
    ~HostAgent() { Record(this, Agent::kDestructor); }

    ThreadGraph graph;  ///< at the same address
};

// Stands in for a target. Its start takes two records: one of its own with name, mode and agent,
// and one on the agent that carries the starting parameters.
struct HostTarget
{
    HostTarget(const HostAgent& agent, const char* name, const Dictionary& parameters)
    {
        Record(this, Target::kConstructor,
               {{kScenarioKeyTargetName, name},
                {kScenarioKeyTargetMode, "screen"},
                {kScenarioKeyRelatedAgent, Id(&agent)}});
        Record(&agent, Agent::kAddTarget,
               {{kScenarioKeyTargetInstanceId, Id(this)}, {kScenarioKeyEffectiveParameters, parameters}});
    }
    ~HostTarget() { Record(this, Target::kDestructor); }

    /// Without a region it prepares.
    void Schedule(ThreadGraph& graph, unsigned int id, const Region& roi = {}, bool cancels = false) const
    {
        // An empty region selects the prepare call; the region key is still written then, as an
        // empty array.
        const bool prepares = roi.IsEmpty();
        Record(this, prepares ? Target::kPrepare : Target::kProcessROI,
               {{kScenarioKeyThreadGraph, Id(&graph)},
                {kScenarioKeyScheduleId, id},
                {kScenarioKeyScale, 2},
                {kScenarioKeyPriority, -3},
                {kScenarioKeyROI, ToValueArray(roi)}});
        // The request is recorded now, but its outcome only when the graph runs the task. The
        // values are copied because the task outlives this call, while the target itself is
        // captured by pointer and must stay alive until the run is over. The id is also the task's
        // name, so it has to be new within the graph or the task is not added.
        graph.AddTaskIfNotExist(std::to_string(id), [=, this](Progress& progress) {
            // Cancelling does not stop the task itself: the outcome is still recorded, with the
            // status "cancelled", and it is the graph's run that returns false.
            if (cancels) progress.Cancel();
            Record(this, prepares ? Target::kDidPrepare : Target::kDidProcessROI,
                   {{kScenarioKeyScheduleId, id}, {kScenarioKeyStatus, cancels ? "cancelled" : "done"}});
        });
    }
};

// Each run gets a fresh Progress, so a cancelled run does not carry over into the next one.
bool RunGraph(ThreadGraph& graph)
{
    Progress progress;
    return graph.Run(progress, "");
}

// Both print a record in the same way.

constexpr const char* kPrintRecords = R"(
    dofile(arg[1])
    local function Show(value)
        if type(value) == "number" then return string.format("%.17g", value) end
        if type(value) == "string" then return "<" .. value:gsub("\n", "|") .. ">" end
        if type(value) ~= "table" then return tostring(value) end
        local keys, text = {}, "{"
        for key in pairs(value) do keys[#keys + 1] = key end
        table.sort(keys)
        for _, key in ipairs(keys) do text = text .. key .. "=" .. Show(value[key]) .. "," end
        return text .. "}"
    end
    for _, r in ipairs(ScenarioRecordings) do
        print(r.className, r.instanceId, r.action, Show(r.parameters), Show(r.timestamp), Show(r.timestampAbsolute))
    end
)";

// Mirrors the Lua function above, and the two must change together because their output is
// compared as text. Both sides print numbers as doubles with 17 significant digits, enough to tell
// any two doubles apart.
std::string Show(const Value& value)
{
    std::string text;
    const auto add = [&](const std::string& key, const Value& entry) {
        text += key + "=" + Show(entry) + ",";
        return true;
    };
    switch (value.Type())
    {
        case ValueType::Boolean: return value.AsBool() ? "true" : "false";
        case ValueType::String:
            text = value.AsString();
            // Keeps each record on one line, since the comparison reads the output line by line.
            std::ranges::replace(text, '\n', '|');
            return "<" + text + ">";
        case ValueType::Dictionary:
            // Lua visits table keys in no fixed order, so both sides sort them.
            value.AsDictionary().Apply(Dictionary::TraversalOrder::Sorted, add);
            return "{" + text + "}";
        case ValueType::ValueArray:
            // A Lua list is a table with keys from 1, so element 0 is printed as "1=". An empty
            // list and an empty dictionary both give "{}".
            for (int i = 0; i < value.AsValueArray().Count(); ++i)
                add(std::to_string(i + 1), value.AsValueArray()[i]);
            return "{" + text + "}";
        default: return Format("%.17g", value.AsDouble());
    }
}

// The tabs are those that Lua's print puts between its arguments. The time stamps stand in angle
// brackets because the file holds them as strings, not as numbers.
std::string Show(const ScenarioRecording& call)
{
    return call.action.GetNameAsString() + "\t" + call.instanceId + "\t" + call.action.GetActionAsString() +
           "\t" + Show(call.parameters) + "\t<" + std::to_string(call.timeStamp.count()) + ">\t<" +
           std::to_string(call.absoluteTimeStamp.count()) + ">";
}

// Records one session before each test and writes it to a file, so the tests only read. It keeps
// the calls as they were in memory for comparison with what comes back.
class RecordingRoundTrip : public testing::Test
{
protected:
    // Recordings outlast a test, so they are wiped both before the session and after it.
    static void Forget()
    {
        EnableScenarioTraces(false);
        ClearScenarioTraces(ClearState::All);
    }
    void TearDown() override { Forget(); }

    void SetUp() override
    {
        Forget();
        // The integer only lends its address as the id of the engine.
        const int engine = 0;
        Record(&engine, ScenarioAction::FromEngine::kInitialize, {{kScenarioKeyConfig, config}});
        SharedPtr<Image> image = LoadNew(firstPath, 64, 48);
        ASSERT_TRUE(image);
        // The optionals let SetUp end each lifetime at a chosen point of the session.
        std::optional<HostAgent> firstAgent(std::in_place, *image);
        std::optional<HostTarget> view(std::in_place, *firstAgent, "view", plain);
        std::optional<HostTarget> loupe(std::in_place, *firstAgent, "loupe", plain);
        std::optional<ThreadGraph> graph(std::in_place);
        imageId = Id(image.get());
        graphId = Id(&*graph);

        // Everything above happened while traces were off, yet the engine's configuration, the
        // image, the agent, its targets and the graph must still be known in the saved file.
        EnableScenarioTraces(true);
        // This request comes before the parameters are edited and the one with a region after it,
        // so the two must be read back with different parameters.
        view->Schedule(*graph, 1);
        Record(&*view, Target::kSetParameters, {{kScenarioKeyEffectiveParameters, edited}});
        Record(&*firstAgent, Agent::kSetProfileImageInfo,
               {{kScenarioKeyCaf, "0x10"},
                {kScenarioKeyCafPath, "/modules/kit.caf"},
                {kScenarioKeyProfileDescription, "Kit lens"},
                {kScenarioKeyIsNewProfile, true}});
        view->Schedule(*graph, 2, roi);
        loupe->Schedule(*graph, 3);
        ASSERT_TRUE(RunGraph(*graph));
        // 4000000000 is above INT_MAX, 2147483647, but fits an unsigned 32-bit integer, so reading
        // the id as signed would show.
        loupe->Schedule(*graph, 4000000000, roi, true);
        ASSERT_FALSE(RunGraph(*graph));

        EnableScenarioTraces(false);
        // Destroys the graph and builds another in the same storage, so both have one id. Although
        // traces are off, the end of the first must still be recorded, or the runs of both would
        // fall to a single graph.
        graph.emplace();
        EnableScenarioTraces(true);

        view.reset();
        loupe.reset();
        firstAgent.reset();
        image = nullptr;
        image = LoadNew(secondPath, 24, 32);
        ASSERT_TRUE(image);
        // These two live until SetUp returns, which is after the file is written, so the file has
        // no end for them.
        const HostAgent secondAgent(*image);
        const HostTarget print(secondAgent, "print", edited);
        print.Schedule(*graph, 5);
        ASSERT_TRUE(RunGraph(*graph));

        // Taken before saving, because writing the file adds a record of its own.
        calls = GetScenarioRecordings();
        // The times on either side of the write give the bounds for the save time stamp.
        beforeSave = ComputeTimePointSinceRecordOrigin();
        ASSERT_TRUE(WriteRecordsIntoFile(file));
        afterSave = ComputeTimePointSinceRecordOrigin();
    }

    static SharedPtr<Image> LoadNew(const std::string& path, int width, int height)
    {
        VykTest::WriteFile(path, VykTest::EncodeJpeg(VykTest::MakeJpegPixels(width, height, 3)));
        return SharedPtr(LoadFullImage(path, {}, nullptr, nullptr));
    }

    /// The object's calls of one kind.
    std::vector<ScenarioRecording> Calls(const std::string& id, const ScenarioAction& action) const
    {
        // Objects may share an address over time, so the result can hold calls of several objects,
        // in the order of recording.
        std::vector<ScenarioRecording> found;
        for (const ScenarioRecording& call : calls)
            if (call.instanceId == id && call.action.IsAction(action)) found.push_back(call);
        return found;
    }

    // Declared first because the paths below are built from it, and members are initialized in
    // order of declaration.
    const VykTest::TemporaryFolder folder;
    const std::string file = folder.File("session.lua");
    // The apostrophe, the double quotes and the non-ASCII letter must survive being written as a
    // Lua string.
    const std::string firstPath = folder.File("Müller's \"best\".jpg");
    // "]]" would close a Lua long string early.
    const std::string secondPath = folder.File("second]].jpg");
    // A key with a space, like the reserved word "end" below, cannot stand as a bare name in a Lua
    // table.
    const Dictionary config{{"threads", 4}, {"use GPU", false}};
    const Dictionary plain{{"exposure", 0}};
    // 0.1 has no exact binary form, so it shows whether enough digits are written. The note begins
    // with a newline, which Lua drops at the start of a long string, and contains the brackets
    // that delimit one.
    const Dictionary edited{{"exposure", 0.1}, {"end", Dictionary{{"note", "\ntwo [[lines]]"}}}};
    const Region roi{std::vector<Rect>{{0, 0, 16, 8}, {32, 24, 8, 16}}};

    std::string imageId, graphId;
    std::vector<ScenarioRecording> calls;
    nanoseconds beforeSave{}, afterSave{};
};

}  // namespace

// Each case leaves a gap in the recording. The file must load all the same, and a run is expected
// back only where the record still holds the creation of its graph.
TEST(RecordedSession, LoadsWhateverWasMissed)
{
    using enum ClearState;
    std::optional<ThreadGraph> graph;
    std::unique_ptr<HostAgent> agent;
    std::unique_ptr<HostTarget> target;
    const SharedPtr image(new TileImage(8, 8, kSampleType8u, kSampleLayoutRGB_Planar));
    const auto run = [&] {
        graph->AddTaskIfNotExist("task", [](Progress&) {});
        RunGraph(*graph);
    };
    // Stronger than switching traces off, under which the graph replaced in the fixture still
    // leaves its records. The scope object needs a name, or it would end before act() is called.
    const auto silently = [](auto act) {
        const RecordScope silence(ScopeState::NoRecording);
        act();
    };
    // The number in each row is how many runs the manager should find over all graphs.
    const std::tuple<const char*, std::function<void()>, std::size_t> cases[] = {
        {"cleared before an older graph runs",
         [&] {
             graph.emplace();
             EnableScenarioTraces(true);
             ClearScenarioTraces(RecordingsOnly);
             run();
         },
         0},
        {"forgotten before an older graph runs",
         [&] {
             graph.emplace();
             ClearScenarioTraces(All);
             EnableScenarioTraces(true);
             run();
         },
         0},
        {"an agent ends before its target",
         [&] {
             agent = std::make_unique<HostAgent>(*image);
             target = std::make_unique<HostTarget>(*agent, "view", Dictionary());
             // The target goes on being used after its agent has ended, the reverse of the usual
             // order.
             agent = nullptr;
             EnableScenarioTraces(true);
             graph.emplace();
             target->Schedule(*graph, 1);
             run();
         },
         1},
        {"an older agent gets a target",
         [&] {
             agent = std::make_unique<HostAgent>(*image);
             EnableScenarioTraces(true);
             ClearScenarioTraces(RecordingsOnly);
             target = std::make_unique<HostTarget>(*agent, "view", Dictionary());
         },
         0},
        {"a graph ends unseen, and the next one gets its address",
         [&] {
             EnableScenarioTraces(true);
             graph.emplace();
             run();
             // The optional reuses its storage, so the next graph has the same id and no end is
             // recorded between the two beginnings. Both runs must still be found.
             silently([&] { graph.reset(); });
             graph.emplace();
             run();
         },
         2},
        {"a graph is made unseen",
         [&] {
             EnableScenarioTraces(true);
             silently([&] { graph.emplace(); });
             run();
         },
         0},
    };
    for (const auto& [name, act, runs] : cases)
    {
        SCOPED_TRACE(name);
        const VykTest::LogCapture log;
        act();
        const VykTest::TemporaryFolder folder;
        ASSERT_TRUE(WriteRecordsIntoFile(folder.File("session.lua")));
        ScenarioManager manager;
        EXPECT_TRUE(manager.LoadFromFile(folder.File("session.lua"))) << testing::PrintToString(log.Lines());
        std::size_t found = 0;
        for (const ThreadGraphScenario& model : manager.GetThreadGraphScenarioList())
            found += model.GetRuns().size();
        EXPECT_EQ(found, runs);

        // The objects end before the clearing, so that their closing records are wiped with the
        // rest and do not leak into the next case.
        target = nullptr;
        agent = nullptr;
        graph.reset();
        EnableScenarioTraces(false);
        ClearScenarioTraces(All);
    }
}

// Runs the saved file in an unmodified Lua interpreter, which shows that it is valid Lua and not
// merely something the manager's own reader accepts.
TEST_F(RecordingRoundTrip, TheStockInterpreterSeesEveryCall)
{
    VykTest::WriteFile(folder.File("print.lua"), kPrintRecords);
    // Changing into the folder lets the script, the session and the output go by their plain
    // names.
    const std::string command =
        "cd '" + folder.Path().string() + "' && lua5.3 print.lua session.lua >printed";
    ASSERT_EQ(std::system(command.c_str()), 0) << "This test needs lua5.3.";

    std::istringstream printed(VykTest::ReadFile(folder.File("printed")));
    std::string line;
    for (const ScenarioRecording& call : calls)
    {
        std::getline(printed, line);
        ASSERT_EQ(line, Show(call));
    }
    // One line more than the calls copied in SetUp: the save itself, recorded without an object.
    // Nothing may follow it.
    std::getline(printed, line);
    EXPECT_THAT(line, testing::StartsWith("(null)\t(null)\tSaveScenario\t{}\t<"));
    EXPECT_FALSE(std::getline(printed, line));
}

// Loads the session into the manager and compares its models with the host's steps in SetUp and
// with the time stamps kept in memory.
TEST_F(RecordingRoundTrip, TheModelsTellWhatTheHostDid)
{
    const VykTest::LogCapture log(LogLevel::Info);
    ScenarioManager manager;
    ASSERT_TRUE(manager.LoadFromFile(file)) << testing::PrintToString(log.Lines());
    // Captured from Info level up, so even a harmless notice during loading fails the test.
    EXPECT_THAT(log.Lines(), IsEmpty());
    EXPECT_EQ(manager.GetEngineConfigScenario(), config);
    EXPECT_TRUE(beforeSave <= manager.GetSaveTimeStamp() && manager.GetSaveTimeStamp() <= afterSave);

    ASSERT_EQ(manager.GetAgentScenarioList().size(), 2u);
    const AgentScenario& first = manager.GetAgentScenarioList().front();
    const AgentScenario& second = manager.GetAgentScenarioList().back();
    EXPECT_EQ(std::tie(first.imagePath, first.width, first.height), std::tuple(firstPath, 64, 48));
    EXPECT_EQ(std::tie(second.imagePath, second.width, second.height), std::tuple(secondPath, 24, 32));
    EXPECT_EQ(first.sampleType, "SampleType8u");
    EXPECT_EQ(first.imageFileType, "RGB");
    // The first image was loaded before recording began, so its relative time is zero; only the
    // absolute time tells when it happened. The second was loaded during the recording and has
    // both.
    EXPECT_EQ(first.loadTime, 0ns);
    EXPECT_GT(second.loadTime, 0ns);
    // The first match is the right one even if the second image was given the same address.
    EXPECT_EQ(first.absoluteLoadTime,
              Calls(imageId, ScenarioAction::FromImage::kLoad).at(0).absoluteTimeStamp);
    EXPECT_EQ(first.absoluteLifeTime.start, Calls(first.name, Agent::kConstructor).at(0).absoluteTimeStamp);
    EXPECT_EQ(first.lifeTime.end, Calls(first.name, Agent::kDestructor).at(0).timeStamp);
    // Zero marks an agent that was still alive when the file was saved.
    EXPECT_EQ(second.lifeTime.end, 0ns);

    ASSERT_EQ(first.GetCalibrationProfileChanges().size(), 1u);
    const ProfileInfo& profile = *first.GetCalibrationProfileChanges()[0];
    EXPECT_EQ(std::tie(profile.caf, profile.cafPath, profile.profileDescription, profile.isNewProfile),
              std::tuple("0x10", "/modules/kit.caf", "Kit lens", true));
    EXPECT_EQ(profile.absoluteTimeStamp,
              Calls(first.name, Agent::kSetProfileImageInfo).at(0).absoluteTimeStamp);

    ASSERT_EQ(first.GetRelatedTargets().size(), 2u);
    const TargetScenario& view = *first.GetRelatedTargets()[0];
    const TargetScenario& loupe = *first.GetRelatedTargets()[1];
    const TargetScenario& print = *second.GetRelatedTargets().at(0);
    EXPECT_EQ(std::tie(view.targetName, loupe.targetName, print.mode), std::tuple("view", "loupe", "screen"));
    // Only the edit counts as a change; the parameters given when the target was added do not.
    ASSERT_EQ(view.parameterChanges.size(), 1u);
    EXPECT_EQ(view.parameterChanges[0].absoluteTimeStamp,
              Calls(view.name, Target::kSetParameters).at(0).absoluteTimeStamp);

    // Loading an image may run graphs of its own.
    std::vector<const ThreadGraphScenario*> graphs;
    for (const ThreadGraphScenario& graph : manager.GetThreadGraphScenarioList())
        if (graph.name == graphId) graphs.push_back(&graph);
    // Two graphs under one id: the recorded end of the first separates them.
    ASSERT_EQ(graphs.size(), 2u);
    EXPECT_EQ(graphs[0]->recordType, RecordType::kStandard);
    EXPECT_EQ(graphs[0]->absoluteLifeTime.end, Calls(graphId, Graph::kDestructor).at(0).absoluteTimeStamp);
    ASSERT_EQ(graphs[0]->GetRuns().size(), 2u);
    ASSERT_EQ(graphs[1]->GetRuns().size(), 1u);
    const ThreadGraphRunScenario& completed = graphs[0]->GetRuns().front();
    const ThreadGraphRunScenario& cancelled = graphs[0]->GetRuns().back();
    const ThreadGraphRunScenario& last = graphs[1]->GetRuns().front();
    EXPECT_EQ(std::tie(completed.isCancelled, cancelled.isCancelled, last.isCancelled),
              std::tuple(false, true, false));
    // These compare pointers, so runs and targets must refer to the very models in the manager's
    // lists, not to copies.
    EXPECT_THAT(completed.GetRelatedTargets(), ElementsAre(&view, &loupe));
    EXPECT_THAT(loupe.GetRelatedRuns(), ElementsAre(&completed, &cancelled));
    EXPECT_THAT(last.GetRelatedTargets(), ElementsAre(&print));
    EXPECT_EQ(completed.lifeTime.end, 0ns);
    // Index 2 is the third run under this id: the first graph ran twice, the second once. The
    // completion below has the same index because the cancelled run leaves a completion record
    // too.
    EXPECT_EQ(last.lifeTime.start, Calls(graphId, Graph::kRun).at(2).timeStamp);
    EXPECT_EQ(last.lifeTime.end, Calls(graphId, Graph::kCompletedRun).at(2).timeStamp);
    EXPECT_GT(last.lifeTime.ComputeDuration(), 0ns);

    const TargetPrepareScenario& prepare = *completed.GetTargetPrepares(view.name).at(0);
    const TargetProcessROIScenario& process = *completed.GetTargetProcessROIs(view.name).at(0);
    // A request carries the parameters in force when it was made: "plain" before the edit,
    // "edited" after it.
    EXPECT_EQ(prepare.parameters, plain);
    EXPECT_EQ(process.parameters, edited);
    EXPECT_EQ(last.GetTargetPrepares().at(0)->parameters, edited);
    // The host never records whether a request is an estimation. Without that key a prepare reads
    // as false, while its outcome below reads as true.
    EXPECT_EQ(std::tie(prepare.scale, prepare.priority, prepare.isEstimation), std::tuple(2, -3, false));
    EXPECT_EQ(std::tie(process.scale, process.priority, process.roi), std::tuple(2, -3, roi));
    EXPECT_EQ(process.absoluteTimeStamp, Calls(view.name, Target::kProcessROI).at(0).absoluteTimeStamp);

    // Request and outcome are separate records joined by their schedule id, here 1.
    const TargetDidPrepareScenario* const prepared = completed.GetRelatedTargetDidPrepare(&prepare);
    const TargetDidProcessScenario* const stopped =
        cancelled.GetRelatedTargetDidProcessROI(cancelled.GetTargetProcessROI().at(0));
    // Both lookups return pointers, so they are checked before being dereferenced.
    ASSERT_TRUE(prepared && stopped);
    EXPECT_EQ(std::tie(prepared->targetName, prepared->status, prepared->isEstimation),
              std::tuple(view.name, "done", true));
    EXPECT_EQ(prepared->absoluteTimeStamp, Calls(view.name, Target::kDidPrepare).at(0).absoluteTimeStamp);
    EXPECT_EQ(std::tie(stopped->scheduleId, stopped->status), std::tuple(4000000000u, "cancelled"));
}
