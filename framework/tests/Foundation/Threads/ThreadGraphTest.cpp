/*
 * Runs graphs of named tasks and checks order, priorities, progress, cancellation and errors. A
 * test fills a graph with tasks and dependencies, then hands Run a fresh progress; Run blocks
 * until the graph has finished, failed or been cancelled, and a finished or deadlocked run leaves
 * it empty. The parameterized tests repeat this on two executors, chosen by a global toggle.
 * Several tests let tasks wait for each other through flags and atomics, so a scheduling mistake
 * may show as a hang and not as a failed expectation.
 */
#include <Vyk/Diagnostics/Recording/CallRecording.h>
#include <Vyk/Foundation/FeatureToggles.h>
#include <Vyk/Foundation/Log/Log.h>
#include <Vyk/Foundation/System/ProcessEnvironment.h>
#include <Vyk/Foundation/Threads/Locks.h>
#include <Vyk/Foundation/Threads/Progress.h>
#include <Vyk/Foundation/Threads/ThreadGraph.h>
#include <Vyk/Foundation/Threads/ThreadPool.h>

#include "Support/ForkedProcess.h"
#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <algorithm>
#include <atomic>
#include <mutex>
#include <optional>
#include <sstream>
#include <stdexcept>
#include <thread>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

void Nothing(Progress&) {}

/// Both executors must behave alike.
class ThreadGraphRun : public testing::TestWithParam<bool>
{
protected:
    void SetUp() override
    {
        if (GetParam()) FeatureToggles::Enable(FeatureToggles::Key::NewMultiThreadingBackend);
    }
    void TearDown() override { FeatureToggles::Disable(FeatureToggles::Key::NewMultiThreadingBackend); }
};

INSTANTIATE_TEST_SUITE_P(Backends, ThreadGraphRun, testing::Values(false, true),
                         [](const auto& info) { return info.param ? "TaskScheduler" : "ThreadPool"; });

}  // namespace

TEST(ThreadGraph, PrioritiesFlowBackToWhatIsWaitedFor)
{
    ThreadGraph graph;
    EXPECT_TRUE(graph.IsEmpty());
    EXPECT_TRUE(graph.AddTaskIfNotExist("x.Tile1.Prepare", Nothing, 2, 1.0));
    EXPECT_TRUE(graph.AddTaskIfNotExist("x@Tile1.Execute", Nothing));
    // An id of separators only: '.' and '@' split an id into label lines, and here no name is
    // left.
    EXPECT_TRUE(graph.AddTaskIfNotExist("@.", Nothing, 7, 1.0));
    EXPECT_TRUE(graph.SetDependency("x.Tile1.Prepare", "x@Tile1.Execute"));
    EXPECT_TRUE(graph.SetDependency("x.Tile1.Prepare", "x@Tile1.Execute"));
    // False only says that the task was there; its priority still rises to 5 and flows back over
    // the edge, lifting Prepare from 2 to 5.
    EXPECT_FALSE(graph.AddTaskIfNotExist("x@Tile1.Execute", Nothing, 5, 1.0));
    std::ostringstream dump;
    dump << graph;
    EXPECT_EQ(dump.str(),
              "digraph G {\n"
              "  1[label=\"x\nTile1\nPrepare\nPriority 5\",color=lightskyblue1,style=filled]\n"
              "  2[label=\"x\nTile1\nExecute\nPriority 5\",color=limegreen,style=filled]\n"
              "  3[label=\"\nPriority 7\"]\n"
              "  1 -> 2;\n"
              "}\n");

    // The 7 of the waiting task passes through Execute to Prepare, two edges back.
    EXPECT_TRUE(graph.SetDependency("x@Tile1.Execute", "@."));
    dump.str("");
    dump << graph;
    EXPECT_NE(dump.str().find("Prepare\nPriority 7"), std::string::npos);
}

TEST(ThreadGraph, RefusesTasksThatAreNotThere)
{
    const VykTest::LogCapture log(LogLevel::Info);
    ThreadGraph graph;
    graph.AddTaskIfNotExist("a", Nothing);
    EXPECT_FALSE(graph.AddTaskIfNotExist("", Nothing));
    EXPECT_FALSE(graph.SetDependency("a", ""));
    // An empty predecessor means no dependency: it succeeds and logs nothing, unlike the empty
    // current task above.
    EXPECT_TRUE(graph.SetDependency("", "a"));
    EXPECT_FALSE(graph.SetDependency("b", "a"));
    EXPECT_FALSE(graph.SetDependency("a", "b"));
    EXPECT_TRUE(graph.HasTask("a"));
    EXPECT_FALSE(graph.HasTask("b"));
    EXPECT_EQ(
        log.Lines(),
        (std::vector<std::string>{
            "ERROR Vyk::ThreadGraph::AddTaskIfNotExist:: cannot add task with empty id",
            "ERROR Vyk::ThreadGraph::SetDependency: Cannot set dependency, identifier is empty (current = )",
            "ERROR Vyk::ThreadGraph::SetDependency: Previous task b does not exist (current = a)",
            "ERROR Vyk::ThreadGraph::SetDependency: Task b does not exist",
        }));
}

TEST_P(ThreadGraphRun, RunsEachTaskOnceAfterAllItWaitsFor)
{
    constexpr int kLayers = 30;
    constexpr int kWidth = 20;
    // The modulo closes each layer into a ring: place 18 + 3 = 21 in layer 2 becomes 1, hence task
    // 41.
    const auto name = [](int layer, int place) { return std::to_string(layer * kWidth + place % kWidth); };
    for (int round = 0; round < 20; ++round)
    {
        std::vector<std::atomic<int>> runs(kLayers * kWidth);
        std::atomic<int> early{0};
        ThreadGraph graph;
        for (int layer = 0; layer < kLayers; ++layer)
            for (int place = 0; place < kWidth; ++place)
            {
                const auto task = [&, layer, place](Progress&) {
                    if (layer > 0 && runs[(layer - 1) * kWidth + (place + 3) % kWidth] != 1) ++early;
                    ++runs[layer * kWidth + place];
                };
                // Priorities cycle through 0, 1 and 2 by layer, so the order has to come from the
                // dependencies.
                graph.AddTaskIfNotExist(name(layer, place), task, layer % 3, 1.0);
                if (layer == 0) continue;
                graph.SetDependency(name(layer - 1, place), name(layer, place));
                graph.SetDependency(name(layer - 1, place + 3), name(layer, place));
            }
        Progress progress;
        ASSERT_TRUE(graph.Run(progress, ""));
        EXPECT_TRUE(std::all_of(runs.begin(), runs.end(), [](const auto& count) { return count == 1; }));
        EXPECT_EQ(early, 0);
        EXPECT_TRUE(progress.IsCompleted());
        // The shares of 600 tasks are added as doubles, so the sum may miss 1.0 by rounding.
        EXPECT_NEAR(progress.ProgressValue(), 1.0, 1e-9);
        EXPECT_TRUE(graph.IsEmpty());
    }
}

TEST_P(ThreadGraphRun, SharesTheProgressByWeight)
{
    const VykTest::LogCapture log(LogLevel::Info);
    ThreadGraph graph;
    graph.AddTaskIfNotExist(
        "half", [](Progress& progress) { progress.AddCurrentProgress(0.5); }, 0, 1.0);
    graph.AddTaskIfNotExist("all", Nothing, 0, 2.0);
    graph.SetDependency("half", "all");
    std::vector<double> totals;
    ProgressWithCallback progress([&](double, double total) { totals.push_back(total); });
    EXPECT_TRUE(graph.Run(progress, ""));
    // Weights 1 and 2 take shares of 0.25 and 0.5, as if the total were 4. The first task reports
    // 0.5 * 0.25 = 0.125 itself and its completion brings 0.25; the second adds 0.5, and the end
    // of the run the last quarter.
    EXPECT_EQ(totals, (std::vector<double>{0.125, 0.25, 0.75, 1.0}));
    EXPECT_EQ(progress.CurrentStep(), "ThreadGraph[shared].Completed");

    // The graph is empty by now as well, but the used progress is refused first; the fresh one
    // then gets as far as the empty graph.
    EXPECT_FALSE(graph.Run(progress, ""));
    Progress fresh;
    EXPECT_FALSE(graph.Run(fresh, ""));
    EXPECT_EQ(log.Lines(), (std::vector<std::string>{"ERROR Recycling progress is not permitted",
                                                     "ERROR ThreadGraph is empty!"}));
}

TEST_P(ThreadGraphRun, GoesOnAfterATaskThatThrows)
{
    const VykTest::LogCapture log(LogLevel::Info);
    ThreadGraph graph;
    bool ran = false;
    graph.AddTaskIfNotExist("bad", [](Progress&) { throw std::runtime_error("bad"); });
    // The empty function cannot be called; like the throwing task it costs one log line and still
    // releases the task that waits for it.
    graph.AddTaskIfNotExist("empty", {});
    graph.AddTaskIfNotExist("last", [&](Progress&) { ran = true; });
    graph.SetDependency("bad", "last");
    graph.SetDependency("empty", "last");
    Progress progress;
    EXPECT_TRUE(graph.Run(progress, ""));
    EXPECT_TRUE(ran);
    EXPECT_TRUE(log.Contains("ERROR Thread graph task execution raised an exception. Error message bad"));
    EXPECT_EQ(log.Lines().size(), 2u);
}

TEST_P(ThreadGraphRun, ReportsTasksThatWaitForEachOther)
{
    const VykTest::LogCapture log(LogLevel::Info);
    ThreadGraph graph;
    for (const char* id : {"a", "b", "c", "free"})
        graph.AddTaskIfNotExist(id, Nothing);
    graph.SetDependency("a", "b");
    graph.SetDependency("b", "a");
    // c is not in the cycle but waits for a, so it is reported too; free waits for nothing and is
    // not.
    graph.SetDependency("a", "c");
    Progress progress;
    EXPECT_FALSE(graph.Run(progress, ""));
    EXPECT_FALSE(graph.HasBeenCancelled());
    EXPECT_FALSE(progress.IsCompleted());
    EXPECT_TRUE(graph.IsEmpty());
    // The state is logged before the graph is cleared, hence 4 nodes here although it is empty
    // after the run.
    EXPECT_EQ(
        log.Lines(),
        (std::vector<std::string>{
            "ERROR Vyk::ThreadGraph::LogStateOnError::Internal inconsistency - potential deadlock - some "
            "nodes "
            "did not finish execution:: state (ERROR): priority queue info: \"queue size 0 executing 0\", TG "
            "state kFinishedError, nodes graph size 4",
            "ERROR --- deadlock for node a it's ancestor is also waiting b",
            "ERROR --- deadlock for node b it's ancestor is also waiting a",
            "ERROR --- deadlock for node c it's ancestor is also waiting a",
        }));
}

TEST_P(ThreadGraphRun, CancellationStartsNoFurtherTask)
{
    ThreadGraph graph;
    std::atomic<int> runs{0};
    Progress progress;
    graph.AddTaskIfNotExist("first", [&](Progress& own) {
        // Cancelling the task's own progress cancels the whole run; the task itself goes on, so
        // runs still reaches 1.
        own.Cancel();
        ++runs;
    });
    graph.AddTaskIfNotExist("second", [&](Progress&) { ++runs; });
    graph.SetDependency("first", "second");
    EXPECT_FALSE(graph.Run(progress, ""));
    EXPECT_TRUE(graph.HasBeenCancelled());
    EXPECT_FALSE(progress.IsCompleted());
    EXPECT_EQ(runs, 1);

    // A cancelled graph can be filled and run again, given a fresh progress, and the cancelled
    // mark is cleared.
    graph.AddTaskIfNotExist("again", Nothing);
    Progress fresh;
    EXPECT_TRUE(graph.Run(fresh, ""));
    EXPECT_FALSE(graph.HasBeenCancelled());
}

TEST_P(ThreadGraphRun, CancellationDropsTheTasksThatAreReady)
{
    constexpr int kTasks = 2000;
    for (const int cancelledBy : {0, 10})
    {
        ThreadGraph graph;
        std::atomic<int> runs{0};
        Progress progress;
        for (int i = 0; i < kTasks; ++i)
            graph.AddTaskIfNotExist(std::to_string(i), [&](Progress&) {
                // With 0 this is never true, as runs is at least 1 after the increment; that case
                // is cancelled before the run instead.
                if (++runs == cancelledBy) progress.Cancel();
            });
        if (cancelledBy == 0) progress.Cancel();
        EXPECT_FALSE(graph.Run(progress, ""));
        EXPECT_GE(runs, cancelledBy);
        // A task that has begun is not stopped, so after the tenth a few more may finish; the
        // bound of 1000 leaves room for them.
        EXPECT_LE(runs, cancelledBy == 0 ? 0 : kTasks / 2);
    }
}

TEST_P(ThreadGraphRun, TheProcessMayEndMeanwhile)
{
    GTEST_FLAG_SET(death_test_style,
                   "threadsafe");  // a forked process would lack the threads of earlier runs
    const auto exitWhileItRuns = [] {
        FlagWaiter begun;
        // The detached thread uses the flag by reference. std::exit does not unwind this frame, so
        // the flag is not destroyed while tasks still set it.
        std::thread([&begun] {
            while (true)
            {
                ThreadGraph graph;
                for (int i = 0; i < 100; ++i)
                    graph.AddTaskIfNotExist(std::to_string(i), [&begun](Progress&) { begun.Set(); });
                Progress progress;
                graph.Run(progress, "");
            }
        }).detach();
        begun.Wait();
        // Static objects are destroyed here while graphs are still running on other threads; the
        // child must end with code 0 and, by the pattern below, write nothing to stderr.
        std::exit(0);
    };
    SetEnvironmentVariable("LSAN_OPTIONS", "detect_leaks=0");  // of what is under way
    for (int i = 0; i < 10; ++i)
        EXPECT_EXIT(exitWhileItRuns(), testing::ExitedWithCode(0), "^$");
    unsetenv("LSAN_OPTIONS");
}

TEST_P(ThreadGraphRun, WorksInAForkedProcess)
{
    VYK_SKIP_WITHOUT_FORKS();
    const auto run = [](int priority) {
        ThreadGraph graph;
        for (int i = 0; i < 20; ++i)
            graph.AddTaskIfNotExist(std::to_string(i), Nothing, priority, 1);
        Progress progress;
        return graph.Run(progress, "");
    };
    EXPECT_TRUE(run(0));  // static objects under construction would remain so in the child
    std::atomic<bool> stop{false};
    std::jthread user([&] {
        while (!stop)
            run(1);
    });
    // A child has only the thread that forked, so its run cannot rely on worker threads started
    // before.
    for (int round = 0; round < 50; ++round)
        EXPECT_EQ(VykTest::ResultInFork([&] { return run(0); }), 1);
    // The thread reads this flag and not its stop token, so without the store the join at the end
    // would wait for ever.
    stop = true;
}

TEST_P(ThreadGraphRun, IsCancelledByATestThatThrows)
{
    struct FailingTest : Testable
    {
        // Answers no once and throws on every later call; the throw must count as a cancellation
        // and not leave Run.
        bool Test() const override { return calls++ > 0 ? throw std::runtime_error("no answer") : false; }
        mutable std::atomic<int> calls{0};
    } test;
    Progress progress(&test);
    ThreadGraph graph;
    graph.AddTaskIfNotExist("a", Nothing);
    EXPECT_FALSE(graph.Run(progress, ""));
    EXPECT_TRUE(graph.HasBeenCancelled());
}

TEST_P(ThreadGraphRun, MayBeCancelledAtAnyMoment)
{
    for (int round = 0; round < 100; ++round)
    {
        ThreadGraph graph;
        std::atomic<int> runs{0};
        for (int i = 0; i < 200; ++i)
        {
            graph.AddTaskIfNotExist(std::to_string(i), [&](Progress&) { ++runs; });
            // Makes ten chains, such as 5, 15, 25, so at most ten tasks are ready at a time and
            // the cancellation finds work left.
            if (i >= 10) graph.SetDependency(std::to_string(i - 10), std::to_string(i));
        }
        Progress progress;
        std::jthread canceller([&] {
            // Round n cancels after n tasks have run, which moves the moment from before the start
            // to about the middle of the 200.
            while (runs < round)
                std::this_thread::yield();
            progress.Cancel();
        });
        const bool done = graph.Run(progress, "");
        EXPECT_EQ(done, !graph.HasBeenCancelled());
        EXPECT_TRUE(!done || runs == 200);
        // Ends the canceller's loop even if fewer tasks than round have run, since its join
        // follows at the end of this pass.
        runs = 200;
    }
}

TEST_P(ThreadGraphRun, TasksMayRunGraphs)
{
    std::atomic<int> leaves{0};
    const std::function<void(Progress&, int)> run = [&](Progress& progress, int depth) {
        ThreadGraph graph;
        for (int i = 0; i < (depth == 0 ? 120 : 3); ++i)
            graph.AddTaskIfNotExist(std::to_string(i), [&, depth](Progress& own) {
                if (depth == 2)
                    ++leaves;
                else
                    run(own, depth + 1);
            });
        EXPECT_TRUE(graph.Run(progress, ""));
    };
    Progress progress;
    run(progress, 0);
    // The 120 tasks at depth 0 each run a graph of 3, and each of those another 3 that count: 1080
    // leaves.
    EXPECT_EQ(leaves, 120 * 3 * 3);
    EXPECT_NEAR(progress.ProgressValue(), 1.0, 1e-9);
}

TEST_P(ThreadGraphRun, NeedsNoFreeThread)
{
    std::atomic<int> begun{0};
    std::atomic<bool> done{false};
    std::jthread others([&] {
        ThreadGraph graph;
        for (int i = 0; i < 200; ++i)
            graph.AddTaskIfNotExist(std::to_string(i), [&](Progress&) {
                for (++begun; !done;)
                    std::this_thread::yield();
            });
        Progress progress;
        EXPECT_TRUE(graph.Run(progress, ""));
    });
    const auto waitUntilAllAreBusy = [&] {
        // Ends once the number of begun tasks is above 0 and has not changed for 100 ms, which is
        // taken to mean that every thread is occupied.
        for (int before = -1; before != begun || before == 0;)
        {
            before = begun;
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
        }
    };
    waitUntilAllAreBusy();
    // Frees the busy tasks after about 5 s at the latest, so a failure ends instead of hanging. It
    // is declared after the other thread and so destroyed before it: the stop request leads to
    // done being set, and only then can the other thread be joined.
    std::jthread deadline([&](const std::stop_token& stop) {
        for (int i = 0; i < 500 && !stop.stop_requested(); ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        done = true;
    });
    ThreadGraph graph;
    std::thread::id runner;
    graph.AddTaskIfNotExist("a", [&](Progress&) { runner = std::this_thread::get_id(); });
    graph.AddTaskIfNotExist("b", Nothing);
    Progress progress;
    EXPECT_TRUE(graph.Run(progress, ""));
    EXPECT_FALSE(done);
    EXPECT_NE(runner, std::this_thread::get_id());
}

TEST_P(ThreadGraphRun, RunsOneAtATimeWhenTheHostWantsIt)
{
    ThreadGraph::sequentialExecutionByDefault = true;
    std::atomic<int> running{0};
    std::atomic<int> overlaps{0};
    const auto task = [&](Progress&) {
        if (++running > 1) ++overlaps;
        std::this_thread::yield();
        --running;
    };
    ThreadGraph graph;
    for (int i = 0; i < 200; ++i)
        graph.AddTaskIfNotExist(std::to_string(i), task);
    graph.AddTaskIfNotExist("nested", [&](Progress& progress) {
        --running;
        ThreadGraph inner;
        for (int i = 0; i < 50; ++i)
            inner.AddTaskIfNotExist(std::to_string(i), task);
        EXPECT_TRUE(inner.Run(progress, ""));
        ++running;
    });
    Progress progress;
    running = 0;
    EXPECT_TRUE(graph.Run(progress, ""));
    EXPECT_EQ(overlaps, 0);

    // Both tasks must run at the same time, or they wait for ever.
    FlagWaiter first;
    FlagWaiter second;
    graph.parallelExecution = true;
    graph.AddTaskIfNotExist("first", [&](Progress&) { first.Set(), second.Wait(); });
    graph.AddTaskIfNotExist("second", [&](Progress&) { second.Set(), first.Wait(); });
    Progress parallel;
    EXPECT_TRUE(graph.Run(parallel, ""));
    // The flag is static, so it would otherwise hold for later tests in this process.
    ThreadGraph::sequentialExecutionByDefault = false;
}

TEST(ThreadGraph, LessUrgentGraphsWait)
{
    FlagWaiter urgentBegan;
    FlagWaiter otherRuns;
    std::atomic<bool> urgentEnded{false};
    std::atomic<int> early{0};
    std::jthread urgent([&] {
        ThreadGraph graph;
        graph.AddTaskIfNotExist(
            "urgent",
            [&](Progress&) {
                urgentBegan.Set();
                // Holds the urgent task until the other graph is about to run; the sleep then
                // gives that graph time to start a task too early, if it would.
                otherRuns.Wait();
                std::this_thread::sleep_for(std::chrono::milliseconds(20));
                urgentEnded = true;
            },
            10, 1.0);
        Progress progress;
        EXPECT_TRUE(graph.Run(progress, ""));
    });
    urgentBegan.Wait();
    ThreadGraph graph;
    for (int i = 0; i < 10; ++i)
        graph.AddTaskIfNotExist(std::to_string(i), [&](Progress&) {
            if (!urgentEnded) ++early;
        });
    Progress progress;
    otherRuns.Set();
    EXPECT_TRUE(graph.Run(progress, ""));
    EXPECT_EQ(early, 0);
}

TEST(ThreadGraph, UrgentGraphsGetAThreadWhenAllWaitForOtherGraphs)
{
    constexpr int kMoreThanThreads = 60;
    std::atomic<bool> urgentStarted{false};
    std::atomic<int> inner{0};
    ThreadGraph graph;
    for (int i = 0; i < kMoreThanThreads; ++i)
        graph.AddTaskIfNotExist(std::to_string(i), [&](Progress& progress) {
            // Occupies the threads until the urgent graph is under way, then makes them wait for
            // nested graphs of lower priority.
            while (!urgentStarted)
                std::this_thread::yield();
            ThreadGraph nested;
            nested.AddTaskIfNotExist("a", [&](Progress&) { ++inner; });
            EXPECT_TRUE(nested.Run(progress, ""));
        });
    std::jthread urgent([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        ThreadGraph other;
        for (int i = 0; i < kMoreThanThreads; ++i)
            other.AddTaskIfNotExist(std::to_string(i), Nothing, 10, 1.0);
        // Run blocks, so a separate thread has to open the gate while it is under way.
        std::jthread starter([&] {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            urgentStarted = true;
        });
        Progress progress;
        EXPECT_TRUE(other.Run(progress, ""));
    });
    Progress progress;
    EXPECT_TRUE(graph.Run(progress, ""));
    EXPECT_EQ(inner, kMoreThanThreads);
}

TEST(ThreadGraph, UrgentTasksCanWaitForGraphsOnAnotherPool)
{
    ThreadPool pool("Other", 1);
    FlagWaiter first;
    FlagWaiter second;
    FlagWaiter third;
    // Each call sets its own flag before waiting for the other's, so the two must overlap before
    // either runs its graph.
    const auto runGraph = [](FlagWaiter& own, const FlagWaiter& other) {
        own.Set();
        other.Wait();
        ThreadGraph graph;
        graph.AddTaskIfNotExist("a", Nothing);
        Progress progress;
        return graph.Run(progress, "");
    };
    // One of them runs on the pool's thread.
    const auto wait = [&](Progress&) {
        EXPECT_TRUE(pool.Process(
            {[&] { return runGraph(first, second); }, [&] { return runGraph(second, first); }}, 0));
        // Both flags are set by now and stay so, which means this call does not wait for them. It
        // runs on the pool's thread while the urgent task is blocked on it, so its graph must run
        // despite the lower priority.
        pool.Add(std::make_unique<RunnableFunction>([&] { runGraph(first, second), third.Set(); }), 0);
        third.Wait();
    };
    ThreadGraph graph;
    graph.AddTaskIfNotExist("urgent", wait, 10, 1.0);
    Progress progress;
    EXPECT_TRUE(graph.Run(progress, ""));
}

TEST(ThreadGraph, KnowsItsThreadsAndRefusesToRunInsideItself)
{
    const VykTest::LogCapture log(LogLevel::Info);
    EXPECT_FALSE(ThreadGraph::IsRunningCurrentThread());
    ThreadGraph graph;
    bool known = false;
    graph.AddTaskIfNotExist("a", [&](Progress&) {
        known = ThreadGraph::IsRunningCurrentThread();
        Progress fresh;
        EXPECT_FALSE(graph.Run(fresh, ""));
        ThreadGraph nested;
        // The refusal must also hold one level down, in a task of a nested graph.
        nested.AddTaskIfNotExist("b", [&](Progress&) { EXPECT_FALSE(graph.Run(fresh, "")); });
        Progress other;
        EXPECT_TRUE(nested.Run(other, ""));
    });
    Progress progress;
    EXPECT_TRUE(graph.Run(progress, ""));
    EXPECT_TRUE(known);
    EXPECT_EQ(
        log.Lines().at(0),
        "ERROR Vyk::ThreadGraph::LogStateOnError::Cannot run graph that is already running.:: state (ERROR): "
        "priority queue info: \"queue size 0 executing 1\", TG state kRunning, nodes graph size 1");
}

TEST(ThreadGraph, EndsAlsoWhenItsEndCannotBeRecorded)
{
    // The optional allows the destructor to be called inside the check.
    std::optional<ThreadGraph> graph(std::in_place);
    SetLoggingToUseCallback([](const char*, LogLevel level, const char*, va_list) {
        if (level == LogLevel::Debug) throw std::runtime_error("no recording");
    });
    // Destructors are noexcept by default, so an exception leaving this one would end the process
    // rather than fail the test.
    EXPECT_NO_THROW(graph.reset());
    ResetToDefaultLogger();
}

TEST(ThreadGraph, WritesItsDumpAndTellsTheRecorder)
{
    ClearScenarioTraces(ClearState::All);
    EnableScenarioTraces(true);
    const VykTest::TemporaryFolder folder;
    {
        // The graph ends with this block, so that its destruction is still recorded.
        ThreadGraph graph;
        graph.AddTaskIfNotExist("a", Nothing);
        Progress progress;
        EXPECT_TRUE(graph.Run(progress, folder.File("demo")));
    }
    EnableScenarioTraces(false);
    // The file name is the given path plus a suffix, and the node is there although a finished run
    // empties the graph.
    EXPECT_EQ(VykTest::ReadFile(folder.File("demo_ThreadGraph.dot")),
              "digraph G {\n  1[label=\"a\nPriority 0\"]\n}\n");
    std::vector<std::pair<std::string, bool>> calls;
    for (const ScenarioRecording& call : GetScenarioRecordings())
        calls.emplace_back(call.action.GetActionAsString(), call.parameters["isEstimation"].AsBool());
    EXPECT_EQ(calls,
              (decltype(calls){
                  {"ThreadGraph", false}, {"Run", false}, {"CompletedRun", true}, {"~ThreadGraph", false}}));
}
