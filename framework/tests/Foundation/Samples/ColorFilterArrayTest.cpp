/*
 * Checks which colour a sensor position has in Bayer and X-Trans patterns. Tables written out by
 * hand serve as the reference, and the lookups by position, by coordinates and by phase must agree
 * with them. Further tests cover values outside the enumerations, the 32-bit grid codes and the
 * variant type that holds either kind of layout.
 */
#include <Vyk/Foundation/Samples/ColorFilterArray.h>

#include "Support/LogCapture.h"

#include <algorithm>
#include <sstream>

#include <gtest/gtest.h>

using namespace Vyk;

TEST(ColorFilterArray, BayerCells)
{
    using enum BayerPhase;
    // Each cell is listed row by row, so positions 0 and 1 are the upper row and 2 and 3 the lower
    // one. The channels are 0 for red, 1 for green and 2 for blue.
    const struct
    {
        BayerLayout layout;
        BayerPhase cell[4];
        std::vector<int> channels;
    } cases[] = {
        {BayerLayout::GbBRGr, {Gb, B, R, Gr}, {1, 2, 0, 1}},
        {BayerLayout::BGbGrR, {B, Gb, Gr, R}, {2, 1, 1, 0}},
        {BayerLayout::RGrGbB, {R, Gr, Gb, B}, {0, 1, 1, 2}},
        {BayerLayout::GrRBGb, {Gr, R, B, Gb}, {1, 0, 2, 1}},
    };
    for (const auto& [layout, cell, channels] : cases)
    {
        // Filled beforehand, because the call must replace the old contents: with a 7 left in
        // front, the comparison below would fail.
        std::vector<int> channelOfPosition{7};
        std::array<std::vector<int>, 3> positionsOfChannel{{{7}, {7}, {7}}};
        BayerHelper::GetBayerRGBIndexes(layout, channelOfPosition, positionsOfChannel);
        EXPECT_EQ(channelOfPosition, channels);

        for (int position = 0; position < 4; ++position)
        {
            const Point2D_T<int> offset(position % 2, position / 2);
            EXPECT_EQ(BayerHelper::GetBayerPhaseAtPosition(layout, position), cell[position]);
            // Shifted by whole cells, so the phase must not change. With x at -2 or -1 this also
            // covers negative coordinates, where the remainder operator of C++ gives -1 for -1 % 2
            // and is no index by itself.
            EXPECT_EQ(BayerHelper::GetBayerPhaseAtXY(layout, offset.x - 2, offset.y + 4), cell[position]);
            EXPECT_EQ(BayerHelper::GetBayerOffsets(layout, cell[position]), offset);
            EXPECT_EQ(BayerHelper::GetRGBChannelAtXY(layout, offset.x, offset.y),
                      static_cast<RGBChannel>(channels[position]));
            // Green has two positions, for example 0 and 3 in GbBRGr, so the test looks for the
            // position in the list and does not compare a single value.
            EXPECT_EQ(std::ranges::count(positionsOfChannel[channels[position]], position), 1);
        }
    }
}

// The fallback depends on the function: an unknown layout gives R when asked by coordinates but Gr
// when asked by position, and the text is "Unknown" for a layout but "error" for a phase.
TEST(ColorFilterArray, UnknownBayerLayouts)
{
    const auto unknown = static_cast<BayerLayout>(7);
    EXPECT_EQ(BayerHelper::GetBayerPhaseAtXY(unknown, 0, 0), BayerPhase::R);
    EXPECT_EQ(BayerHelper::GetBayerPhaseAtPosition(unknown, 0), BayerPhase::Gr);
    EXPECT_STREQ(BayerHelper::ToString(unknown), "Unknown");
    EXPECT_STREQ(BayerHelper::ToString(static_cast<BayerPhase>(-1)), "error");
}

TEST(ColorFilterArray, XtransPatternContinuesEverywhere)
{
    const auto channel = [](int layout, int x, int y) {
        return XtransHelpers::GetRGBChannelAtXY_throws(static_cast<XtransLayout>(layout), x, y);
    };
    // The 6 by 6 pattern of layout 0, one string per row.
    const char* rows[] = {"GRBGBR", "BGGRGG", "RGGBGG", "GBRGRB", "RGGBGG", "BGGRGG"};
    for (int y = 0; y < 6; ++y)
        for (int x = 0; x < 6; ++x)
        {
            // The index in "RGB" is the channel number, so 'B' gives 2.
            const RGBChannel expected = static_cast<RGBChannel>(std::string("RGB").find(rows[y][x]));
            EXPECT_EQ(channel(0, x, y), expected);
            EXPECT_EQ(channel(0, x - 6, y + 12), expected);
            // The layout number tells where in the pattern the origin lies, as x + 6 * y. Layout 8
            // starts at column 2 of row 1, which is green.
            EXPECT_EQ(channel(x + 6 * y, 0, 0), expected);
        }
}

TEST(ColorFilterArray, BayerGridCodes)
{
    const VykTest::LogCapture log;
    for (const auto phase : {BayerPhase::R, BayerPhase::Gr, BayerPhase::B, BayerPhase::Gb})
    {
        std::uint32_t grid = 0;
        BayerPhase back{};
        // The left side fills the code that the right side reads, so the order matters.
        EXPECT_TRUE(BayerPhaseToBayerGrid(phase, grid) && BayerGridToBayerPhase(grid, back));
        EXPECT_EQ(back, phase);
    }

    BayerPhase phase = BayerPhase::B;
    // A refused code leaves the phase as it was, hence the value set just before.
    EXPECT_FALSE(BayerGridToBayerPhase(0, phase));
    EXPECT_EQ(phase, BayerPhase::B);
    EXPECT_TRUE(BayerGridToBayerPhase(0x36363636, phase));
    EXPECT_EQ(phase, BayerPhase::Gr);
    std::uint32_t grid = 0;
    EXPECT_FALSE(BayerPhaseToBayerGrid(static_cast<BayerPhase>(4), grid));
    // Exactly two lines, so the round trips above have logged nothing.
    EXPECT_EQ(log.Lines(),
              (std::vector<std::string>{"ERROR Vyk::BayerGridToBayerPhase: Unexpected bayer grid: 0",
                                        "ERROR Vyk::BayerPhaseToBayerGrid: Unexpected bayer phase: 4"}));
}

TEST(ColorFilterArray, EitherLayout)
{
    const CFALayout bayer = BayerLayout::BGbGrR;
    const CFALayout xtrans = XtransLayout(1);
    EXPECT_EQ(LayoutHelpers::GetRGBChannelAtXY_throws(bayer, 0, 0), RGBChannel::B);
    // Layout 1 starts one column to the right in the pattern, where the first row "GRBGBR" has its
    // red.
    EXPECT_EQ(LayoutHelpers::GetRGBChannelAtXY_throws(xtrans, 0, 0), RGBChannel::R);

    std::ostringstream text;
    text << GetCFAType(bayer) << ' ' << bayer << ", " << GetCFAType(xtrans) << ' ' << xtrans;
    EXPECT_EQ(text.str(), "Bayer BGbGrR, XTrans Single green followed by red at position 1");
}
