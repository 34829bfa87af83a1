/*
 * Checks curve sampling, image rotation, path scaling and path reduction against results small
 * enough to work out by hand. Each test passes literal input to free functions and compares the
 * returned value or the filled output. The rotation and reduction tests walk tables of cases, with
 * a trace that names the failing row.
 */
#include <Vyk/Color/BezierAndRotations.h>

#include "Support/LogCapture.h"

#include <cmath>
#include <sstream>

#include <gtest/gtest.h>

using namespace Vyk;

using Point = Point2D_T<float>;
using Path = std::vector<Point>;
using Rotation = RotationCounterClockWise;

TEST(BezierCurve, IsSampledFromEndToEnd)
{
    // At the middle, t = 0.5, x is (0 + 3*0 + 3*1 + 3) / 8 = 0.75 and y is (0 + 3*1 + 3*2 + 2) / 8
    // = 1.375.
    const BezierPoints arc({0, 0}, {0, 1}, {1, 2}, {3, 2});
    std::vector<float> xs, ys;
    EXPECT_TRUE(ComputeBezierCurve({arc, arc}, 3, xs, ys));
    EXPECT_EQ(xs, (std::vector<float>{0, 0.75f, 3, 0, 0.75f, 3}));
    EXPECT_EQ(ys, (std::vector<float>{0, 1.375f, 2, 0, 1.375f, 2}));
    // Results are appended, so this one point follows the six from before. That is why the refused
    // call below must still find seven.
    EXPECT_TRUE(ComputeBezierCurve({7, 8}, {}, {}, {}, 1, xs, ys));
    EXPECT_EQ(xs.back(), 7);

    const VykTest::LogCapture log;
    EXPECT_FALSE(ComputeBezierCurve({}, {}, {}, {}, -1, xs, ys));
    EXPECT_EQ(xs.size(), 7u);
    EXPECT_EQ(log.Lines(), std::vector<std::string>{
                               "ERROR Vyk::ComputeBezierCurve - invalid argument: negative point count"});
}

TEST(BezierCurve, GivesYForX)
{
    // Control points at thirds make both x and y equal to t, so y must equal x.
    const BezierPoints straight({0, 0}, {1 / 3.0f, 1 / 3.0f}, {2 / 3.0f, 2 / 3.0f}, {1, 1});
    for (int i = 0; i <= 64; ++i)  // among them places that halving meets exactly
        EXPECT_NEAR(ComputeYBezierFromX(i / 64.0f, straight), i / 64.0f, 1e-5f);
    // Here x and y differ: t = 0.5 gives x = (3 + 1) / 8 = 0.5 and y = (3 + 3) / 8 = 0.75.
    EXPECT_NEAR(ComputeYBezierFromX(0.5f, {{0, 0}, {0, 1}, {1, 1}, {1, 0}}), 0.75f, 1e-5f);
    EXPECT_TRUE(std::isnan(ComputeYBezierFromX(NAN, straight)));
}

TEST(ImageRotation, MovesPointsAndRectangles)
{
    // Unequal sides reveal swapped width and height. At 90 degrees the rectangle at x 1 with width
    // 2 gets y = 4 - 1 - 2 = 1.
    const Size size(4, 3);
    const struct
    {
        Rotation rotation, inverse;
        Point2D_T<int> origin;
        Rect rect;
        Size size;
    } cases[]{
        {Rotation::Degrees0, Rotation::Degrees0, {0, 0}, {1, 0, 2, 1}, {4, 3}},
        {Rotation::Degrees90, Rotation::Degrees270, {0, 3}, {0, 1, 1, 2}, {3, 4}},
        {Rotation::Degrees180, Rotation::Degrees180, {3, 2}, {1, 2, 2, 1}, {4, 3}},
        {Rotation::Degrees270, Rotation::Degrees90, {2, 0}, {2, 1, 1, 2}, {3, 4}},
    };
    for (const auto& expected : cases)
    {
        SCOPED_TRACE(testing::PrintToString(expected.rotation));
        EXPECT_EQ(ComputePointAfterImageRotation({0, 0}, expected.rotation, size), expected.origin);
        EXPECT_EQ(RotateRect({1, 0, 2, 1}, expected.rotation, size), expected.rect);
        EXPECT_EQ(RotateSize(size, expected.rotation), expected.size);
        EXPECT_EQ(GetInverseRotation(expected.rotation), expected.inverse);
    }
    // The result lies on whole pixels: 0.1 of 3 pixels becomes 0, and 0.5 of 3, which is 1.5,
    // becomes 2.
    EXPECT_EQ(RotateRectFloat({0.1f, 0.1f, 0.5f, 0.5f}, Rotation::Degrees0, {3, 3}),
              RectFloat(0, 0, 2 / 3.0f, 2 / 3.0f));
    EXPECT_EQ(RotateRectFloat({0.25f, 0, 0.5f, 1 / 3.0f}, Rotation::Degrees90, size),
              RectFloat(0, 0.25f, 1 / 3.0f, 0.5f));
}

TEST(Path, ScalesAndPrints)
{
    const Path pixels = GetPathUnnormalized<float>({{0.5f, 0.25f}, {1, 0}}, Size(10, 8));
    std::ostringstream text;
    text << pixels;
    EXPECT_EQ(text.str(), "[(x=5,  y=2) (x=10,  y=0) ]");
}

TEST(PathReduction, LeavesOutPointsNearTheLine)
{
    const struct
    {
        const char* name;
        Path path;
        float tolerance;
        Path reduced;
        bool result;
    } cases[]{
        {"too short", {{0, 0}, {1, 0}}, 1, {{0, 0}, {1, 0}}, false},
        {"straight", {{0, 0}, {1, 0}, {2, 0}}, 1, {{0, 0}, {2, 0}}, true},
        {"corner", {{0, 0}, {5, 0.1f}, {9, 0}, {9, 9}}, 0.5f, {{0, 0}, {9, 0}, {9, 9}}, true},
        {"square",
         {{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}},
         0.01f,
         {{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}},
         false},
    };
    for (const auto& [name, path, tolerance, reduced, result] : cases)
    {
        SCOPED_TRACE(name);
        // The old point in the output must vanish, and the second call reads and writes the same
        // path.
        Path output{{7, 7}}, same = path;
        EXPECT_EQ(PathReduction(path, tolerance, output), result);
        EXPECT_EQ(output, reduced);
        EXPECT_EQ(PathReduction(same, tolerance, same), result);
        EXPECT_EQ(same, reduced);
    }
}

TEST(PathReduction, EndsForAPointerThatDoesNotMove)
{
    Path output;
    // The result is false although 200 points shrink to three, so false does not mean that the
    // path was left as it was.
    EXPECT_FALSE(PathReduction(Path(200, {3, 3}), 0, output));
    EXPECT_EQ(output, Path(3, {3, 3}));
}
