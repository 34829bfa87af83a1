/*
 * Checks how sparse noise figures of a camera are filled in for all its speeds. FillNoise
 * interpolates between the measured rows, applies rules that move the estimates, and returns
 * nothing if the rules contradict the figures. Its result holds lists for red, green and blue, in
 * this order, where red and blue follow green unless rows or rules say otherwise. The last test
 * runs the same process over all the noise data that ships with the framework.
 */
#include "Cameras/Noise/FillNoise.h"

#include <gmock/gmock.h>

using namespace NoiseRules;
using testing::FloatNear;
using testing::Pointwise;

namespace
{

using Figures = std::vector<float>;

// The member pointer picks the figure, so one helper serves slope, dark noise and PRNU.
Figures GetColumn(const std::vector<ISONoiseCoeff>& rows, float NoiseData::*term)
{
    Figures figures;
    for (const ISONoiseCoeff& row : rows)
        figures.push_back(row.noise.*term);
    return figures;
}

/// Without rules, both terms of green are 10, 20, 40, 80, 160.
auto Fill(std::initializer_list<NoiseRule> rules, std::initializer_list<BodyNoiseRow> red = {})
{
    return FillNoise(
        {{Canon5D}, "default", {{100, 1600, kWholeStops}}, {{100, 10, 10}, {1600, 160, 160}}, rules, red});
}

}  // namespace

TEST(FillNoise, MovesEstimatesToMeetRules)
{
    // Measured figures at 100 and 1600 stay fixed and only estimates move. A fall at 400 spreads a
    // step of 1.02 around the mean of 20 and 40, sqrt(800) = 28.28, giving 28.57 and 28.01. At 200
    // the measured 10 cannot move, so the estimate drops to 10 / 1.02 = 9.8. A repeat at 200
    // instead restarts the interpolation there, with a factor of 2.52 per stop up to 160.
    const std::pair<decltype(Fill({})), Figures> cases[] = {
        {Fill({}), {10, 20, 40, 80, 160}},
        {Fill({{kFalls, kDarkNoise, {400}}}), {10, 20, 40, 80, 160}},
        {Fill({{kFalls, kSlope, {400}}}), {10, 28.57F, 28.01F, 80, 160}},
        {Fill({{kFalls, kSlope, {200, 1600}}}), {10, 9.8F, 40, 163.2F, 160}},
        {Fill({{kFalls, kSlope, {200}}, {AtLeast(9.99F)}}), {10, 9.99F, 40, 80, 160}},
        {Fill({{kFalls, kSlope, {400}}, {kWholeNumbers}}), {10, 29, 28, 80, 160}},
        {Fill({{kRepeats, kSlope, {200}}}), {10, 10, 25.2F, 63.5F, 160}},
        {Fill({{kRepeats, kSlope, {{400, 800}}}}), {10, 20, 20, 20, 160}},
        {Fill({{TimesEarlier(2, 2), kSlope, {1600}}}), {10, 28.28F, 80, 113.14F, 160}},
        {Fill({{BaseSpeed(400)}}), {10, 10.2F, 10.4F, 40, 160}},
        {Fill({{As(DJIAir2S, 10), kSlope, {100, 200}, kGreen}}), {10, 21.29F, 41.7F, 81.68F, 160}},
        {FillNoise({{Canon5D},
                    "",
                    {{100, 1600, kWholeStops}},
                    {{100, 10, 1}, {1600, 40, 16}},
                    {{kGainDrops, kSlope, {800}}}}),
         {10, 20, 40, 20, 40}},
    };
    for (const auto& test : cases)
    {
        // Shows the index of the case on failure. This needs the loop to use references, as a copy
        // would not lie in the array.
        SCOPED_TRACE(&test - cases);
        ASSERT_TRUE(test.first);
        EXPECT_THAT(GetColumn((*test.first)[1], &NoiseData::slope), Pointwise(FloatNear(0.01F), test.second));
    }
}

TEST(FillNoise, RedFollowsGreen)
{
    // Without red rows or rules the lists stay empty. A single red row sets the ratio for all
    // speeds: 240 against 160 is 1.5, so 10 becomes 15. TimesGreen(2, 5) gives 2 * 160 + 5 = 325.
    const std::pair<decltype(Fill({})), Figures> cases[] = {
        {Fill({}), {}},
        {Fill({}, {{1600, 0, 240}}), {15, 30, 60, 120, 240}},
        {Fill({{kAsGreen, kDarkNoise, {{100, 400}}}}, {{1600, 0, 480}}), {10, 20, 40, 240, 480}},
        {Fill({{kAsGreen, kDarkNoise, {{100, 400}}},
               {kAboveGreen, kDarkNoise, {800}},
               {TimesGreen(2, 5), kDarkNoise, {1600}}}),
         {10, 20, 40, 160, 325}},
    };
    for (const auto& test : cases)
    {
        SCOPED_TRACE(&test - cases);
        ASSERT_TRUE(test.first);
        for (const int color : {0, 2})
            EXPECT_THAT(GetColumn((*test.first)[color], &NoiseData::darkNoise),
                        Pointwise(FloatNear(0.01F), test.second));
    }

    const auto lists = Fill({{kThreeLists}, {kAsGreen, kSlope}, {kFalls, kSlope, {400}}}).value();
    // Red equals green even though the fall at 400 moves green, so it takes the adjusted figures.
    EXPECT_EQ(GetColumn(lists[0], &NoiseData::slope), GetColumn(lists[1], &NoiseData::slope));
    EXPECT_NE(lists[0][2].noise.darkNoise, lists[1][2].noise.darkNoise);
    EXPECT_NE(lists[0][2].noise.darkNoise, lists[2][2].noise.darkNoise);
}

TEST(FillNoise, PrnuEndsWithItsRun)
{
    const auto lists = FillNoise({{Canon5D},
                                  "",
                                  {{100, 1600, kWholeStops}},
                                  {{100, 0, 0, 1}, {400, 0, 0, 4}, TypicalPrnu(800)},
                                  {{kThreeLists}},
                                  {{100, 0, 0, kNoPrnu}}})
                           .value();
    // Round brackets make five zeros; braces would make a single 5.
    EXPECT_EQ(GetColumn(lists[0], &NoiseData::prnu), Figures(5));
    // Doubles from 1 to 4, stays at 4 for the typical entry at 800 and is 0 beyond it.
    EXPECT_EQ(GetColumn(lists[1], &NoiseData::prnu), (Figures{1, 2, 4, 4, 0}));
    EXPECT_GT(lists[2][3].noise.prnu, 0) << "blue follows green";
    EXPECT_EQ(lists[2][4].noise.prnu, 0);
}

TEST(FillNoise, RefusesContradictions)
{
    // Repeating at every speed cannot hold between the measured 10 and 160.
    EXPECT_FALSE(Fill({{kRepeats}}));
    EXPECT_FALSE(Fill({{kFalls, kSlope, {400}}, {kRepeats, kSlope, {400}}}));
    // Red is told to equal green, but its own row has 11 where green has 10.
    EXPECT_FALSE(Fill({{kAsGreen}}, {{100, 11, 0}}));
    for (const auto list : {GetMeasuredNoise(), GetEstimatedNoise()})
        for (const BodyNoise& noise : list)
            EXPECT_TRUE(FillNoise(noise)) << BodyNameFromBodyType(*noise.bodies.begin()) << ' ' << noise.mode;
}
