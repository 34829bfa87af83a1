/*
 * Checks the texts of system error codes and the plausibility of the reported memory and system
 * version.
 */
#include <Vyk/Foundation/System/SystemInfo.h>

#include <cerrno>

#include <gtest/gtest.h>

TEST(SystemInfo, ErrorCodesHaveTexts)
{
    EXPECT_EQ(GetLastErrorString(2), "No such file or directory");
    EXPECT_EQ(GetLastErrorString(0x7FFFFFFF), "GetLastErrorString Failed.");
    // Without an argument the code is taken from errno.
    errno = EACCES;
    EXPECT_EQ(GetLastErrorString(), "Permission denied");
}

TEST(SystemInfo, DescribesTheMachine)
{
    EXPECT_GT(Vyk::GetSystemMemoryBytes_throws(), 256u << 20);
    EXPECT_GE(std::get<0>(Vyk::GetWindowsVersion_throws()), 3);
}
