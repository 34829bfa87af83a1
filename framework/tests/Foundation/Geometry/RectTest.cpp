/*
 * Checks integer rectangles through tables of changes, intersections and single queries. Edges
 * given as coordinates name the last pixel inside, so a rectangle from 5 to 7 is 3 long, while
 * touching rectangles do not meet. Many cases use INT_MAX or INT_MIN, where plain sums of position
 * and extent would overflow; the expected results are cut to what an int can hold.
 */
#include <Vyk/Foundation/Geometry/Rect.h>

#include "Support/LogCapture.h"

#include <climits>
#include <functional>
#include <sstream>

#include <gtest/gtest.h>

using namespace Vyk;

// Each row applies one change to a fresh rectangle. Moving the left or top edge keeps the opposite
// one, so the left edge 2 gives width 15 - 2 = 13. The right and bottom edges are inclusive:
// bottom 7 with top 5 gives height 3. Deflating 10 by 5 on both sides leaves no width and clears
// the whole rectangle.
TEST(Rect, ChangesInPlace)
{
    // Stable rounding scales the edges, not the extents, so neighbours stay joined: 0 to 3 and 3
    // to 6 at 0.5 share the edge 1.5, rounded to 2, and become 2 and 1 wide. Rounding grows
    // outwards to multiples, so 3 to 13 becomes 0 to 16 for a step of 4.
    const struct
    {
        const char* change;
        Rect before;
        // Rounding inwards moves the first and last pixel to multiples: for x = 3 and width 20,
        // the pixels 3 and 22 become 8 and 16, which gives width 16 - 8 + 1 = 9.
        std::function<void(Rect&)> apply;
        // Spans too long for an int start no lower than -2^30 and are at most INT_MAX long. A
        // rectangle moved to x = INT_MAX keeps its height but has no width left.
        Rect after;
    } cases[] = {
        {"left edge", {5, 0, 10, 1}, [](Rect& r) { r.SetLeft(2); }, {2, 0, 13, 1}},
        {"right edge before the left", {5, 0, 10, 1}, [](Rect& r) { r.SetRight(3); }, {5, 0, 0, 1}},
        {"top edge", {0, 5, 1, 10}, [](Rect& r) { r.SetTop(7); }, {0, 7, 1, 8}},
        {"bottom edge", {0, 5, 1, 10}, [](Rect& r) { r.SetBottom(7); }, {0, 5, 1, 3}},
        {"deflated away", {0, 0, 10, 20}, [](Rect& r) { r.Deflate(5); }, {0, 0, 0, 0}},
        {"deflated", {0, 0, 10, 20}, [](Rect& r) { r.Deflate(4); }, {4, 4, 2, 12}},
        {"four margins", {10, 10, 5, 5}, [](Rect& r) { r.Inflate(1, 2, 3, 4); }, {9, 8, 9, 11}},
        {"rescaled", {1, 1, 3, 3}, [](Rect& r) { r.Rescale(0.5f); }, {1, 1, 2, 2}},
        {"rescaled negative", {-3, 0, 1, 1}, [](Rect& r) { r.Rescale(0.7f, 1); }, {-1, 0, 1, 1}},
        {"reduced", {0, 0, 4, 4}, [](Rect& r) { r.RescaleStableRounding(0.5f); }, {0, 0, 2, 2}},
        {"reduced neighbour", {4, 0, 4, 4}, [](Rect& r) { r.RescaleStableRounding(0.5f); }, {2, 0, 2, 2}},
        {"cut at 3", {0, 0, 3, 4}, [](Rect& r) { r.RescaleStableRounding(0.5f); }, {0, 0, 2, 2}},
        {"cut at 3, neighbour", {3, 0, 3, 4}, [](Rect& r) { r.RescaleStableRounding(0.5f); }, {2, 0, 1, 2}},
        {"cut on one axis", {3, 0, 3, 4}, [](Rect& r) { r.RescaleStableRounding(0.5f, 1); }, {2, 0, 1, 4}},
        {"reduced away", {1, 0, 1, 4}, [](Rect& r) { r.RescaleStableRounding(0.5f); }, {0, 0, 0, 0}},
        {"enlarged", {1, 1, 3, 3}, [](Rect& r) { r.RescaleStableRounding(2); }, {2, 2, 6, 6}},
        {"rounded", {3, 5, 10, 4}, [](Rect& r) { r.Round(4); }, {0, 4, 16, 8}},
        {"rounded on one axis", {9, 9, 2, 2}, [](Rect& r) { r.Round(8, 1); }, {8, 9, 8, 2}},
        {"rounded negative", {-5, -3, 4, 3}, [](Rect& r) { r.Round(3); }, {-6, -3, 6, 3}},
        {"rounded inwards", {3, 0, 20, 9}, [](Rect& r) { r.RoundDeflate(8, 8); }, {8, 0, 9, 9}},
        {"no turn", {10, 5, 20, 10}, [](Rect& r) { r.Rotate(100, 50, 4); }, {10, 5, 20, 10}},
        {"one turn", {10, 5, 20, 10}, [](Rect& r) { r.Rotate(100, 50, 5); }, {35, 10, 10, 20}},
        {"two turns", {10, 5, 20, 10}, [](Rect& r) { r.Rotate(100, 50, 2); }, {70, 35, 20, 10}},
        {"three turns", {10, 5, 20, 10}, [](Rect& r) { r.Rotate(100, 50, 3); }, {5, 70, 10, 20}},

        // What cannot be held is cut off.
        {"left edge far away", {5, 0, INT_MAX, 1}, [](Rect& r) { r.SetLeft(0); }, {0, 0, INT_MAX, 1}},
        {"right edge far away", {0, 0, 1, 1}, [](Rect& r) { r.SetRight(INT_MAX); }, {0, 0, INT_MAX, 1}},
        {"grown", {9, 9, 1, 1}, [](Rect& r) { r.Inflate(INT_MAX, 1); }, {-(1 << 30), 8, INT_MAX, 3}},
        {"shrunk", {9, 9, 1, 1}, [](Rect& r) { r.Deflate(INT_MIN, -1); }, {-(1 << 30), 8, INT_MAX, 3}},
        {"moved away", {9, 9, INT_MAX, 1}, [](Rect& r) { r.Translate(INT_MAX, 0); }, {INT_MAX, 9, 0, 1}},
        {"moved back", {9, 9, INT_MAX, 1}, [](Rect& r) { r.Translate(-9, -9); }, {0, 0, INT_MAX, 1}},
        {"rounded far", {9, 9, INT_MAX, 1}, [](Rect& r) { r.Round(8); }, {8, 8, INT_MAX, 8}},
        {"rounded far inwards",
         {9, 8, INT_MAX, 1},
         [](Rect& r) { r.RoundDeflate(8, 8); },
         {16, 8, 2147483633, 1}},
        {"turned far",
         {9, 9, INT_MAX, 1},
         [](Rect& r) { r.Rotate(10, 10, 2); },
         {INT_MIN + 2, 0, INT_MAX, 1}},
    };
    for (const auto& [change, before, apply, after] : cases)
    {
        Rect rect = before;
        apply(rect);
        EXPECT_EQ(rect, after) << change;
    }
}

// Clip clears the rectangle when nothing is shared, whereas GetIntersection keeps the larger left
// and top edges and drops both extents. The case at (5, 20) thus gives {0, 0, 0, 0} and {5, 20, 0,
// 0}.
TEST(Rect, IntersectionsDifferInWhatTheyLeaveBehind)
{
    const struct
    {
        Rect other;
        bool meets;
        Rect clipped;
        Rect intersected;
    } cases[] = {
        {{5, 6, 10, 10}, true, {5, 6, 5, 4}, {5, 6, 5, 4}},
        {{10, 0, 5, 5}, false, {0, 0, 0, 0}, {10, 0, 0, 0}},    // touches
        {{5, 20, 10, 10}, false, {0, 0, 0, 0}, {5, 20, 0, 0}},  // overlaps on one axis
        {{5, 5, 0, 3}, false, {0, 0, 0, 0}, {5, 5, 0, 0}},
        {{5, 6, INT_MAX, INT_MAX}, true, {5, 6, 5, 4}, {5, 6, 5, 4}},
    };
    for (const auto& [other, meets, clipped, intersected] : cases)
    {
        Rect rect(0, 0, 10, 10);
        EXPECT_EQ(rect.TestIntersection(other), meets);
        EXPECT_EQ(rect.GetIntersection(other), intersected);
        // Clip changes the rectangle, so it has to come after the two queries.
        EXPECT_EQ(rect.Clip(other), meets);
        EXPECT_EQ(rect, clipped);
    }
}

TEST(Rect, TestsWhatLiesInside)
{
    const Rect rect(0, 0, 10, 10);
    EXPECT_TRUE(rect.Includes({3, 3, 7, 7}));
    EXPECT_FALSE(rect.Includes({3, 3, 8, 7}));
    // An empty rectangle on the far border still counts as included.
    EXPECT_TRUE(rect.Includes({10, 0, 0, 0}));
    // The sum 5 + INT_MAX does not fit an int; wrapped to a negative edge, it would seem to lie
    // inside.
    EXPECT_FALSE(rect.Includes({5, 5, INT_MAX, 5}));
    EXPECT_TRUE(Rect(5, 5, INT_MAX, INT_MAX).Includes({6, 5, 7, INT_MAX}));

    EXPECT_FALSE(rect.Contains(Point2D_T<int>(10, 5)));
    EXPECT_TRUE(rect.Contains(Point2D_T<float>(9.99f, 5)));
    EXPECT_FALSE(Rect(-5, 0, 10, 10).Contains(Point2D_T<int>(INT_MAX, 5)));

    // The second argument is a length starting at the first: 5 from -5 ends at 0 and misses, while
    // 6 reaches pixel 0.
    EXPECT_FALSE(rect.HitTestX(10, 5));
    EXPECT_TRUE(rect.HitTestX(9, 1));
    EXPECT_FALSE(rect.HitTestX(-5, 5));
    EXPECT_TRUE(rect.HitTestX(-5, 6));
    EXPECT_TRUE(rect.HitTestX(5, UINT_MAX));

    Point2D_T<int> outside(20, -3);
    rect.ProjectOutsidePointToBorder(outside);
    // The nearest pixel inside is 9, not the edge at 10.
    EXPECT_EQ(outside, Point2D_T<int>(9, 0));
}

TEST(Rect, SpansPointsAndRects)
{
    // Both points belong to the result: 2 to 5 is 4 wide and 3 to 8 is 6 high.
    EXPECT_EQ(Rect::FromPoints({5, 3}, {2, 8}), Rect(2, 3, 4, 6));
    // The empty rectangle still contributes its corner at the origin.
    EXPECT_EQ(Rect(0, 0, 0, 0).GetBoundingRectWith({10, 10, 5, 5}), Rect(0, 0, 15, 15));
    EXPECT_EQ(Rect(5, 0, INT_MAX, 1).GetBoundingRectWith({0, 0, 9, 1}), Rect(0, 0, INT_MAX, 1));
    // The top is cut to -2^30 while the bottom pixel stays at 7, hence the height 2^30 + 8.
    EXPECT_EQ(Rect::FromPoints({0, INT_MIN}, {INT_MAX, 7}), Rect(0, -(1 << 30), INT_MAX, (1 << 30) + 8));
}

TEST(Rect, RoundDeflateExplainsWhyItCannot)
{
    const VykTest::LogCapture log;
    Rect rect(1, 1, 2, 2);
    // The first pixel 1 moves up to 4 and the last pixel 2 down to 0, which gives 0 - 4 + 1 = -3.
    // A refused call leaves the rectangle unchanged.
    EXPECT_FALSE(rect.RoundDeflate(4, 4));
    EXPECT_FALSE(rect.RoundDeflate(0, 4));
    EXPECT_EQ(rect, Rect(1, 1, 2, 2));
    EXPECT_EQ(log.Lines(),
              (std::vector<std::string>{
                  "ERROR Vyk::Rect::RoundDeflate: Cannot RoundDeflate because output width = -3; output "
                  "height = -3 "
                  "not strictly positive",
                  "ERROR Vyk::Rect::RoundDeflate: step width = 0 and step height = 4 not be positive"}));
}

TEST(Rect, TextForms)
{
    std::ostringstream text;
    text << Rect(1, 2, 3, 4) << ' ' << QuarterTurnClockWise(5);
    EXPECT_EQ(text.str(), "(x=1, y=2, w=3, h=4) 5 quarter turns is equivalent to 90CW rotation");
}
