/*
 * Checks the semaphore's count alone and between threads, the posts it refuses, and the texts of
 * its exception.
 */
#include <Vyk/Foundation/Threads/Semaphore.h>

#include "Support/LogCapture.h"

#include <atomic>
#include <limits>
#include <thread>
#include <vector>

#include <gtest/gtest.h>

using namespace std::chrono_literals;

TEST(VYKSemaphore, CountsAndRefusesImpossiblePosts)
{
    VYKSemaphore semaphore;
    EXPECT_FALSE(semaphore.TryWait());
    EXPECT_TRUE(semaphore.Post(2));

    const VykTest::LogCapture log;
    // The count is 2 here, so adding the largest int would overflow; the refusals must leave it at
    // 2, as the waits below show.
    for (const int refused : {0, -1, std::numeric_limits<int>::max()})
        EXPECT_FALSE(semaphore.Post(refused));
    EXPECT_TRUE(
        log.Lines().at(1).starts_with("ERROR VYKSemaphore::Post Failed calling ReleaseSemaphore (n:-1, "));

    EXPECT_TRUE(semaphore.TryWait());
    EXPECT_TRUE(semaphore.TimedWait(0ms));
    EXPECT_FALSE(semaphore.TimedWait(5ms));
}

TEST(VYKSemaphore, LosesNoPost)
{
    constexpr int kRounds = 1000;
    VYKSemaphore there;
    VYKSemaphore back;
    std::vector<std::jthread> workers;
    for (int i = 0; i < 3; ++i)
        workers.emplace_back([&] {
            // A fast worker may take more than one of the three posts of a round, but 3 * 1000
            // waits meet as many posts in the end, so both counts return to 0.
            for (int round = 0; round < kRounds; ++round)
                there.Wait(), back.Post(1);
        });
    for (int round = 0; round < kRounds; ++round)
    {
        there.Post(3);
        for (int i = 0; i < 3; ++i)
            back.Wait();
    }
    workers.clear();
    EXPECT_FALSE(there.TryWait());
    EXPECT_FALSE(back.TryWait());
}

TEST(VYKSemaphoreException, DescribesItsCode)
{
    EXPECT_EQ(VYKSemaphoreException(0, " m").GetDescription(), "VYKSemaphoreException::CreateSemaphore m");
    EXPECT_EQ(VYKSemaphoreException(1, "m").GetDescription(), "VYKSemaphoreException::OpenSemaphorem");
    EXPECT_EQ(VYKSemaphoreException(7, "m").GetDescription(), "VYKSynchroException::Unknown");
}
