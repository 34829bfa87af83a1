/*
 * Checks the part of an image that a half plane leaves, the coefficients of its border line, and
 * the pixel box around a set of points.
 */
#include <Vyk/Foundation/Geometry/HalfPlane.h>

#include <gtest/gtest.h>

using namespace Vyk;
using namespace Vyk::Geometry;

TEST(HalfPlane, CutsAnImage)
{
    // A half plane is given by its normal and a point on its border: {1, 0} at {100, 0} keeps x >=
    // 100. A zero normal cuts nothing away.
    const struct
    {
        ClosedHalfPlane halfPlane;
        std::vector<Point2D_T<float>> points;
    } cases[] = {
        {{{1, 0}, {100, 0}}, {{199, 0}, {199, 99}, {100, 0}, {100, 99}}},
        {{{-1, -1}, {10, 10}}, {{0, 0}, {20, 0}, {0, 20}}},
        {{{-1, 0}, {-5, 0}}, {}},
        {{{1, 1}, {0, 0}}, {{0, 0}, {199, 0}, {199, 99}, {0, 99}}},
        {{{0, 0}, {5, 5}}, {{0, 0}, {199, 0}, {199, 99}, {0, 99}}},
    };
    for (const auto& [halfPlane, points] : cases)
        EXPECT_EQ(GetConvexIntersection({200, 100}, halfPlane), points);

    EXPECT_EQ(GetPointSetBoundingBox(cases[0].points), Rect(100, 0, 100, 100));
    // The last value is -(0 * 3 + 2 * 4) = -8.
    EXPECT_EQ(GetBoundaryLineCoefficient({{0, 2}, {3, 4}}), (std::array<float, 3>{0, 2, -8}));
}

TEST(HalfPlane, BoundingBoxCoversWholePixels)
{
    // Columns run from floor(0.5) = 0 to ceil(2.5) = 3, both included, hence a width of 4.
    EXPECT_EQ(GetPointSetBoundingBox({{0.5f, 0.5f}, {2.5f, 2}}), Rect(0, 0, 4, 3));
    EXPECT_EQ(GetPointSetBoundingBox({{3, 3}}), Rect(3, 3, 1, 1));
    EXPECT_TRUE(GetPointSetBoundingBox({}).IsEmpty());
}
