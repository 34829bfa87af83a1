/*
 * Runs real shell commands through RunSubProcess and checks the collected output, the result and
 * the log, including time limits and programs that cannot start. The splitting of command lines,
 * on which the arguments depend, is tested first. The fixture gives each test a fresh log and
 * output stream, shared by the runs within that test.
 */
#include <Vyk/Foundation/System/SubProcess.h>

#include "Foundation/System/CommandLine.h"
#include "Support/LogCapture.h"

#include <chrono>
#include <sstream>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using testing::ElementsAre;
using testing::HasSubstr;
using Vyk::RunSubProcess;

namespace
{

class SubProcess : public testing::Test
{
protected:
    // The script is put between double quotes, so it must not contain plain double quotes itself.
    bool Run(const char* script, int limit = 0)
    {
        return RunSubProcess("/bin/sh", ("-c \"" + std::string(script) + "\"").c_str(), limit, output_);
    }

    VykTest::LogCapture log_;
    std::ostringstream output_;
};

}  // namespace

TEST(CommandLine, SplitsByQuotesAndBackslashes)
{
    EXPECT_THAT(
        Vyk::SplitCommandLine(R"( a\b  "c d" e"f"g "" "h""i" "j\"k" l\\\"m "C:\n o\\" p\ q)"),
        ElementsAre(R"(a\b)", "c d", "efg", "", R"(h"i)", R"(j"k)", R"(l\"m)", R"(C:\n o\)", R"(p\)", "q"));
}

TEST_F(SubProcess, CollectsBothOutputsAndTheExitCode)
{
    EXPECT_TRUE(Run("printf 'a\\0b'; echo ' error' >&2"));
    // The length is given because of the zero byte inside: 3 bytes from printf and 7 from echo.
    EXPECT_EQ(output_.str(), std::string("a\0b error\n", 10));
    EXPECT_FALSE(Run("echo last; exit 3"));
    EXPECT_THAT(output_.str(), testing::EndsWith("last\n"));
    // The shell kills itself here. An end by signal counts as failure, and like a nonzero exit
    // code it logs nothing.
    EXPECT_FALSE(Run("kill -9 $$"));
    EXPECT_THAT(log_.Lines(), testing::IsEmpty());
}

TEST_F(SubProcess, TakesMoreOutputThanAPipeHolds)
{
    // A child that fills the pipe waits until somebody reads, so output must be taken while it
    // runs and not after its end.
    EXPECT_TRUE(Run("head -c 1000000 /dev/zero"));
    EXPECT_EQ(output_.str().size(), 1000000u);
}

TEST_F(SubProcess, EndsAChildThatTakesTooLong)
{
    EXPECT_FALSE(RunSubProcess("/bin/sleep", "60", 100, output_));
    // Both outputs are closed at once while the process goes on, so the end of the output must not
    // be taken for the end of the child and the limit still has to apply.
    EXPECT_FALSE(Run("exec >&- 2>&-; exec sleep 60", 100));
    EXPECT_THAT(log_.Lines(), ElementsAre("ERROR Child process '/bin/sleep' execution timed out",
                                          "ERROR Child process '/bin/sh' execution timed out"));
}

TEST_F(SubProcess, DoesNotWaitForWhatAChildLeavesRunning)
{
    const auto start = std::chrono::steady_clock::now();
    // The sleeper inherits the output and keeps it open for 20 seconds. Waiting for the end of the
    // output would exceed the 15 seconds allowed below.
    EXPECT_TRUE(Run("sleep 20 & echo done"));
    EXPECT_EQ(output_.str(), "done\n");
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(15));
}

TEST_F(SubProcess, SaysWhyAProgramDoesNotStart)
{
    EXPECT_FALSE(RunSubProcess("/missing", "", 0, output_));
    EXPECT_THAT(log_.Lines(),
                ElementsAre("ERROR CreateProcess failed with error 2 : No such file or directory",
                            "ERROR Failed to create child process '/missing'"));
}
