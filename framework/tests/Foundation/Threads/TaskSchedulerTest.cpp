#include <Vyk/Foundation/Threads/Locks.h>

#include "Foundation/Threads/TaskScheduler.h"
#include "Support/LogCapture.h"

#include <atomic>
#include <stdexcept>
#include <thread>

#include <gtest/gtest.h>

using namespace Vyk;

TEST(TaskScheduler, RunsEachTaskAndSurvivesTheirExceptions)
{
    const VykTest::LogCapture log;
    std::atomic<int> runs{0};
    {
        Threading::TaskScheduler scheduler;
        EXPECT_TRUE(scheduler.Add(std::list<std::unique_ptr<Runnable>>(), 0));
        scheduler.Add(std::make_unique<RunnableFunction>([] { throw std::runtime_error("bad"); }), 1);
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
    std::vector<std::function<bool()>> functions(std::thread::hardware_concurrency() + 4,
                                                 [&] { return last.Wait(); });
    functions.emplace_back([&] { return last.Set(); });
    EXPECT_TRUE(scheduler.Process(std::move(functions), 0));
}

TEST(TaskScheduler, KnowsNoThreads)
{
    const Threading::TaskScheduler scheduler;
    int priority = 0;
    EXPECT_THROW(scheduler.ManagesCurrentThread(), std::runtime_error);
    EXPECT_THROW(scheduler.GetCallingThreadTaskPriority(priority), std::runtime_error);
}
