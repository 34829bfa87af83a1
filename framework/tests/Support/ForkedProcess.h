#pragma once

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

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
