/*
 * Checks that a Thread executes Run on a thread of its own, can be started again only after
 * WaitFor, and survives an exception. TestThread's fields are plain, so the tests read them only
 * after the join.
 */
#include <Vyk/Foundation/Threads/Thread.h>

#include "Support/LogCapture.h"

#include <stdexcept>
#include <system_error>

#include <gtest/gtest.h>
#include <pthread.h>

namespace
{

class TestThread : public Vyk::Thread
{
public:
    using Vyk::Thread::Thread;

    void Run() override
    {
        ++runs;
        wasCurrent = IsCurrentThread();
        pthread_getname_np(pthread_self(), systemName, sizeof(systemName));
        if (fail) throw std::runtime_error("bad");
    }

    int runs = 0;
    bool wasCurrent = false;
    bool fail = false;
    char systemName[16] = {};
};

}  // namespace

TEST(Thread, StartsAgainOnlyAfterBeingWaitedFor)
{
    const VykTest::LogCapture log;
    TestThread thread("a name of 14 b\xC3\xA9 or more");
    EXPECT_FALSE(thread.IsCurrentThread());
    EXPECT_TRUE(thread.Start());
    // Refused even if Run has already returned, since the thread has not been joined yet.
    EXPECT_FALSE(thread.Start());
    EXPECT_EQ(log.Lines().at(0), "ERROR Vyk::Thread::Start - thread is already launched");
    thread.WaitFor();
    EXPECT_TRUE(thread.wasCurrent);
    // Linux keeps 15 bytes and a null. The two-byte character would take bytes 15 and 16, so the
    // name is cut before it, at 14.
    EXPECT_STREQ(thread.systemName, "a name of 14 b");

    EXPECT_THROW(thread.WaitFor(), std::system_error);
    EXPECT_TRUE(log.Lines().at(1).starts_with("ERROR Failed to join thread : a name"));
    EXPECT_TRUE(thread.Start());
    thread.WaitFor();
    EXPECT_EQ(thread.runs, 2);
}

TEST(Thread, SurvivesAnEscapingException)
{
    const VykTest::LogCapture log;
    TestThread thread;
    thread.fail = true;
    thread.Start();
    thread.WaitFor();
    EXPECT_TRUE(log.Contains("ERROR Exception caught while calling Vyk::Thread : bad"));
}
