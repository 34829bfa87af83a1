/*
 * Checks the lifetime of the framework object and the services it owns: the single instance, the
 * shared thread pool, the version entry in the log and tracing. Construction starts the services,
 * logs the version and then calls the observer; an exception from there undoes the start.
 * Destruction waits for running tasks before the services go.
 */
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Threads/Locks.h>
#include <Vyk/Foundation/Threads/ThreadPool.h>
#include <Vyk/Foundation/Version.h>

#include "Platform/EventTracing.h"
#include "Support/LogCapture.h"

#include <sstream>
#include <stdexcept>
#include <thread>

#include <gmock/gmock.h>

using namespace Vyk;

namespace
{

// Notes how many log lines exist when the framework calls it, or throws when told to fail. It
// refers to the log, which must therefore outlive it.
class Observer : public IFrameworkObserver
{
public:
    explicit Observer(const VykTest::LogCapture& log, bool fails = false) : log_(log), fails_(fails) {}

    void OnFrameworkCreated() override
    {
        if (fails_) throw std::logic_error("host not ready");
        linesBefore.push_back(log_.Lines().size());
    }

    std::vector<std::size_t> linesBefore;

private:
    const VykTest::LogCapture& log_;
    bool fails_;
};

std::string VersionBlock()
{
    std::ostringstream stream;
    ScopedFramework::LogVersion(stream);
    return stream.str();
}

}  // namespace

TEST(Framework, OwnsItsServicesWhileItLives)
{
    const VykTest::LogCapture log;
    Observer observer(log);
    for (int round = 0; round < 2; ++round)
    {
        EXPECT_EQ(ScopedFramework::GetInstance(), nullptr);
        const ScopedFramework framework(3, "", &observer);
        ASSERT_EQ(ScopedFramework::GetInstance(), &framework);
        EXPECT_EQ(ThreadPool::ExecutionThreadPool(),
                  &ScopedFramework::GetInstance()->GetExecutionThreadPool());
        EXPECT_EQ(ThreadPool::ExecutionThreadsCount_throws(), 3);
        EXPECT_EQ(log.Lines().back(), "INFO " + VersionBlock());
        // Equal counts mean nothing was logged after the callback, so the version came before it.
        EXPECT_EQ(observer.linesBefore.back(), log.Lines().size());

        EXPECT_THROW(ScopedFramework(1), std::runtime_error);
        EXPECT_EQ(ScopedFramework::GetInstance(), &framework);
    }
    EXPECT_EQ(ThreadPool::ExecutionThreadPool(), nullptr);
    EXPECT_THROW(ThreadPool::ExecutionThreadsCount_throws(), std::runtime_error);
    EXPECT_EQ(observer.linesBefore.size(), 2u);

    const ScopedFramework standard;
    // hardware_concurrency may return 0, and one thread is then expected.
    EXPECT_EQ(ThreadPool::ExecutionThreadsCount_throws(),
              static_cast<int>(std::max(1u, std::thread::hardware_concurrency())));
}

TEST(Framework, TasksThatRunKeepTheServicesUntilTheyEnd)
{
    FlagWaiter begun;
    bool finished = false;
    // Fetches the pool anew, so it fails if the global pointer is cleared while the task still
    // runs.
    const auto useServices = [] {
        ThreadPool* const pool = ThreadPool::ExecutionThreadPool();
        return pool && pool->Process({[] { return true; }}, 0);
    };
    const auto task = [&] {
        begun.Set();
        // The pause gives the destructor time to begin while the task is still busy.
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        // Runs on the pool's single thread, so Process cannot rely on another worker being free.
        finished = useServices() && ThreadPool("Other", 1).Process({useServices}, 0);
    };
    ThreadPool* pool = nullptr;
    {
        const ScopedFramework framework(1);
        pool = ThreadPool::ExecutionThreadPool();
        pool->Add(std::make_unique<RunnableFunction>(task), 0);
        // Leaving the scope earlier could end the framework before the task has begun.
        begun.Wait();
    }
    EXPECT_TRUE(finished);

    // As for a graph that runs while the process ends.
    EXPECT_TRUE(pool->Process({[] { return true; }}, 0));
}

TEST(Framework, AFailingObserverLeavesNothingBehind)
{
    const VykTest::LogCapture log;
    Observer observer(log, true);
    SetTraceListener([](const TraceEvent&) {});
    EXPECT_THROW(ScopedFramework(1, "", &observer), std::logic_error);
    EXPECT_EQ(ScopedFramework::GetInstance(), nullptr);
    // A listener alone does not enable tracing; it takes a living framework too.
    EXPECT_FALSE(IsTraceEnabled());
    {
        const ScopedFramework framework(1);
        EXPECT_TRUE(IsTraceEnabled());
    }
    // The listener outlives the framework and would otherwise reach later tests.
    SetTraceListener({});
}

TEST(Framework, VersionBlockHasSevenLines)
{
    EXPECT_THAT(VersionBlock(), testing::MatchesRegex("Framework : \n"
                                                      "\t- Public version      : .+\n"
                                                      "\t- Product name        : .+\n"
                                                      "\t- Company name        : .+\n"
                                                      "\t- Legal copyright     : .+\n"
                                                      "\t- Legal trademark     : .*\n"
                                                      "\t- Internal version    : [0-9a-f]{40}"));
}
