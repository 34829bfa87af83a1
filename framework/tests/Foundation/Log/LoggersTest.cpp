/*
 * Sends a wide message through a logger and expects UTF-8 on standard error, where the single
 * character U+00E9 becomes the two bytes C3 A9.
 */
#include <Vyk/Foundation/Log/Loggers.h>

#include <gtest/gtest.h>

namespace
{

void LogWide(const Vyk::ILogger& logger, const wchar_t* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    logger.Logv(L"Host", Vyk::LogLevel::Error, format, arguments);
    va_end(arguments);
}

}  // namespace

TEST(Loggers, WideMessagesAreWrittenAsUTF8)
{
    testing::internal::CaptureStderr();
    LogWide(Vyk::BasicLogger(), L"%s: %d", L"caf\u00E9", 3);
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "ERROR [Host] caf\xC3\xA9: 3\n");
}
