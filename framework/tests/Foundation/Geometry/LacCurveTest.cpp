/*
 * Checks a curve that runs smoothly through control points between two corners, and the conversion
 * to and from its own coordinates, which depend on k.
 */
#include <Vyk/Foundation/Geometry/LacCurve.h>

#include <cmath>

#include <gtest/gtest.h>

using namespace Vyk;

using Points = std::vector<std::pair<float, float>>;

TEST(LacCurve, CoordinatesConvertThereAndBack)
{
    for (const float k : {-0.5f, 0.0f, 0.5f})
    {
        const auto lac = NormCoordinatesToLACCoordinates(k, {0.3f, 0.6f}, {0.1f, 0.2f}, {0.9f, 1.2f});
        // 0.3 lies a quarter of the way from 0.1 to 0.9; k = 0 gives the exponent 1 and leaves
        // 0.25 as it is.
        EXPECT_NEAR(lac.first, std::pow(0.25f, std::pow(10.0f, k * std::abs(k))), 1e-6);
        const auto norm = LACCoordinatesToNormCoordinates(k, lac, {0.1f, 0.2f}, {0.9f, 1.2f});
        EXPECT_NEAR(norm.first, 0.3f, 1e-6);
        EXPECT_NEAR(norm.second, 0.6f, 1e-6);
    }
    // Corners that coincide leave no range to divide by, so the middle is returned.
    EXPECT_EQ(NormCoordinatesToLACCoordinates(0, {3, 3}, {1, 1}, {1, 1}), std::make_pair(0.5f, 0.5f));
}

TEST(LacCurve, IsALineWithoutControlPoints)
{
    Points points{{-1, 9}, {0.25f, 9}, {0.5f, 9}, {2, 9}};
    // The y values passed in are overwritten, and x outside the corners takes the y of the nearer
    // one.
    ComputeLAC(0, {0, 0}, {1, 1}, {}, points);
    EXPECT_EQ(points, (Points{{-1, 0}, {0.25f, 0.25f}, {0.5f, 0.5f}, {2, 1}}));
}

TEST(LacCurve, PassesSmoothlyThroughItsControlPoints)
{
    // The second derivative at the only inner knot is -3.
    Points points{{0.25f, 0}, {0.5f, 0}, {0.75f, 0}};
    // Halfway between knots 0.5 apart the curve rises above the chord by 3 * 0.5 * 0.5 / 16 =
    // 0.046875, so at 0.25 it reaches 0.375 + 0.046875.
    ComputeLAC(0, {0, 0}, {1, 1}, {{0.5f, 0.75f}}, points);
    EXPECT_NEAR(points[0].second, 0.421875f, 1e-6);
    EXPECT_NEAR(points[1].second, 0.75f, 1e-6);
    EXPECT_NEAR(points[2].second, 0.921875f, 1e-6);

    // Control points need not be sorted by x.
    const Points knots{{0.7f, 0.5f}, {0.2f, 0.4f}, {0.4f, 0.45f}};
    points = {{0.2f, 0}, {0.4f, 0}, {0.7f, 0}};
    ComputeLAC(0, {0, 0}, {1, 1}, knots, points);
    EXPECT_NEAR(points[0].second, 0.4f, 1e-6);
    EXPECT_NEAR(points[1].second, 0.45f, 1e-6);
    EXPECT_NEAR(points[2].second, 0.5f, 1e-6);
}

TEST(LacCurve, SurvivesBadControlPoints)
{
    Points points{{0, 0}, {0.5f, 0}, {1, 0}};
    // The straight line survives only if the second point at 0.5, the NAN and the point at the
    // corner's x are ignored.
    ComputeLAC(0, {0, 0}, {1, 1}, {{0.5f, 0.5f}, {0.5f, 0.6f}, {NAN, 0.1f}, {0, 0.3f}}, points);
    for (const auto& [x, y] : points)
        EXPECT_NEAR(y, x, 1e-6);
}
