/*
 * Checks the recorder of calls on the engine, images, agents and targets. While recording is on,
 * calls are listed with their time as they come. While it is off, those that describe objects
 * still alive are kept aside, and switching on adds them, so that a list can begin with the
 * objects it refers to. The tests make calls through Record or through Play, which turns a short
 * script into calls, and compare the resulting list, text or file. The recorder is shared by the
 * whole process and by its threads, so the fixture clears it around each test.
 */
#include <Vyk/Core/Image.h>
#include <Vyk/Diagnostics/Recording/CallRecording.h>
#include <Vyk/Diagnostics/Recording/LogRecording.h>
#include <Vyk/Diagnostics/Recording/ScenarioKeys.h>
#include <Vyk/Foundation/Lua/LuaSerializer.h>
#include <Vyk/Foundation/Text/TextFormat.h>
#include <Vyk/Foundation/Threads/Progress.h>
#include <Vyk/Foundation/Threads/ThreadGraph.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/ImageIO/LoadImage.h>

#include "Diagnostics/Recording/ScenarioRecorder.h"
#include "Support/JpegFile.h"
#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <atomic>
#include <functional>
#include <set>
#include <sstream>
#include <thread>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

using Agent = ScenarioAction::FromAgent;
using Target = ScenarioAction::FromTarget;

class CallRecording : public testing::Test
{
protected:
    // Clears before a test as well as after it, because others in the same process may have left
    // live objects behind.
    CallRecording() { Reset(); }
    ~CallRecording() override { Reset(); }

    static void Reset()
    {
        EnableScenarioTraces(false);
        ClearScenarioTraces(ClearState::All);
    }
};

void Record(const void* instance, const ScenarioAction& action, const Dictionary& parameters = {})
{
    const RecordScenarioTrace trace(instance, action, parameters);
}

/// Plays words such as "on" and "a.Agent". The letter is the object: a to c are agents, e is the engine, i an
/// image and the others are targets of a. "a.AddTarget:t" names the target.
void Play(const std::string& script)
{
    // Only the addresses matter. Each letter has its own, and as the array is static they stay the
    // same over several calls of Play.
    static const char objects[128] = {};
    std::istringstream words(script);
    for (std::string word; words >> word;)
    {
        if (word == "on" || word == "off")
            EnableScenarioTraces(word == "on");
        else if (word == "clear" || word == "forget")
            ClearScenarioTraces(word == "clear" ? ClearState::RecordingsOnly : ClearState::All);
        else
        {
            const char* const className = word[0] <= 'c'   ? "Agent"
                                          : word[0] == 'e' ? "Engine"
                                          : word[0] == 'i' ? "Image"
                                                           : "Target";
            // Without a colon, find returns npos and the huge count makes substr take the rest. In
            // a.Load:1 the colon is at 6, which leaves the 4 letters of Load; the 1 only tells the
            // words apart in the list.
            Record(objects + word[0], {className, word.substr(2, word.find(':') - 2)},
                   {{"word", word},
                    {kScenarioKeyRelatedAgent, Format("%p", objects + 'a')},
                    {kScenarioKeyTargetInstanceId, Format("%p", objects + word.back())}});
        }
    }
}

// The word clear empties the list but keeps what is known of live objects, so the next on lists
// them again. The word forget drops both.
TEST_F(CallRecording, ListsWhatMakesUpTheLiveObjects)
{
    // Each script is followed by the words it should list. While off, a later SetParameters,
    // Initialize or SetProfileWithImageInfo replaces the earlier one, the first Load stays, and
    // Prepare is not kept. In the script with t.Target:1 to t.Target:3, the first target was
    // recorded but ended while off, so the next on adds that end. The second came and went while
    // off and is skipped, and the third is still alive and is added.
    const std::pair<const char*, const char*> cases[] = {
        {"t.Target t.Prepare", ""},
        {"on t.Target t.Prepare t.~Target off u.Target", "t.Target t.Prepare t.~Target"},
        {"i.LoadImage a.Agent a.Load t.Target a.AddTarget:t t.SetParameters:1 a.SetProfileWithImageInfo "
         "t.Prepare t.SetParameters:2 on",
         "i.LoadImage a.Agent a.Load t.Target a.AddTarget:t a.SetProfileWithImageInfo t.SetParameters:2"},
        {"e.Initialize:1 e.Initialize:2 a.Agent a.Load:1 a.Load:2 on", "e.Initialize:2 a.Agent a.Load:1"},
        {"a.Agent a.SetProfileWithImageInfo:1 a.SetProfileWithImageInfo:2 on",
         "a.Agent a.SetProfileWithImageInfo:2"},
        {"t.Target t.SetParameters a.AddTarget:t a.AddTarget:u b.AddTarget:t t.~Target on", "a.AddTarget:u"},
        {"i.LoadImage i.~Image a.Load a.~Agent on i.~Image t.~Target", "a.Load"},
        {"on t.Target clear", ""},
        {"a.Agent on t.Target clear u.Target on", "a.Agent t.Target u.Target"},
        {"on t.Target forget on t.~Target", ""},

        // A file with two constructors of one object could not be loaded.
        {"a.Agent t.Target on u.Target on off v.Target off on", "a.Agent t.Target u.Target v.Target"},
        {"on t.Target:1 off t.~Target", "t.Target:1"},
        {"a.Agent on t.Target:1 off t.~Target:1 t.Target:2 t.~Target:2 t.Target:3 on on",
         "a.Agent t.Target:1 t.~Target:1 t.Target:3"},
        {"on t.Target u.Target off t.~Target clear u.~Target on", ""},

        // The end of the first object at an address went unrecorded.
        {"a.Agent:1 a.Load:1 i.LoadImage:1 a.Agent:2 i.LoadImage:2 on", "a.Agent:2 i.LoadImage:2"},

        // Nor could one with a target whose agent is gone.
        {"a.Agent:1 a.Load t.Target a.AddTarget:t t.SetParameters a.~Agent a.Agent:2 u.Target on",
         "a.Agent:2 u.Target"},
        {"a.Agent on t.Target off a.~Agent t.SetParameters on", "a.Agent t.Target a.~Agent t.SetParameters"},
    };
    for (const auto& [script, expected] : cases)
    {
        // The letters stand for the same addresses in all scripts, so each has to start from
        // nothing.
        Reset();
        Play(script);
        std::string listed;
        for (const ScenarioRecording& call : GetScenarioRecordings())
            listed += (listed.empty() ? "" : " ") + call.parameters["word"].AsString();
        EXPECT_EQ(listed, expected) << script;
    }
}

TEST_F(CallRecording, CountsTimeFromTheLastSwitchingOn)
{
    const auto now = [] { return std::chrono::steady_clock::now().time_since_epoch(); };
    Play("a.Agent on t.Prepare");
    const auto before = now();
    Play("on t.DidPrepare");
    const auto after = now();
    const auto calls = GetScenarioRecordings();
    ASSERT_EQ(calls.size(), 3u);
    EXPECT_EQ(calls[0].timeStamp.count(), 0);
    // Prepare was recorded after the first on but before the second, and gets 0 instead of a
    // negative time.
    EXPECT_EQ(calls[1].timeStamp.count(), 0);
    EXPECT_LE(calls[1].absoluteTimeStamp, before);
    EXPECT_GE(calls[2].absoluteTimeStamp, before);
    EXPECT_GT(calls[2].timeStamp.count(), 0);
    // One clock reading was taken ahead of the switching on and the other after the call, so their
    // difference is an upper limit.
    EXPECT_LE(calls[2].timeStamp, after - before);
}

TEST(ScenarioRecorder, ACallMadeBeforeSwitchingOnHasNoTime)
{
    ScenarioRecorder recorder;
    // The call takes its time here and is recorded after Enable, as can happen when another thread
    // switches recording on in between.
    const ScenarioRecording call(kNullString, Target::kPrepare, {});
    recorder.Enable(true);
    recorder.Record(call);
    EXPECT_EQ(recorder.GetRecords().at(0).timeStamp.count(), 0);
}

TEST_F(CallRecording, FollowsTheScopesOfItsThread)
{
    ThreadGraph graph;
    graph.AddTaskIfNotExist("a", [](Progress&) { Record(nullptr, Target::kDidProcessROI); });
    EnableScenarioTraces(true);
    ClearScenarioTraces(ClearState::All);
    {
        // The flag marks the calls made inside this one, not this call itself: Prepare is listed
        // with false and DidPrepare with true.
        const RecordScenarioTrace outer(nullptr, Target::kPrepare, {{kScenarioKeyIsEstimation, true}});
        Record(nullptr, Target::kDidPrepare);
        const RecordScope silence(ScopeState::NoRecording);
        // An estimation scope inside a silent one does not end the silence, so the constructor
        // below is missing from the list.
        const RecordScope estimation(ScopeState::Estimation);
        Record(nullptr, Target::kConstructor);
        // A new thread starts without the scopes of its creator, so ProcessROI is listed and is no
        // estimation.
        std::thread([] { Record(nullptr, Target::kProcessROI); }).join();
    }
    {
        const RecordScope silence(ScopeState::NoRecording);
        Progress progress;
        // The silence of the caller does not reach the task of the graph, whose call is listed and
        // marked as an estimation.
        EXPECT_TRUE(graph.Run(progress, ""));
    }
    Record(nullptr, Agent::kLoad);
    // Switching on again would bring in the silenced constructor if it had been kept as that of a
    // live object.
    EnableScenarioTraces(true);
    EXPECT_EQ(GetScenarioTraces(),
              "ScenarioTrace Target \"(null)\" Prepare(isEstimation = false)\n"
              "ScenarioTrace Target \"(null)\" DidPrepare(isEstimation = true)\n"
              "ScenarioTrace Target \"(null)\" ProcessROI(isEstimation = false)\n"
              "ScenarioTrace Target \"(null)\" DidProcess(isEstimation = true)\n"
              "ScenarioTrace Agent \"(null)\" Load(isEstimation = false)\n");
}

TEST_F(CallRecording, LogsEachCallAlsoWhileOff)
{
    const VykTest::LogCapture log;
    const void* const object = &log;
    // Neither this scope nor the recording being off keeps a call out of the log.
    const RecordScope silence(ScopeState::NoRecording);
    Record(nullptr, Agent::kLoad);
    // The value holds signs with a meaning in format strings and must come out unchanged, so it
    // may not be used as a format.
    Record(nullptr, Agent::kLoad, {{"a", "%s \"{}\""}});
    Record(object, Agent::kLoad, {{"a", object}});
    EXPECT_EQ(log.Lines(), (std::vector<std::string>{
                               "DEBUG ScenarioTrace Agent \"(null)\" Load((null))",
                               "DEBUG ScenarioTrace Agent \"(null)\" Load(a = %s \"{}\")",
                               Format("DEBUG ScenarioTrace Agent \"%p\" Load(a = %p)", object, object)}));
}

TEST_F(CallRecording, WritesItsFile)
{
    const VykTest::TemporaryFolder folder;
    const std::string path = folder.File("calls.lua");
    ASSERT_TRUE(WriteRecordsIntoFile(path));
    EXPECT_EQ(VykTest::ReadFile(path), "ScenarioRecordings = {\n}\n");

    Record(nullptr, Agent::kConstructor, {{"name", "left"}});
    EnableScenarioTraces(true);
    ASSERT_TRUE(WriteRecordsIntoFile(path));
    const auto calls = GetScenarioRecordings();
    ASSERT_EQ(calls.size(), 1u);
    const ValueArray records = LuaSerializer::ReadValueFromFile(path, "ScenarioRecordings").AsValueArray();
    // Writing adds a SaveScenario record to the file only; the list fetched afterwards still has
    // one call.
    ASSERT_EQ(records.Count(), 2);
    // The call came before the switching on, so its time is 0. Both times are written as text.
    EXPECT_EQ(records[0].AsDictionary(),
              (Dictionary{{"className", "Agent"},
                          {"instanceId", "(null)"},
                          {"action", "Agent"},
                          {"parameters", Dictionary{{"name", "left"}, {"isEstimation", false}}},
                          {"timestamp", "0"},
                          {"timestampAbsolute", std::to_string(calls[0].absoluteTimeStamp.count())}}));
    EXPECT_EQ(records[1].AsDictionary()["action"], Value("SaveScenario"));
}

TEST_F(CallRecording, RecordsLoadsThatSucceed)
{
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    const std::string path = folder.File("a.jpg");
    VykTest::WriteFile(path, VykTest::EncodeJpeg(VykTest::MakeJpegPixels(40, 30, 3)));
    const std::function<Image*(const std::string&)> loads[] = {
        [](auto& path) { return LoadFullImage(path, {}, nullptr, nullptr); },
        [](auto& path) { return LoadInfoImage(path, {}, nullptr, nullptr); },
        [](auto& path) { return LoadSmallImage(path, nullptr, nullptr); },
    };
    EnableScenarioTraces(true);
    for (const auto& load : loads)
    {
        ClearScenarioTraces(ClearState::All);
        // A load that fails must leave no record, or there would be more than two below.
        EXPECT_EQ(load(folder.File("missing.jpg")), nullptr);
        const Image* const image = load(path);
        ASSERT_NE(image, nullptr) << testing::PrintToString(log.Lines());
        // The address is turned into text before Release, which destroys the image and records its
        // end.
        const std::string id = Format("%p", static_cast<const void*>(image));
        image->Release();

        auto calls = GetScenarioRecordings();
        // Calls on other classes that a load may record do not count here.
        std::erase_if(calls,
                      [](auto& call) { return call.action.GetName() != ScenarioAction::ClassName::Image; });
        ASSERT_EQ(calls.size(), 2u);
        EXPECT_TRUE(calls[0].action.IsActionLoad());
        EXPECT_EQ(calls[0].parameters, (Dictionary{{"imagePath", path}, {"isEstimation", false}}));
        EXPECT_TRUE(calls[1].action.IsActionDestructor());
        EXPECT_EQ(calls[0].instanceId, id);
        EXPECT_EQ(calls[1].instanceId, id);
    }
}

/// Records its end, as an image does.
struct Talker : Object
{
    explicit Talker(int& ends) : ends(ends) {}
    ~Talker() override
    {
        // Calls the recorder while the recorder may be letting go of this object. If it did so
        // under a lock that recording also takes, the thread would block itself.
        Record(this, ScenarioAction::FromImage::kDestructor);
        ++ends;
    }
    int& ends;
};

TEST_F(CallRecording, MayHoldTheLastReferenceToAnObjectThatRecords)
{
    int ends = 0;
    const auto record = [&](const ScenarioAction& action) {
        // The temporary reference ends with the statement. After that only parameters kept by the
        // recorder can hold the talker.
        Record(nullptr, action, {{"held", *SharedPtr(new Talker(ends))}});
    };
    record(ScenarioAction::FromEngine::kInitialize);
    record(ScenarioAction::FromEngine::kInitialize);
    // The second Initialize has replaced the first, whose talker ends.
    EXPECT_EQ(ends, 1);
    record(Target::kConstructor);
    record(Target::kSetParameters);
    record(Target::kDestructor);
    // The destructor removes the target's constructor and parameters and is not kept itself, which
    // makes 1 + 3 = 4.
    EXPECT_EQ(ends, 4);
    EnableScenarioTraces(true);
    record(Target::kConstructor);
    EnableScenarioTraces(false);
    record(Target::kDestructor);
    // The constructor is in the list, so its end is kept for the next switching on.
    EXPECT_EQ(ends, 4);
    // Lets go of the second Initialize, the last constructor and its destructor, 4 + 3 = 7. This
    // has to happen here, because talkers refer to ends, which is gone when the fixture clears.
    ClearScenarioTraces(ClearState::All);
    EXPECT_EQ(ends, 7);
}

// Three threads create and end objects while this one switches, clears and lists. Whatever the
// timing, each list must be in order by itself.
TEST_F(CallRecording, NeverListsAnObjectTwiceWhileThreadsRecord)
{
    const VykTest::LogCapture log(LogLevel::Error);
    std::vector<std::jthread> threads;
    std::atomic<int> running = 3;
    for (int i = running; i > 0; --i)
        threads.emplace_back([&running, i] {
            for (int round = 0; round < 2000; ++round)
            {
                // The address is that of the copy in this thread's lambda, so each thread has one
                // object of its own, built up again in every round.
                Record(&i, Agent::kConstructor);
                Record(&i, Agent::kSetProfileImageInfo);
                Record(&i, Agent::kDestructor);
            }
            --running;
        });
    for (int round = 0; running > 0; ++round)
    {
        // Clearing alone would cut off the constructors of live objects; the on after it lists
        // them again before further calls on them.
        Play(round % 3 == 0 ? "off clear on" : "off on");
        EnableLogsRecording(round % 2 == 0);
        ClearRecordedLogs();
        std::set<std::string> live;
        for (const ScenarioRecording& call : GetScenarioRecordings())
        {
            // A destructor must find its object, a constructor or load must not, and other calls
            // need a live one.
            const bool isInOrder = call.action.IsActionDestructor() ? live.erase(call.instanceId) == 1
                                   : call.action.IsActionConstructorOrLoad()
                                       ? live.insert(call.instanceId).second
                                       : live.contains(call.instanceId);
            // An ASSERT_TRUE would leave the function at once and destroy running while the
            // threads still use it.
            EXPECT_TRUE(isInOrder) << call.AsScenarioLog();
        }
    }
    EnableLogsRecording(false);
}

}  // namespace
