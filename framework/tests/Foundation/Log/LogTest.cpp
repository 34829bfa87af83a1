/*
 * Follows messages from the logging functions through the recording hook to the current logger,
 * and from the older interface into the same logger. The current logger, the minimum level, the
 * hooks and the older callbacks are global state, so the tests put back what they change. Output
 * is observed on standard error, in a capturing logger or in a shared list of lines.
 */
#include <Vyk/Foundation/Log/LegacyLog.h>
#include <Vyk/Foundation/Log/Log.h>
#include <Vyk/Foundation/Log/Loggers.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Support/LogCapture.h"

#include <cstdio>
#include <functional>
#include <sstream>
#include <string>
#include <vector>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

/// What the action writes on standard error.
std::string Printed(const std::function<void()>& action)
{
    testing::internal::CaptureStderr();
    action();
    return testing::internal::GetCapturedStderr();
}

void LogLegacy(VYKLog::vykLogLevel level, const char* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    VYKLog::LogEntryV("Old", level, format, arguments);
    va_end(arguments);
}

// Filled by Receive and shared by the tests, so each clears it before use.
std::vector<std::string> received;

void Receive(const char* channel, LogLevel level, const char* format, va_list arguments)
{
    // Longer messages would be cut to 99 characters.
    char text[100];
    std::vsnprintf(text, sizeof(text), format, arguments);
    std::ostringstream line;
    line << channel << '|' << level << '|' << format << '|' << text;
    received.push_back(line.str());
}

}  // namespace

// By default, information is dropped. The unknown level 7 passes the minimum even then, although
// it is printed as DEBUG.
TEST(Log, DefaultLoggerPrintsFromItsMinimumLevelOn)
{
    ResetToDefaultLogger();
    const auto logBoth = [] {
        LogToFramework(LogLevel::Warning, "%d lost", 3);
        LogInfoFmt("{}% done", 50);
        Log("Host", static_cast<LogLevel>(7), "unknown");
    };
    EXPECT_EQ(Printed(logBoth), "WARNING [VykFramework] 3 lost\nDEBUG [Host] unknown\n");

    SetDefaultLoggerMinimumLevel(LogLevel::Debug);
    EXPECT_EQ(Printed(logBoth),
              "WARNING [VykFramework] 3 lost\nINFO [VykFramework] 50% done\nDEBUG [Host] unknown\n");
    SetDefaultLoggerMinimumLevel(LogLevel::Warning);

    // Without a logger, messages vanish.
    SetCurrentLogger(nullptr);
    EXPECT_EQ(Printed(logBoth), "");
    ResetToDefaultLogger();
}

TEST(Log, CallbackReceivesEveryLevelUnformatted)
{
    received.clear();
    SetLoggingToUseCallback(Receive);
    // The callback gets the format and its arguments apart, and debug messages as well, whatever
    // the default minimum is.
    Log("Host", LogLevel::Debug, "%d of %s", 2, "five");
    SetLoggingToUseCallback(nullptr);
    Log("Host", LogLevel::Error, "dropped");
    ResetToDefaultLogger();
    EXPECT_EQ(received, std::vector<std::string>{"Host|DEBUG|%d of %s|2 of five"});
}

// The hook runs before the logger, so its own line precedes "second". What it logs does not come
// back to it; otherwise it would call itself without end and the list would hold more than two
// lines.
TEST(Log, RecordingHookSeesWhatTheLoggerDropsAndMayLogItself)
{
    const VykTest::LogCapture log(LogLevel::Error);
    received.clear();
    SetLogRecordingHooks(
        [](const char* channel, LogLevel level, const char* format, va_list arguments) {
            // This uses up the argument list, yet the logger still formats the same message
            // afterwards.
            Receive(channel, level, format, arguments);
            Log("Hook", LogLevel::Error, "inside");
        },
        {});
    Log("Host", LogLevel::Debug, "%s", "first");
    Log("Host", LogLevel::Error, "%s", "second");
    SetLogRecordingHooks({}, {});
    Log("Host", LogLevel::Error, "%s", "third");

    EXPECT_EQ(received, (std::vector<std::string>{"Host|DEBUG|%s|first", "Host|ERROR|%s|second"}));
    EXPECT_EQ(log.Lines(),
              (std::vector<std::string>{"ERROR inside", "ERROR inside", "ERROR second", "ERROR third"}));
}

TEST(Log, CopiesOfTheThreadSafeLoggerForwardToTheSameLogger)
{
    VykTest::LogCapture log(LogLevel::Warning);
    ThreadSafeLogger first(&log);
    {
        ThreadSafeLogger second(first);
        EXPECT_EQ(second.MinimumLogLevel(), LogLevel::Warning);
        SetCurrentLogger(&second);
        Log("Host", LogLevel::Warning, "second");
    }
    // The current logger was the copy that has just been destroyed, so it has to be replaced
    // before the next message.
    SetCurrentLogger(&first);
    Log("Host", LogLevel::Warning, "first");
    EXPECT_EQ(log.Lines(), (std::vector<std::string>{"WARNING second", "WARNING first"}));
}

TEST(LegacyLog, ReachesTheCurrentLoggerUntilItsCallbacksAreReset)
{
    {
        const VykTest::LogCapture log;
        LogLegacy(VYKLog::WARNING_LEVEL, "%d", 1);
        LogLegacy(static_cast<VYKLog::vykLogLevel>(7), "%d", 2);
        EXPECT_EQ(log.Lines(), (std::vector<std::string>{"WARNING 1", "DEBUG 2"}));
    }

    // From here on the older interface prints by itself, without the current logger, and hides
    // debug messages.
    VYKLog::ResetLogCallbacks();
    EXPECT_EQ(Printed([] { LogLegacy(VYKLog::DEBUG_LEVEL, "hidden"); }), "");
    EXPECT_EQ(Printed([] { LogLegacy(VYKLog::ERROR_LEVEL, "%s", "shown"); }), "ERROR [Old] shown\n");
    const std::string longText(3000, 'x');
    // The text is cut at 2047 characters including the prefix, so the line break at the end is
    // lost too.
    EXPECT_EQ(Printed([&] { LogLegacy(VYKLog::INFO_LEVEL, "%s", longText.c_str()); }),
              ("INFO [Old] " + longText).substr(0, 2047));
    // Connects the older interface to the current logger again for the tests that follow.
    VYKLog::SetLogCallback(VYKLog::ForwardToLogv);
}
