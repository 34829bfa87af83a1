/*
 * Forks again and again while a second thread updates two counters under two nested locks, and
 * checks that each child can take both locks and sees the counters equal.
 */
#include "Foundation/Threads/Forks.h"

#include "Support/ForkedProcess.h"

#include <atomic>
#include <thread>

using namespace Vyk;

TEST(LockOnFork, KeepsWholeWhatSeveralLocksGuard)
{
    std::mutex locks[2];
    for (std::mutex& lock : locks)
        LockOnFork(lock);
    int changes[2] = {};
    std::atomic<bool> stop{false};
    std::jthread user([&] {
        for (; !stop; std::this_thread::yield())
        {
            const std::lock_guard outer(locks[1]);
            // Until the second increment the counters differ, say 4 and 5, so a fork must wait
            // here.
            ++changes[1];
            std::this_thread::yield();
            const std::lock_guard inner(locks[0]);
            ++changes[0];
        }
    });
    const auto isWhole = [&] {
        const std::scoped_lock guard(locks[0], locks[1]);
        return changes[0] == changes[1];
    };
    for (int round = 0; round < 50; ++round)
        EXPECT_EQ(VykTest::ResultInFork(isWhole), 1);
    stop = true;
    user.join();
    for (std::mutex& lock : locks)
        ForgetOnFork(&lock);
}
