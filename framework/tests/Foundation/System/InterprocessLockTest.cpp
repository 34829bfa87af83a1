/*
 * Checks the lock between processes with a forked child that takes it and exits without releasing
 * it. One-letter messages through a pipe fix the order of events.
 */
#include <Vyk/Foundation/System/InterprocessLock.h>

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

TEST(ScopedInterprocessLock, ExcludesOtherProcessesAndOutlivesTheirCrash)
{
    const std::string name = "test/lock " + std::to_string(getpid());
    int pipeEnds[2];
    ASSERT_EQ(pipe(pipeEnds), 0);

    const pid_t child = fork();
    if (child == 0)
    {
        // The child reports "l" once it holds the lock and "s" just before it exits. If the parent
        // got the lock early, the "s" would not be there yet.
        const Vyk::ScopedInterprocessLock lock(name);
        (void)!write(pipeEnds[1], "locked", 1);
        usleep(50'000);
        (void)!write(pipeEnds[1], "still", 1);
        _exit(0);  // without releasing it
    }
    char letter = 0;
    ASSERT_EQ(read(pipeEnds[0], &letter, 1), 1);
    {
        const Vyk::ScopedInterprocessLock lock(name);
        // With the last writing end closed, a missing letter ends the read instead of blocking it
        // forever.
        close(pipeEnds[1]);
        EXPECT_EQ(read(pipeEnds[0], &letter, 1), 1);
        EXPECT_EQ(letter, 's');
    }
    waitpid(child, nullptr, 0);
    close(pipeEnds[0]);
}

TEST(ScopedInterprocessLock, ThrowsForANameThatCannotBe)
{
    EXPECT_THROW(Vyk::ScopedInterprocessLock(std::string(1000, 'x')), std::runtime_error);
}
