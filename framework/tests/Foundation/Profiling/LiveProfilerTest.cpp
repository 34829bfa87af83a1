/*
 * Checks a profiler that is steered from outside through files: while a trigger file exists in a
 * watched folder it records, and when the file goes it writes a report. The folder is named by an
 * environment variable, which the fixture points at a temporary folder. Since the profiler notices
 * the trigger with a delay, the tests wait for a condition instead of checking it at once.
 */
#include <Vyk/Foundation/Profiling/LiveProfiler.h>
#include <Vyk/Foundation/Profiling/Profiling.h>

#include "Foundation/Profiling/ProfilingState.h"
#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <chrono>
#include <cstdlib>
#include <thread>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

class LiveProfiling : public testing::Test
{
protected:
    void SetUp() override { Watch(folder_.Path()); }
    // The environment belongs to the whole process, so a profiler in a later test would otherwise
    // look for this folder.
    void TearDown() override { unsetenv(LiveProfiler::GetActivationVarName().c_str()); }

    static void Watch(const std::string& folder)
    {
        setenv(LiveProfiler::GetActivationVarName().c_str(), folder.c_str(), 1);
    }

    template <class Condition>
    static bool Wait(Condition condition)
    {
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        while (!condition() && std::chrono::steady_clock::now() < end)
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        // Asked once more, so that a condition met during the last pause still counts.
        return condition();
    }

    // Empty as long as there is no report, so it can be polled before the first one is written.
    std::string Report() const { return std::filesystem::exists(report_) ? VykTest::ReadFile(report_) : ""; }

    // Must stay before the two paths, which are built from it in order of declaration.
    const VykTest::TemporaryFolder folder_;
    const std::string trigger_ = folder_.File("trigger");
    const std::string report_ = folder_.File("report.csv");
};

}  // namespace

TEST_F(LiveProfiling, RecordsWhileTheTriggerExists)
{
    AutoStartedLiveProfiler profiler;
    EXPECT_FALSE(IsProfilingEnabled());
    for (const char* label : {"first", "second"})
    {
        VykTest::WriteFile(trigger_, "");
        // The scope has to wait for this, as it would not be recorded before.
        ASSERT_TRUE(Wait(IsProfilingEnabled));
        ProfilingScope({label});
        std::filesystem::remove(trigger_);
        EXPECT_TRUE(Wait([&] { return Report().find(label) != std::string::npos; }));
        EXPECT_FALSE(IsProfilingEnabled());
    }
    // The second report replaces the first and does not add to it.
    EXPECT_EQ(Report().find("first"), std::string::npos);
}

TEST_F(LiveProfiling, WritesWhatItHasWhenStopped)
{
    VykTest::WriteFile(trigger_, "");
    LiveProfiler profiler;
    EXPECT_TRUE(profiler.Start());
    // Starting again while it runs is no error.
    EXPECT_TRUE(profiler.Start());
    ASSERT_TRUE(Wait(IsProfilingEnabled));
    ProfilingScope({"work"});
    // The trigger is still there, so it is the stop that has to write the report.
    profiler.Stop();
    EXPECT_FALSE(IsProfilingEnabled());
    EXPECT_NE(Report().find("work"), std::string::npos);
}

TEST_F(LiveProfiling, NeedsAFolder)
{
    const VykTest::LogCapture log;
    LiveProfiler profiler;
    // Changed after the profiler was made, so the variable must be read by Start.
    Watch("");
    EXPECT_FALSE(profiler.Start());
    EXPECT_EQ(log.Lines(), std::vector<std::string>{"ERROR Live profiling directory '' does not exist"});
    unsetenv(LiveProfiler::GetActivationVarName().c_str());
    // Without the variable there is nothing to watch, which counts as success, unlike a variable
    // that names no folder.
    EXPECT_TRUE(profiler.Start());
}
