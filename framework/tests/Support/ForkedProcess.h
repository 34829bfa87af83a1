#pragma once

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

/// For tests that fork while another thread uses the heap. That of the sanitizer stays locked in the new
/// process.
#ifdef __SANITIZE_ADDRESS__
#define VYK_SKIP_WITHOUT_FORKS() GTEST_SKIP() << "The sanitizer's heap does not survive such a fork."
#else
#define VYK_SKIP_WITHOUT_FORKS() static_cast<void>(0)
#endif

namespace VykTest
{

/// What the function answers in a process forked from this one, from 0 to 255; -1 if it does not come to its
/// end within 20 seconds.
template <class Function>
int ResultInFork(Function&& function)
{
    const pid_t child = fork();
    if (child == 0)
    {
        alarm(20);
        _exit(function());
    }
    int status = 0;
    EXPECT_EQ(waitpid(child, &status, 0), child);
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

}  // namespace VykTest
