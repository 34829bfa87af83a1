/*
 * Checks the in-memory log record, which takes messages between enabling and disabling it even
 * when the logger's own level drops them. The record is shared state that outlives a test, so both
 * tests clear it and switch recording off again.
 */
#include <Vyk/Diagnostics/Recording/CallRecording.h>
#include <Vyk/Diagnostics/Recording/LogRecording.h>

#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

void LogWide(const wchar_t* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    Logv(L"Wide", LogLevel::Info, format, arguments);
    va_end(arguments);
}

TEST(LogRecording, KeepsWhatTheLoggerDrops)
{
    const VykTest::LogCapture log(LogLevel::Error);
    ClearRecordedLogs();
    Log("Host", LogLevel::Error, "before");
    const auto start = std::chrono::steady_clock::now();
    EnableLogsRecording(true);
    // The origin is set no earlier than the call that enables recording, so the time since it
    // cannot exceed the time since start, which is also read later.
    const auto sinceOrigin = ComputeTimePointSinceRecordOrigin();
    EXPECT_LE(sinceOrigin, std::chrono::steady_clock::now() - start);
    Log("Host", LogLevel::Error, "%s %d", "on", 1);
    // The record is UTF-8: U+00E9 comes out as the two bytes C3 A9.
    LogWide(L"%s", L"\u00E9");
    // A null object and empty parameters are both written as (null).
    RecordScenarioTrace(nullptr, ScenarioAction::FromTarget::kPrepare, {});
    EnableLogsRecording(false);
    Log("Host", LogLevel::Error, "after");

    EXPECT_TRUE(log.Contains("ERROR on 1"));
    const std::string expected =
        "ERROR [Host] on 1\nINFO [Wide] \xC3\xA9\nDEBUG [VykFramework] ScenarioTrace Target \"(null)\" "
        "Prepare((null))\n";
    const VykTest::TemporaryFolder folder;
    ASSERT_TRUE(WriteLogsIntoFile(folder.File("log")));
    EXPECT_EQ(VykTest::ReadFile(folder.File("log")), expected);
    EXPECT_EQ(GetRecordedLogs(), expected);
}

TEST(LogRecording, RecordsItsOwnFailures)
{
    const VykTest::LogCapture log;
    EnableLogsRecording(true);
    ClearRecordedLogs();
    EXPECT_EQ(GetRecordedLogs(), "");
    EXPECT_FALSE(WriteLogsIntoFile(""));
    EXPECT_TRUE(GetRecordedLogs().ends_with("Vyk::WriteLogsIntoFile: Can't open file  for writing\n"));
    // On Linux this device can be opened but refuses writes for lack of space, so the failure
    // comes at a later stage than with the empty path.
    EXPECT_FALSE(WriteLogsIntoFile("/dev/full"));
    EXPECT_TRUE(GetRecordedLogs().ends_with("Error while writing file /dev/full into the stream buffer\n"));
    EnableLogsRecording(false);
}

}  // namespace
