/*
 * Checks the printed report of named stages and the simple stopwatch.
 */
#include <Vyk/Foundation/System/Timing.h>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

TEST(TimeMarkers, ReportsTheTotalAndEachStage)
{
    Vyk::TimeMarkers markers;
    markers.Add("read");
    markers.Add("decode");
    markers.Stop();
    const std::string number = "[0-9.e-]+";
    EXPECT_THAT(markers.Print("[io] "),
                testing::MatchesRegex("\\[io\\] :: total : " + number + " msec\n" +  //
                                      "\\[io\\] :: stage 0 : " + number + " msec : read\n" +
                                      "\\[io\\] :: stage 1 : " + number + " msec : decode\n"));
    const Vyk::TimeMarkers taken = std::move(markers);
    // A moved-from object can still be printed but has no stages left.
    EXPECT_EQ(markers.Print("").find("stage"), std::string::npos);
}

TEST(TimeCounter, MeasuresFromStartToStop)
{
    Vyk::TimeCounter counter;
    counter.start();
    // Waits actively inside the measured span. The clock counts nanoseconds, so 2,000,000 of them
    // are the 2.0 milliseconds expected at least.
    const std::uint64_t before = Vyk::HighPrecisionClock();
    while (Vyk::HighPrecisionClock() - before < 2'000'000)
        continue;
    counter.stop();
    EXPECT_GE(counter.get_total_milliseconds(), 2.0);
}
