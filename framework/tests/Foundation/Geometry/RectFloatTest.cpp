/*
 * Checks two rectangle types with finer steps than whole pixels: one holds floats, the other
 * integers that count 256ths of a pixel. Most expectations are worked out by hand from edges and
 * scales. The last test uses extents far beyond what the integers can hold and asks that the
 * result still covers a real image.
 */
#include <Vyk/Foundation/Geometry/FxRect.h>
#include <Vyk/Foundation/Geometry/RectFloat.h>

#include <climits>
#include <cmath>
#include <sstream>

#include <gtest/gtest.h>

using namespace Vyk;

TEST(RectFloat, ClipsToTheCommonPart)
{
    const struct
    {
        RectFloat rect;
        bool meets;
        // A failed clip leaves an all-zero rectangle. Touching at x = 10 still counts as meeting
        // and gives width 0.
        RectFloat clipped;
    } cases[] = {
        {{8, 0, 4, 4}, true, {8, 0, 2, 4}},   {{-2, -1, 4, 4}, true, {0, 0, 2, 3}},
        {{10, 0, 4, 4}, true, {10, 0, 0, 4}}, {{11, 0, 4, 4}, false, {0, 0, 0, 0}},
        {{5, 5, -1, 4}, false, {0, 0, 0, 0}},
    };
    for (auto [rect, meets, clipped] : cases)
    {
        EXPECT_EQ(rect.Clip({0, 0, 10, 10}), meets);
        EXPECT_EQ(rect, clipped);
    }
}

TEST(RectFloat, ComparesWithATolerance)
{
    EXPECT_EQ(RectFloat(0, 0, 10, 10), RectFloat(0.0000005f, 0, 10, 10));
    EXPECT_NE(RectFloat(0, 0, 10, 10), RectFloat(0.000002f, 0, 10, 10));
}

TEST(RectFloat, SpansCornersAndFollowsATurn)
{
    EXPECT_EQ(RectFloat::From({3, 1}, {1, 4}), RectFloat(1, 1, 2, 3));

    // One turn in an image of 100 by 50 puts the old bottom edge on the left: x = 50 - 5 - 10 = 35
    // and y = 10, with width and height swapped.
    const RectFloat expected[] = {{10, 5, 20, 10}, {35, 10, 10, 20}, {70, 35, 20, 10}, {5, 70, 10, 20}};
    for (unsigned int turns = 0; turns < 4; ++turns)
    {
        RectFloat rect(10, 5, 20, 10);
        rect.Rotate(100, 50, turns);
        EXPECT_EQ(rect, expected[turns]) << turns;
    }

    std::ostringstream text;
    text << RectFloat(1.5f, 2, 3, 4);
    EXPECT_EQ(text.str(), "(x=1.5, y=2, width=3, height=4)");
}

TEST(FxRect, CountsIn256thsOfAPixel)
{
    EXPECT_EQ(FxRect(Rect(1, 2, 3, 4)), FxRect(256, 512, 768, 1024));
    EXPECT_EQ(FxRect(1.5f, 0.0f, 0.25f, 1.0f), FxRect(384, 0, 64, 256));
    EXPECT_EQ(FxRect(256, 512, 768, 1024).GetRealWidth(), 3.0f);

    FxRect rect(0, 0, 256, 256);
    // Both overloads take pixels: -0.5 * 256 = -128, and 0.25 * 256 = 64 plus one whole pixel
    // gives 320.
    rect.Offset(-0.5f, 0.25f);
    rect.Offset(0, 1);
    EXPECT_EQ(rect, FxRect(-128, 320, 256, 256));
    EXPECT_TRUE(rect.Inside(0.25f, 1.25f));
    // 0.5 is 128, the right edge, which lies outside.
    EXPECT_FALSE(rect.Inside(0.5f, 1.25f));

    rect = FxRect(300, 300, 100, 100);
    rect.Round(2, 2);
    EXPECT_EQ(rect, FxRect(0, 0, 512, 512));
    // The width becomes 512 - 2 * 256 = 0, which empties the rectangle although the height would
    // grow.
    rect.Inflate(-1, 1);
    EXPECT_EQ(rect, FxRect());
}

TEST(FxRect, CoversWholePixels)
{
    EXPECT_EQ(FxRect(384, 0, 64, 256).ToRect(), Rect(1, 0, 1, 1));
    // The right edge 384 + 192 = 576 lies in pixel 2, so pixels 1 and 2 are covered.
    EXPECT_EQ(FxRect(384, 0, 192, 256).ToRect(), Rect(1, 0, 2, 1));
    EXPECT_EQ(FxRect(-1, 0, 1, 1).ToRect(), Rect(-1, 0, 1, 1));
}

TEST(FxRect, ShiftsEachValue)
{
    EXPECT_EQ(FxRect(256, 256, 512, 512) >> 1, FxRect(128, 128, 256, 256));
    // A shift by 33 acts like a shift by 1, and negative values round down: -3 becomes -2.
    EXPECT_EQ(FxRect(-3, 3, 3, 5) >> 33, FxRect(-2, 1, 1, 2));
    EXPECT_EQ(FxRect(-3, 3, 4, 5) << 1, FxRect(-6, 6, 8, 10));
}

TEST(FxRect, ReachesAsFarAsItCan)
{
    const Rect image(0, 0, 60000, 40000);
    const FxRect rects[] = {
        Rect(0, 0, INT_MAX, INT_MAX),
        Rect(INT_MIN, INT_MIN / 2, INT_MAX, INT_MAX).GetBoundingRectWith({INT_MAX, INT_MAX, 1, 1}),
        {-1e30f, -1e30f, 2e30f, INFINITY},
        FxRect(Rect(0, 0, 100000, 100000)) << 20,
    };
    for (const FxRect& rect : rects)
    {
        FxRect part = image;
        EXPECT_TRUE(part.Clip(rect));
        EXPECT_EQ(part.ToRect(), image) << rect.ToRect();
    }
    // The left edge would be 2^24 * 256 = 2^32, beyond a 32-bit integer, so nothing remains.
    EXPECT_TRUE(FxRect(Rect(1 << 24, 0, 5, 5)).IsEmpty());

    FxRect moved = Rect(5, 0, INT_MAX, 1);
    moved.Offset(-5, 0);
    moved.Inflate(1 << 24, 0);
    moved.Intersect(image);
    EXPECT_EQ(moved.ToRect(), Rect(0, 0, 60000, 1));
}
