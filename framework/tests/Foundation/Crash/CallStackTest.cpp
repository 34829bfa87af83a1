/*
 * Tests the stack traces and the two users of them: StackRecorder, which keeps a trace per id, and
 * TracedObject, which reports objects still alive at the end. Frames are compared with patterns,
 * since addresses and line numbers change with each build. The TracedObject test runs in a child
 * process, as its report comes only when that process exits.
 */
#include <Vyk/Foundation/Crash/CallStack.h>
#include <Vyk/Foundation/Crash/StackRecorder.h>
#include <Vyk/Foundation/Crash/TracedObject.h>

#include "Support/LogCapture.h"

#include <cstdlib>

#include <gmock/gmock.h>
#include <unistd.h>

using namespace Vyk;

namespace VykTest
{

// Each stands in the symbol table and on the stack.
[[gnu::noinline]] std::vector<std::string> StackBelow(int depth)
{
    std::vector<std::string> frames = depth == 0 ? GetCurrentCallStack() : StackBelow(depth - 1);
    // Work left to do after the recursive call keeps it from becoming a tail call, which would
    // take this level off the stack.
    frames.shrink_to_fit();
    return frames;
}

}  // namespace VykTest

TEST(CallStack, NamesFunctionsInnermostFirstWithTheirLines)
{
    const std::vector<std::string> frames = VykTest::StackBelow(0);
    ASSERT_GT(frames.size(), 2u);
    EXPECT_THAT(frames[0],
                testing::MatchesRegex("0x[0-9a-f]+: Vyk::GetCurrentCallStack.* in .*CallStack.cpp:[0-9]+"));
    EXPECT_THAT(frames[1],
                testing::MatchesRegex("0x[0-9a-f]+: VykTest::StackBelow.* in .*CallStackTest.cpp:[0-9]+"));
    // There are 201 levels of StackBelow alone, so the trace is cut off at 128 frames.
    EXPECT_EQ(VykTest::StackBelow(200).size(), 128u);
}

TEST(CallStack, FormatsOneLineForEachFrame)
{
    EXPECT_EQ(FormatStack({}, "  |"), "");
    EXPECT_EQ(FormatStack({"a", "b"}, "  |"), "  |a\n  |b\n");
}

// Id 42 is captured twice but counts once, and erasing the unknown id 8 changes nothing. That
// leaves 3 and 42, logged by ascending id and not by time of capture.
TEST(StackRecorder, LogsTheRemainingRecordsInOrder)
{
    const VykTest::LogCapture log;
    StackRecorder recorder;
    for (const std::uint64_t id : {42, 3, 7, 42})
        recorder.Capture(id);
    recorder.Erase(7);
    recorder.Erase(8);
    EXPECT_EQ(recorder.Count(), 2u);
    recorder.Log();
    const std::string frame = "\n  \\|0x.*StackRecorder::Capture.*";
    EXPECT_THAT(log.Lines(), testing::ElementsAre("DEBUG STACK RECORDS DISPLAY START",
                                                  testing::ContainsRegex("DEBUG ID#3 \\(0x3\\):" + frame),
                                                  testing::ContainsRegex("DEBUG ID#42 \\(0x2a\\):" + frame),
                                                  "DEBUG STACK RECORDS DISPLAY END"));
}

TEST(TracedObject, ThoseStillAliveAreReportedWhenTheLibraryIsUnloaded)
{
    const auto leak = [] {
        // The report goes to standard output, which the death test does not read.
        dup2(STDERR_FILENO, STDOUT_FILENO);
        static const TracedObject* const first = new TracedObject("first");
        // Three objects are alive at exit but two are expected in the report, so the copy of the
        // first does not count as one of its own.
        static const TracedObject* const others[] = {new TracedObject("second"), new TracedObject(*first)};
        EXPECT_NE(others[0], others[1]);
        {
            // Destroyed before the exit, so its name must not turn up in the report.
            const TracedObject ended("ended");
        }
        // Unlike _exit, this runs the destructors of static objects, and the report depends on
        // that.
        std::exit(0);
    };
    // Accepts either name in each block, as the order of the objects is not fixed.
    const std::string block =
        "Trace for 0x[0-9a-f]+:\n(0x.*\n)+\nUser info: (first|second)\n------------------\n";
    EXPECT_EXIT(leak(), testing::ExitedWithCode(0), "2 object\\(s\\) still alive\n(" + block + "){2}");
}
