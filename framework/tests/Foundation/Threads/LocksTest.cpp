/*
 * Checks the locks from one thread and from several: refusal, recursion, waiting with a section
 * held twice, flags that stay set, and readers that overlap. Where threads share plain variables,
 * a lock guards them or a join comes before the last read. Several failures would show as a test
 * that hangs.
 */
#include <Vyk/Foundation/Threads/Locks.h>

#include "Support/LogCapture.h"

#include <atomic>
#include <thread>
#include <vector>

#include <gtest/gtest.h>

namespace
{

class RefusingLock : public Lockable
{
public:
    bool Lock() const override { return false; }
    bool Unlock() const override { return ++unlocks, true; }
    mutable int unlocks = 0;
};

}  // namespace

TEST(ScopeLocker, LogsARefusedLockAndStillUnlocks)
{
    const VykTest::LogCapture log;
    const RefusingLock lock;
    {
        const ScopeLocker locker(lock);
    }
    EXPECT_EQ(lock.unlocks, 1);
    EXPECT_EQ(log.Lines().at(0).find("ERROR ScopeLocker::ScopeLocker - unable to lock 0x"), 0u);
}

TEST(VYKCriticalSection, IsRecursiveForItsOwnerOnly)
{
    const VYKCriticalSection section;
    const ScopeLocker outer(section);
    const ScopeLocker inner(section);
    bool taken = true;
    // The owner could enter again, so the attempt must come from another thread; the join makes
    // the result readable here.
    std::thread([&] { taken = section.TryLock(); }).join();
    EXPECT_FALSE(taken);
}

TEST(VYKConditionLock, LeavesTheSectionHoweverOftenItIsHeld)
{
    VYKCriticalSection section;
    VYKConditionLock condition;
    EXPECT_FALSE(condition.Wait(section));

    bool changed = false;
    const ScopeLocker outer(section);
    const ScopeLocker inner(section);
    std::jthread changer([&] {
        const ScopeLocker locker(section);
        changed = true;
        condition.Signal();
    });
    // The section is held twice, so the changer gets in only if the wait gives up both holds.
    while (!changed)
        EXPECT_TRUE(condition.Wait(section));
}

TEST(FlagWaiter, SetWakesAllWaitersAndStays)
{
    Vyk::FlagWaiter flag;
    std::atomic<int> woken{0};
    std::vector<std::jthread> waiters;
    for (int i = 0; i < 4; ++i)
        waiters.emplace_back([&] { woken += flag.Wait(); });
    EXPECT_FALSE(flag.GetValue());
    EXPECT_TRUE(flag.Set());
    EXPECT_TRUE(flag.Set());
    // Destroying the threads joins them, so all four have added their result by the next line.
    waiters.clear();
    EXPECT_EQ(woken, 4);
    EXPECT_TRUE(flag.Wait());
}

TEST(SharedMutex, KeepsWritersAloneAndLetsReadersTogether)
{
    Vyk::SharedMutex mutex;
    int value = 0;  // the thread sanitizer watches it too
    std::vector<std::jthread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([&] {
            for (int round = 0; round < 2000; ++round)
            {
                mutex.Lock();
                ++value;
                mutex.Unlock();
                mutex.Lock_Shared();
                EXPECT_GT(value, 0);
                mutex.Unlock_Shared();
            }
        });
    threads.clear();
    EXPECT_EQ(value, 8000);

    mutex.Lock_Shared();
    // This join returns only if a second reader gets in while the first still holds the lock.
    std::thread([&] { mutex.Lock_Shared(), mutex.Unlock_Shared(); }).join();
    mutex.Unlock_Shared();
}
