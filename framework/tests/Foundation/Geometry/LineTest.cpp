/*
 * Checks straight lines, given by a point and either a second point or a vector: their unit
 * direction, angles, intersections, projections, equality and printed form.
 */
#include <Vyk/Foundation/Geometry/Line.h>

#include <cmath>

#include <gtest/gtest.h>

using namespace Vyk;
using testing::PrintToString;

using Line = Line2D_T<double>;
using Point = Line::Point;

TEST(Line2D, HasADirectionAndAngles)
{
    // {3, 4} and {-3, -4} give the same direction, though {0, -2} keeps its sign. Angles with the
    // abscissa are measured without sign from 0 to 90, and a line without length has direction
    // zero and counts as vertical.
    const struct
    {
        Point to;
        double x, y, angle;
    } lines[]{
        {{3, 4}, 0.6, 0.8, 53.13010235415598},
        {{-3, -4}, 0.6, 0.8, 53.13010235415598},
        {{-3, 4}, -0.6, 0.8, 53.13010235415598},
        {{0, -2}, 0, -1, 90},
        {{5, 0}, 1, 0, 0},
        {{0, 0}, 0, 0, 90},
    };
    for (const auto& [to, x, y, angle] : lines)
    {
        SCOPED_TRACE(PrintToString(to));
        const Line line({0, 0}, to);
        EXPECT_DOUBLE_EQ(line.GetDirection().x, x);
        EXPECT_DOUBLE_EQ(line.GetDirection().y, y);
        EXPECT_DOUBLE_EQ(line.ComputeAngleWithAbscissa(), angle);
        EXPECT_DOUBLE_EQ(line.ComputeAngleWithOrdinate(), 90 - angle);
    }
    // Rounding in float must not push a nearly vertical line beyond 90 degrees.
    EXPECT_LE(Line2D_T<float>({0, 0}, Line2D_T<float>::Vector{1e-7f, 1}).ComputeAngleWithAbscissa(), 90.0f);
}

TEST(Line2D, AnswersWhereItPasses)
{
    // These are y = 2x + 1, x = 3 and y = 2.
    const Line sloped({0, 1}, Point{1, 3}), vertical({3, 0}, Point{3, 5}), horizontal({0, 2}, Point{1, 2});
    double value = -1;
    EXPECT_TRUE(sloped.EvaluateYFromX(2, value));
    EXPECT_NEAR(value, 5, 1e-12);
    EXPECT_TRUE(sloped.EvaluateXFromY(5, value));
    EXPECT_NEAR(value, 2, 1e-12);
    EXPECT_TRUE(vertical.EvaluateXFromY(77, value));
    EXPECT_EQ(value, 3);
    // On a vertical line even its own x gives no single y, so the call fails.
    EXPECT_FALSE(vertical.EvaluateYFromX(3, value));
    EXPECT_FALSE(horizontal.EvaluateXFromY(2, value));

    Point point;
    EXPECT_TRUE(sloped.ComputeIntersection(vertical, point));
    EXPECT_NEAR(point.y, 7, 1e-12);
    EXPECT_TRUE(vertical.ComputeIntersection(horizontal, point));
    EXPECT_EQ(point, (Point{3, 2}));
    EXPECT_FALSE(vertical.ComputeIntersection(Line({4, 0}, Point{4, 1}), point));

    EXPECT_DOUBLE_EQ(vertical.ComputeProjectionDistance({5, 9}), 2);
    EXPECT_EQ(vertical.ComputeProjectionPoint({5, 9}), (Point{3, 9}));
    EXPECT_TRUE(vertical.GetOrthogonal({7, 1}).ComputeIntersection(vertical, point));
    EXPECT_EQ(point, (Point{3, 1}));

    // Lines are equal when they cover the same points, whichever ones defined them.
    EXPECT_TRUE(vertical == Line({3, -8}, Point{3, 9}));
    EXPECT_FALSE(vertical == Line({4, 0}, Point{4, 5}));
    EXPECT_FALSE(vertical == horizontal);
    EXPECT_TRUE(horizontal == Line({5, 2}, Point{9, 2}));
}

TEST(Line2D, PrintsItsValues)
{
    // The vector {0, 3} is printed at unit length.
    EXPECT_EQ(PrintToString(Line({1, 2}, Point{1, 5})), "(point = (x=1,  y=2), vec = (x=0,  y=1))");
    EXPECT_EQ(PrintToString(DirectionSpherical2D_T<float>{1.5f, 2}), "(1.5,2)");
}
