/*
 * Checks how progress adds up, who may cancel it, and what holds when several threads use it at
 * once. A progress has its own cancellation, borrows a foreign test, or has none. The callback
 * variant tells its host of each increment, and others may use the progress meanwhile.
 */
#include <Vyk/Foundation/Threads/Progress.h>

#include <chrono>
#include <future>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#include <gtest/gtest.h>

using Vyk::Progress;

namespace
{

struct ForeignTest : Testable
{
    bool Test() const override { return stop; }
    bool stop = false;
};

}  // namespace

TEST(Progress, CompletesToOneButNeverClamps)
{
    Progress fresh;
    EXPECT_FALSE(fresh.IsCompleted());
    fresh.Complete();
    EXPECT_TRUE(fresh.IsCompleted());
    EXPECT_EQ(fresh.ProgressValue(), 1.0);

    Progress over;
    for (const double delta : {0.25, 0.25, 0.75})
        over.AddCurrentProgress(delta);
    // The sum is 0.25 + 0.25 + 0.75 = 1.25 already, so completing neither adds nor takes away.
    over.Complete();
    EXPECT_EQ(over.ProgressValue(), 1.25);
}

TEST(Progress, CancelsOnlyWhatCanBeCancelled)
{
    Progress own;
    EXPECT_FALSE(own.TestCancel());
    own.Cancel();
    EXPECT_TRUE(own.TestCancel());

    ForeignTest foreign;
    Progress borrowed(&foreign);
    // A borrowed test is asked but not changed: this has no effect, and only the foreign flag
    // below does.
    borrowed.Cancel();
    EXPECT_FALSE(borrowed.TestCancel());
    foreign.stop = true;
    EXPECT_TRUE(borrowed.TestCancel());

    Progress none(nullptr);
    none.Cancel();
    EXPECT_FALSE(none.TestCancel());
    EXPECT_EQ(none.GetCancellationTest(), nullptr);
}

TEST(Progress, EndsWithTheLastStepOfItsThreads)
{
    for (int round = 0; round < 100; ++round)
    {
        Progress progress;
        const auto work = [&progress] {
            for (int i = 0; i < 100; ++i)
                progress.SetCurrentStep("earlier");
            progress.SetCurrentStep("last");
        };
        {
            // The end of the block joins all three; each finishes with the same step, so whichever
            // writes last leaves it.
            const std::jthread first(work), second(work), third(work);
        }
        EXPECT_EQ(progress.CurrentStep(), "last");
    }
}

// As when a window is asked to draw the progress, and the user cancels there.
TEST(ProgressWithCallback, LetsOthersAskAndCancelWhileTheHostIsTold)
{
    std::future<std::string> window;
    Vyk::ProgressWithCallback progress([&](double, double) {
        window = std::async(std::launch::async, [&] {
            progress.Cancel();
            return progress.CurrentStep();
        });
        // If the callback ran under a lock that the other thread needs, that thread would hang and
        // this would time out.
        EXPECT_EQ(window.wait_for(std::chrono::seconds(10)), std::future_status::ready);
    });
    progress.SetCurrentStep("Half");
    progress.AddCurrentProgress(0.5);
    EXPECT_EQ(window.get(), "Half");
    EXPECT_TRUE(progress.TestCancel());
}

TEST(ProgressWithCallback, ReportsTheLastIncrementOnCompleteOnly)
{
    std::vector<std::pair<double, double>> reports;
    const auto report = [&](double delta, double total) { reports.emplace_back(delta, total); };
    {
        Vyk::ProgressWithCallback progress(report);
        progress.AddCurrentProgress(0.25);
        progress.Complete();
        // Nothing is left to add, so this reports a delta of 0 where the first call reported 1 -
        // 0.25 = 0.75.
        progress.Complete();
        // The temporary ends without Complete, so 0.5 stays its last report.
        Vyk::ProgressWithCallback(report).AddCurrentProgress(0.5);
    }
    const std::vector<std::pair<double, double>> expected = {
        {0.25, 0.25}, {0.75, 1.0}, {0.0, 1.0}, {0.5, 0.5}};
    EXPECT_EQ(reports, expected);
}
