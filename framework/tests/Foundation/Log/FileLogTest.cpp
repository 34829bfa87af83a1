/*
 * Checks how log messages are tied to the file being worked on. A scope adds its file name to the
 * messages and lowers follow-up errors to debug level once a cause has been told. Nested scopes,
 * Recover and Conclude decide what counts as a new cause or as the outcome. The order of calls
 * therefore determines every expected line.
 */
#include <Vyk/Foundation/Threads/ThreadPool.h>

#include "Foundation/Log/FileLog.h"
#include "Support/LogCapture.h"

#include <cerrno>

#include <gtest/gtest.h>

using namespace Vyk;
using Lines = std::vector<std::string>;

namespace
{

TEST(FileLog, NamesTheFileAndTellsOneCauseForEachFailure)
{
    const VykTest::LogCapture log;
    LogWarningFmt("before");
    {
        const FileLogScope scope("/photos/a.nef");
        LogWarningFmt("odd");
        // A repeated message drops to debug level.
        LogWarningFmt("odd");
        LogErrorFmt("damaged");
        LogErrorFmt("not loaded");
        // Recover lets a later error be told as a new cause, but one already told for this file
        // stays at debug level.
        FileLogScope::Recover();
        LogErrorFmt("damaged");
        FileLogScope::Recover();
        {
            const FileLogScope step;
            // The text names the file itself, so no name is added.
            LogErrorFmt("/photos/a.nef is too short");
        }
        // The error of the nested scope counts as the cause here too.
        LogErrorFmt("not loaded either");
        {
            // Another file has its own cause, even with the same text as before.
            const FileLogScope other("/photos/b.xmp");
            LogErrorFmt("damaged");
        }
        LogErrorFmt("nor this");
    }
    LogErrorFmt("after");
    EXPECT_EQ(log.Lines(),
              (Lines{"WARNING before", "WARNING odd [/photos/a.nef]", "DEBUG odd [/photos/a.nef]",
                     "ERROR damaged [/photos/a.nef]", "DEBUG not loaded [/photos/a.nef]",
                     "DEBUG damaged [/photos/a.nef]", "ERROR /photos/a.nef is too short",
                     "DEBUG not loaded either [/photos/a.nef]", "ERROR damaged [/photos/b.xmp]",
                     "DEBUG nor this [/photos/a.nef]", "ERROR after"}));
}

TEST(FileLog, TellsWhatAFileLacksAsInformation)
{
    const VykTest::LogCapture log;
    const FileLogScope scope("a.png");
    EXPECT_FALSE(MissFmt("{} thumbnail", "no"));
    EXPECT_FALSE(FailFmt("not loaded"));
    FileLogScope::Conclude();
    // The miss was the cause, told only as information, so the outcome stays at debug level even
    // after Conclude.
    LogErrorFmt("outcome");
    EXPECT_EQ(log.Lines(),
              (Lines{"INFO no thumbnail [a.png]", "DEBUG not loaded [a.png]", "DEBUG outcome [a.png]"}));
}

TEST(FileLog, TellsTheOutcomeBesideItsCause)
{
    const VykTest::LogCapture log(LogLevel::Error);
    const FileLogScope scope("a.png");
    LogErrorFmt("damaged");
    LogErrorFmt("not loaded");
    // An error has been told, so Conclude lets the next one appear beside it.
    FileLogScope::Conclude();
    LogErrorFmt("outcome");
    EXPECT_EQ(log.Lines(), (Lines{"ERROR damaged [a.png]", "ERROR outcome [a.png]"}));
}

TEST(FileLog, TellsAllErrorsOfCallsThatWrite)
{
    const VykTest::LogCapture log;
    const FileLogScope scope("a.jpg", FileLogScope::Errors::All);
    // The inner scope for the same file does not bring back the limit of one cause.
    const FileLogScope load("a.jpg");
    LogErrorFmt("damaged metadata");
    for (int i = 0; i < 1000; ++i)
        MissFmt("tag {}", i);
    LogErrorFmt("disk full");
    const Lines lines = log.Lines();
    EXPECT_EQ(lines.front(), "ERROR damaged metadata [a.jpg]");
    EXPECT_EQ(lines.back(), "ERROR disk full [a.jpg]");
    // After so many messages the last miss is no longer told as information, while the error after
    // it still is.
    EXPECT_EQ(std::ranges::count(lines, "INFO tag 999 [a.jpg]"), 0);
}

TEST(FileLog, KeepsTheErrorOfTheSystemForTheNextMessage)
{
    SetLoggingToUseCallback([](const char*, LogLevel, const char*, va_list) { errno = ENOTTY; });
    errno = ENOSPC;
    LogErrorFmt("cannot write");
    // Read before the logger is reset, because later calls may change errno.
    const int error = errno;
    ResetToDefaultLogger();
    EXPECT_EQ(error, ENOSPC);
}

TEST(FileLog, HelpingThreadsBelongToTheCall)
{
    const VykTest::LogCapture log;
    const FileLogScope scope("a.tif");
    // The task logs under the scope of the caller, and its failure is the cause for the caller's
    // next error.
    EXPECT_FALSE(ThreadPool("Helpers", 1).Process({[] { return FailFmt("damaged"); }}, 0));
    LogErrorFmt("not loaded");
    EXPECT_EQ(log.Lines(), (Lines{"ERROR damaged [a.tif]", "DEBUG not loaded [a.tif]"}));
}

}  // namespace
