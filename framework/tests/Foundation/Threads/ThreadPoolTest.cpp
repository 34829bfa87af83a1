/*
 * Exercises ThreadPool end to end: the order in which queued work begins, waiting and failure
 * reporting in Process, nested and mutual waits, Stop, destruction under load, forking and
 * profiling. Tests that depend on order use a pool of one thread, which Gate can hold busy while
 * work is queued. Many jobs write to locals captured by reference, so those tests must wait for
 * them before the locals go out of scope.
 */
#include <Vyk/Foundation/Profiling/Profiling.h>
#include <Vyk/Foundation/Profiling/ProfilingEvents.h>
#include <Vyk/Foundation/Threads/Locks.h>
#include <Vyk/Foundation/Threads/Semaphore.h>
#include <Vyk/Foundation/Threads/ThreadPool.h>

#include "Support/ForkedProcess.h"
#include "Support/LogCapture.h"

#include <atomic>
#include <map>
#include <mutex>
#include <stdexcept>
#include <thread>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

std::unique_ptr<Runnable> Job(const std::function<void()>& function)
{
    return std::make_unique<RunnableFunction>(function);
}

/// Keeps the only thread of a pool busy until it is opened.
class Gate
{
public:
    // Returns only once the job has begun, so whatever is added afterwards finds the thread taken
    // and stays queued.
    explicit Gate(ThreadPool& pool)
    {
        pool.AddHighestPriority(Job([this] {
            entered_.Set();
            open_.Wait();
            left_.Set();
        }));
        entered_.Wait();
    }
    // Waits for the job to get past its last wait, because it uses the three members through the
    // captured this.
    ~Gate()
    {
        Open();
        left_.Wait();
    }
    void Open() { open_.Set(); }

private:
    FlagWaiter entered_;
    FlagWaiter open_;
    FlagWaiter left_;
};

}  // namespace

TEST(ThreadPool, BeginsAnewInAForkedProcess)
{
    VYK_SKIP_WITHOUT_FORKS();
    ThreadPool pool("Test", 4);
    EXPECT_TRUE(
        pool.Process({[] { return true; }}, 0));  // builds static objects, which the child needs whole
    std::atomic<bool> stop{false};
    std::jthread user([&] {
        while (!stop)
            pool.Process(std::vector<std::function<bool()>>(8, [] { return true; }), 0);
    });
    for (int round = 0; round < 50; ++round)
    {
        // After a fork the child has a copy of the pool's memory but none of its worker threads,
        // yet all eight jobs must still run there.
        const int runsInChild = VykTest::ResultInFork([&] {
            std::atomic<int> runs{0};
            pool.Process(std::vector<std::function<bool()>>(8, [&] { return ++runs > 0; }), 0);
            pool.Stop();
            return runs.load();
        });
        EXPECT_EQ(runsInChild, 8);
    }
    // Must come before user is destroyed: a jthread joins in its destructor, and the loop ends
    // only through this flag.
    stop = true;
}

TEST(ThreadPool, BeginsUrgentWorkFirstAndEqualWorkInOrder)
{
    ThreadPool pool("Test", 1);
    // Needs no lock: only the pool's single thread appends, and the test reads after seven waits
    // on done, one for each job.
    std::vector<std::string> order;
    VYKSemaphore done;
    const auto note = [&](const std::string& name) {
        return Job([&order, &done, name] {
            order.push_back(name);
            done.Post(1);
        });
    };
    {
        // All seven jobs are queued while the thread is held, so only priority and then arrival
        // decide: 5a, 5b and 5c share priority 5 and keep their order, although the last two came
        // as a list.
        const Gate gate(pool);
        pool.Add(note("1"), 1);
        pool.Add(note("5a"), 5);
        std::list<std::unique_ptr<Runnable>> together;
        together.push_back(note("5b"));
        together.push_back(note("5c"));
        pool.Add(std::move(together), 5);
        pool.Add(note("-3"), -3);
        pool.Add(note("3"), 3);
        pool.AddHighestPriority(note("top"));
    }
    for (int i = 0; i < 7; ++i)
        done.Wait();
    EXPECT_EQ(order, (std::vector<std::string>{"top", "5a", "5b", "5c", "3", "1", "-3"}));
}

TEST(ThreadPool, KnowsItsThreadsAndTheirPriority)
{
    ThreadPool pool("Test", 2);
    ThreadPool other("Other", 1);
    int priority = 42;
    EXPECT_FALSE(pool.ManagesCurrentThread());
    EXPECT_FALSE(pool.GetCallingThreadTaskPriority(priority));
    EXPECT_EQ(priority, 42);
    EXPECT_TRUE(pool.Process({[&] {
                                 return pool.ManagesCurrentThread() && !other.ManagesCurrentThread() &&
                                        pool.GetCallingThreadTaskPriority(priority);
                             }},
                             7));
    EXPECT_EQ(priority, 7);
    // A count of 0 asks for one thread per hardware thread; hardware_concurrency may itself return
    // 0, hence the lower bound of 1.
    EXPECT_EQ(ThreadPool("Test", 0).Count(), std::max(1u, std::thread::hardware_concurrency()));
}

TEST(ThreadPool, ProcessWaitsForAllAndReportsAnyFailure)
{
    const VykTest::LogCapture log;
    ThreadPool pool("Test", 3);
    std::atomic<int> runs{0};
    const auto succeed = [&] { return ++runs > 0; };
    EXPECT_TRUE(pool.Process(std::vector<std::function<bool()>>(), 0));
    EXPECT_TRUE(pool.Process(std::vector<std::function<bool()>>(1000, succeed), 0));
    EXPECT_EQ(runs, 1000);

    runs = 0;
    const auto fail = [&] { return ++runs < 0; };
    // The comparison yields true, which to_string prints as 1, so the message becomes "bad 1".
    const auto raise = [&]() -> bool { throw std::runtime_error("bad " + std::to_string(++runs > 0)); };
    EXPECT_FALSE(pool.ProcessHighestPriority({succeed, fail, succeed}));
    EXPECT_FALSE(pool.Process({raise, succeed}, 0));
    // Three runs from the first batch and two from the second: a job that fails or throws does not
    // keep the others from running.
    EXPECT_EQ(runs, 5);
    EXPECT_EQ(log.Lines().at(0), "ERROR Exception caught while calling ThreadPool::Process::job : bad 1");

    // Ranks above the batch at -1, so it has begun by the time that batch is done. It may not have
    // ended, which is why Stop comes before the log is checked.
    pool.Add(Job([] { throw 1; }), 0);
    std::list<std::unique_ptr<Runnable>> runnables;
    for (int i = 0; i < 5; ++i)
        runnables.push_back(Job([&] { ++runs; }));
    EXPECT_TRUE(pool.Process(std::move(runnables), -1));
    EXPECT_EQ(runs, 10);
    pool.Stop();
    EXPECT_TRUE(log.Contains("ERROR unknown exception catch in ThreadPool!"));
}

TEST(ThreadPool, ProcessInsideATaskNeedsNoFreeThread)
{
    ThreadPool pool("Test", 2);
    std::atomic<int> runs{0};
    const std::function<bool()> leaf = [&] { return ++runs > 0; };
    const std::function<bool()> inner = [&] { return pool.Process({leaf, leaf, leaf}, 1); };
    const std::function<bool()> outer = [&] { return pool.Process({inner, inner, inner}, 0); };
    // Outer tasks can occupy both threads while waiting for nested batches, so waiting threads
    // have to run queued work themselves. 4 * 3 * 3 gives 36 leaves.
    EXPECT_TRUE(pool.Process({outer, outer, outer, outer}, 0));
    EXPECT_EQ(runs, 36);
}

TEST(ThreadPool, PoolsMayWaitForEachOther)
{
    ThreadPool first("First", 1);
    ThreadPool second("Second", 1);
    std::atomic<int> runs{0};
    const std::function<bool()> leaf = [&] { return ++runs > 0; };
    const std::function<bool()> back = [&] { return first.Process({leaf, leaf}, 0); };
    const std::function<bool()> there = [&] { return second.Process({back, back}, 0); };
    // The only thread of first waits for second, whose only thread waits for leaves queued in
    // first. Waits that merely blocked would never end; 1 * 2 * 2 gives 4 leaves.
    EXPECT_TRUE(first.Process({there}, 0));
    EXPECT_EQ(runs, 4);
}

TEST(ThreadPool, StopFailsTheBatchThatItCutsShortAndALaterAddStartsAgain)
{
    struct Sentinel : Runnable
    {
        Sentinel(FlagWaiter& dropped, std::atomic<int>& runs) : dropped_(dropped), runs_(runs) {}
        ~Sentinel() override { dropped_.Set(); }
        void Run() override { ++runs_; }
        FlagWaiter& dropped_;
        std::atomic<int>& runs_;
    };
    ThreadPool pool("Test", 1);
    FlagWaiter begun;
    FlagWaiter dropped;
    std::atomic<int> unwanted{0};
    std::jthread stopper([&] {
        begun.Wait();
        pool.Stop();
    });
    // Occupies the only thread until Stop drops the Sentinel. Adding it before begun is set makes
    // sure that Stop finds it queued, and its priority of -1 puts it behind second, which has 0.
    const auto first = [&] {
        pool.Add(std::make_unique<Sentinel>(dropped, unwanted), -1);
        begun.Set();
        return dropped.Wait();
    };
    const auto second = [&] { return ++unwanted > 0; };
    EXPECT_FALSE(pool.Process({first, second}, 0));
    // Stop has to have returned before the next Add, which would otherwise race with it.
    stopper.join();
    EXPECT_EQ(unwanted, 0);

    FlagWaiter done;
    EXPECT_TRUE(pool.Add(Job([&] { done.Set(); }), 0));
    done.Wait();
}

TEST(ThreadPool, RefusesAnEmptyList)
{
    const VykTest::LogCapture log;
    ThreadPool pool("Test", 1);
    // An empty list means posting the semaphore by 0, which it refuses, so both the semaphore and
    // Add log an error.
    EXPECT_FALSE(pool.Add(std::list<std::unique_ptr<Runnable>>(), 0));
    EXPECT_TRUE(
        log.Lines().at(0).starts_with("ERROR VYKSemaphore::Post Failed calling ReleaseSemaphore (n:0, "));
    EXPECT_EQ(log.Lines().at(1), "ERROR Vyk::ThreadPool::Add: Semaphore could not Post");
}

TEST(ThreadPool, MayEndWhileItsTasksAddMore)
{
    for (int life = 0; life < 50; ++life)
    {
        const auto kept = std::make_shared<int>();
        {
            ThreadPool pool("Test", 4);
            for (int i = 0; i < 20; ++i)
                pool.Add(Job([&pool, kept] { pool.Add(Job([kept] {}), 1); }), i % 3);
        }
        // Every job holds a copy of kept, so a count of 1 shows that all were destroyed with the
        // pool, whether they ran or not.
        EXPECT_EQ(kept.use_count(), 1);
    }
}

TEST(ThreadPool, ProfiledTasksHangBelowTheScopeThatSubmittedThem)
{
    ThreadPool pool("Test", 1);
    ClearProfilingEvents();
    StartProfiling();
    pool.Process({[] { return true; }}, 0);
    StopProfiling();

    std::map<std::string, std::pair<int, int>> scopes;  // last label: id and parent
    for (const auto& [thread, events] : GetProfilingEvents())
        for (const auto& event : events)
            if (const auto* start = dynamic_cast<const StartScopeEvent*>(event.get()))
                scopes[start->Labels().back()] = {start->Id(), start->TaskId()};
    // Also guards the next check: the map yields zeros for a label that was not recorded, so two
    // missing labels would compare as equal.
    EXPECT_GT(scopes["Process"].first, 0);
    EXPECT_EQ(scopes["RunTask"].second, scopes["Process"].first);
    ClearProfilingEvents();
}
