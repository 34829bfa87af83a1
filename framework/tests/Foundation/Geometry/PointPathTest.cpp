/*
 * Checks the scaling, printing and reduction of point paths. The reduction runs through a table of
 * paths and tolerances, then on a path whose points all coincide.
 */
#include <Vyk/Foundation/Geometry/PointPath.h>

#include <cmath>
#include <sstream>

#include <gtest/gtest.h>

using namespace Vyk;

using Point = Point2D_T<float>;
using Path = std::vector<Point>;

TEST(Path, ScalesAndPrints)
{
    // Each coordinate is multiplied by its extent: 0.5 * 10 = 5 and 0.25 * 8 = 2.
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
        // The stale point must vanish from the output. The copy serves as input and output at
        // once, which has to give the same path.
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
    // 200 equal points shrink to three, yet the result is false.
    EXPECT_FALSE(PathReduction(Path(200, {3, 3}), 0, output));
    EXPECT_EQ(output, Path(3, {3, 3}));
}
