/*
 * Puts the scheduler under awkward conditions: tasks that throw, tasks that wait for later ones,
 * and a process too short of memory to start threads. Work goes in as single runnables or as a
 * batch of functions.
 */
#include <Vyk/Foundation/Threads/Locks.h>

#include "Foundation/Threads/TaskScheduler.h"
#include "Support/LogCapture.h"
#include "Support/MemoryLimit.h"

#include <atomic>
#include <cstdlib>
#include <stdexcept>
#include <thread>

#include <gtest/gtest.h>
#include <unistd.h>

using namespace Vyk;

TEST(TaskScheduler, RunsEachTaskAndSurvivesTheirExceptions)
{
    const VykTest::LogCapture log;
    std::atomic<int> runs{0};
    {
        Threading::TaskScheduler scheduler;
        EXPECT_TRUE(scheduler.Add(std::list<std::unique_ptr<Runnable>>(), 0));
        scheduler.Add(std::make_unique<RunnableFunction>([] { throw std::runtime_error("bad"); }), 1);
        // Stop comes first, yet the batch must still run in full.
        scheduler.Stop();
        EXPECT_TRUE(
            scheduler.Process(std::vector<std::function<bool()>>(500, [&] { return ++runs > 0; }), 0));
    }
    EXPECT_EQ(runs, 500);
    for (const std::string& line : log.Lines())
        EXPECT_EQ(line, "ERROR standard exception catch in ThreadPool : bad");
}

TEST(TaskScheduler, GrowsWhenItsTasksWaitForLaterOnes)
{
    Threading::TaskScheduler scheduler;
    FlagWaiter last;
    // More tasks wait than there are hardware threads, and the one that frees them is queued last,
    // so the scheduler must go beyond that number of threads or hang.
    std::vector<std::function<bool()>> functions(std::thread::hardware_concurrency() + 4,
                                                 [&] { return last.Wait(); });
    functions.emplace_back([&] { return last.Set(); });
    EXPECT_TRUE(scheduler.Process(std::move(functions), 0));
}

TEST(TaskScheduler, WorksWhereNoMoreThreadsStart)
{
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "The sanitizer needs the memory.";
#endif
    const auto run = [](bool isFirst) {
        Threading::TaskScheduler scheduler;
        // Unless isFirst is set, a batch runs before the limit, so a thread may already exist when
        // memory gets short.
        if (!isFirst) scheduler.Process({[] { return true; }}, 0);
        VykTest::LimitMemory(isFirst ? 10 << 20 : 4 << 20);  // too little for a thread
        const auto sleep = [] { return usleep(1000) == 0; };
        std::exit(scheduler.Process(std::vector<std::function<bool()>>(50, sleep), 0) ? 0 : 1);
    };
    // This style starts the test program anew for each child, so the limit meets a process without
    // threads left by earlier tests.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    for (const bool isFirst : {false, true})
        EXPECT_EXIT(run(isFirst), testing::ExitedWithCode(0), "");
}

TEST(TaskScheduler, KnowsNoThreads)
{
    const Threading::TaskScheduler scheduler;
    int priority = 0;
    EXPECT_THROW(scheduler.ManagesCurrentThread(), std::runtime_error);
    EXPECT_THROW(scheduler.GetCallingThreadTaskPriority(priority), std::runtime_error);
}
