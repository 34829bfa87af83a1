/*
 * Checks that a color key mask is full inside its windows and fades to zero across a transition
 * outside them.
 */
#include <Vyk/PixelProcessing/Buffers/ColorKeyMask.h>

#include "Support/TestImage.h"

#include <gmock/gmock.h>

using namespace Vyk;
using namespace VykTest;
using testing::ElementsAre;

TEST(ColorKeyMask, FallsOffOutsideItsWindows)
{
    // Gray inside, in the transition and black; then too red.
    Image8u colors(kSampleType8u, kSampleLayoutRGB_Planar, 4, 1,
                   {100, 205, 0, 200, 100, 205, 0, 80, 100, 205, 0, 80}),
        mask(kSampleType8u, kSampleLayoutY, 4, 1, {7});
    const int lows[] = {80, 80, 80, 50}, highs[] = {120, 120, 120, 200};
    EXPECT_FALSE(ComputeMask(&colors, &mask, 0, 7, lows, highs));
    EXPECT_FALSE(ComputeMask(&colors, &mask, 10, 8, lows, highs));
    // Gray 205 lies 5 above the last window's 200, halfway through the transition of 10, hence
    // 127. Black lies 50 below it.
    ASSERT_TRUE(ComputeMask(&colors, &mask, 10, 7, lows, highs));
    EXPECT_THAT(mask.Samples(), ElementsAre(255, 127, 0, 0));
}
