/*
 * Checks that cubic curves are sampled at even steps of their parameter, appending to the caller's
 * vectors, and that y can be found for a given x.
 */
#include <Vyk/Foundation/Geometry/BezierCurve.h>

#include "Support/LogCapture.h"

#include <cmath>

#include <gtest/gtest.h>

using namespace Vyk;

using Point = Point2D_T<float>;

TEST(BezierCurve, IsSampledFromEndToEnd)
{
    // The middle sample is at parameter 0.5: x = (0 + 3*0 + 3*1 + 3) / 8 = 0.75 and y = (0 + 3*1 +
    // 3*2 + 2) / 8 = 1.375.
    const BezierPoints arc({0, 0}, {0, 1}, {1, 2}, {3, 2});
    std::vector<float> xs, ys;
    EXPECT_TRUE(ComputeBezierCurve({arc, arc}, 3, xs, ys));
    EXPECT_EQ(xs, (std::vector<float>{0, 0.75f, 3, 0, 0.75f, 3}));
    EXPECT_EQ(ys, (std::vector<float>{0, 1.375f, 2, 0, 1.375f, 2}));
    EXPECT_TRUE(ComputeBezierCurve({7, 8}, {}, {}, {}, 1, xs, ys));
    EXPECT_EQ(xs.back(), 7);

    const VykTest::LogCapture log;
    EXPECT_FALSE(ComputeBezierCurve({}, {}, {}, {}, -1, xs, ys));
    // Six samples and one more were appended; the refused call added none.
    EXPECT_EQ(xs.size(), 7u);
    EXPECT_EQ(log.Lines(), std::vector<std::string>{
                               "ERROR Vyk::ComputeBezierCurve - invalid argument: negative point count"});
}

TEST(BezierCurve, GivesYForX)
{
    const BezierPoints straight({0, 0}, {1 / 3.0f, 1 / 3.0f}, {2 / 3.0f, 2 / 3.0f}, {1, 1});
    for (int i = 0; i <= 64; ++i)  // among them places that halving meets exactly
        EXPECT_NEAR(ComputeYBezierFromX(i / 64.0f, straight), i / 64.0f, 1e-5f);
    // x reaches 0.5 at parameter 0.5, where y = (0 + 3 + 3 + 0) / 8 = 0.75.
    EXPECT_NEAR(ComputeYBezierFromX(0.5f, {{0, 0}, {0, 1}, {1, 1}, {1, 0}}), 0.75f, 1e-5f);
    EXPECT_TRUE(std::isnan(ComputeYBezierFromX(NAN, straight)));
}
