/*
 * Checks a set of pixels kept as rectangles that do not overlap. Printed text pins down how
 * rectangles are joined and cut, including their order, while a long random run compares the set
 * with a bitmap after each change. Equality goes by the area covered, so two sets may be equal and
 * still print differently.
 */
#include <Vyk/Core/Regions/RectSet.h>

#include <algorithm>
#include <bitset>
#include <random>
#include <sstream>

#include <gtest/gtest.h>

using Vyk::FxRect;
using Vyk::Rect;

namespace
{

std::string Text(const VYKPatch& patch)
{
    std::ostringstream text;
    text << patch;
    return text.str();
}

VYKPatch MakePatch(const std::vector<Rect>& rects)
{
    VYKPatch patch;
    for (const Rect& rect : rects)
        patch.Add(rect);
    return patch;
}

constexpr int side = 24;
using Pixels = std::bitset<side * side>;

Pixels Paint(const Rect& rect)
{
    Pixels pixels;
    // Right and bottom are the last pixels inside, hence the inclusive loops. Rectangles must lie
    // within the 24 by 24 area, or their pixels would land in another row or beyond the bitmap.
    for (int y = rect.GetTop(); y <= rect.GetBottom(); ++y)
        for (int x = rect.GetLeft(); x <= rect.GetRight(); ++x)
            pixels.set(y * side + x);
    return pixels;
}

/// Fails when two rectangles share a pixel.
Pixels Paint(const VYKPatch& patch)
{
    Pixels pixels;
    for (std::uint32_t i = 0; i < patch.Size(); ++i)
    {
        const Pixels rect = Paint(patch.GetRect(i));
        EXPECT_TRUE((pixels & rect).none());
        pixels |= rect;
    }
    return pixels;
}

}  // namespace

TEST(RectSet, JoinsNeighboursThatFormALargerRect)
{
    EXPECT_EQ(Text(MakePatch({{0, 0, 10, 10}, {10, 0, 10, 10}})), "[(x=0, y=0, w=20, h=10)]");
    EXPECT_EQ(Text(MakePatch({{0, 0, 10, 10}, {0, 10, 10, 10}})), "[(x=0, y=0, w=10, h=20)]");
    EXPECT_EQ(Text(MakePatch({{0, 0, 10, 10}, {10, 0, 10, 5}})),
              "[(x=0, y=0, w=10, h=10), (x=10, y=0, w=10, h=5)]");
    // Rows 2 to 9 are common to both and merge into one wide rectangle; the two rows left over
    // above and below stay separate.
    EXPECT_EQ(Text(MakePatch({{0, 0, 10, 10}, {10, 2, 10, 10}})),
              "[(x=0, y=2, w=20, h=8), (x=0, y=0, w=10, h=2), (x=10, y=10, w=10, h=2)]");
}

TEST(RectSet, CutsAHole)
{
    VYKPatch patch(Rect(0, 0, 10, 10));
    patch.Remove(Rect(4, 4, 2, 2));
    // The pieces are the full-width strips above and below plus one at each side: 40 + 8 + 40 + 8
    // = 96 pixels, which is 100 less the 4 removed.
    EXPECT_EQ(Text(patch),
              "[(x=0, y=0, w=10, h=4), (x=0, y=4, w=4, h=2), (x=0, y=6, w=10, h=4), (x=6, y=4, w=4, h=2)]");
    patch.Remove(patch.GetFxRect(0));
    EXPECT_EQ(patch.Size(), 3);
}

TEST(RectSet, BehavesLikeASetOfPixels)
{
    std::mt19937 random(3);
    const auto randomRect = [&] {
        // Positions reach 15 and sizes 8, so the last pixel is at most 22 and fits into the
        // bitmap.
        const int x = static_cast<int>(random() % (side - 8));
        const int y = static_cast<int>(random() % (side - 8));
        return Rect(x, y, static_cast<int>(1 + random() % 8), static_cast<int>(1 + random() % 8));
    };
    VYKPatch patch;
    Pixels pixels;
    for (int step = 0; step < 3000; ++step)
    {
        const VYKPatch other = MakePatch({randomRect(), randomRect()});
        const Pixels otherPixels = Paint(other);
        // Both queries are compared before the patch changes, while patch and bitmap still
        // describe the same state.
        EXPECT_EQ(patch.TestIntersection(other), (pixels & otherPixels).any());
        EXPECT_EQ(patch.Contains(other), (otherPixels & ~pixels).none());
        switch (random() % 8)
        {
            case 0:
                // Clip reports whether anything is left afterwards.
                EXPECT_EQ(patch.Clip(other), (pixels & otherPixels).any());
                pixels &= otherPixels;
                break;
            case 1:
            case 2:
                patch.Remove(other);
                pixels &= ~otherPixels;
                break;
            // Five of the eight outcomes add, so the patch does not stay empty for long.
            default: patch.Add(other); pixels |= otherPixels;
        }
        // Painting also checks for overlaps. The run stops at the first mismatch, as later steps
        // would build on a wrong state.
        ASSERT_EQ(Paint(patch), pixels);
    }
}

TEST(RectSet, ComparesAreas)
{
    // Both describe the same 48 pixels, cut once into columns and once into rows.
    const VYKPatch columns = MakePatch({{0, 0, 4, 8}, {4, 0, 4, 4}});
    const VYKPatch rows = MakePatch({{0, 4, 4, 4}, {0, 0, 8, 4}});
    EXPECT_NE(Text(columns), Text(rows));
    EXPECT_EQ(columns, rows);
    EXPECT_NE(columns, VYKPatch(Rect(0, 0, 8, 8)));
}

TEST(RectSet, GrowsAndShrinksWithoutOverlap)
{
    VYKPatch patch = MakePatch({{0, 0, 2, 2}, {3, 0, 2, 2}});
    // The grown rectangles cover x from -1 to 2 and from 2 to 5. They share column 2, which must
    // be counted once, so the result is 7 wide.
    patch.Inflate(1);
    EXPECT_EQ(Text(patch), "[(x=-1, y=-1, w=7, h=4)]");
    // Taking 2 from the top and bottom of a height of 4 leaves nothing.
    patch.Inflate(-2);
    EXPECT_TRUE(patch.IsEmpty());

    // Growing a rectangle at so large a coordinate must not make it wrap round and reach the
    // origin.
    VYKPatch farAway(Rect(5, 1 << 30, 100, 9));
    farAway.Inflate(20);
    EXPECT_FALSE(farAway.TestIntersection(Rect(0, 0, 100, 100)));

    patch = MakePatch({{1, 1, 2, 2}, {5, 1, 2, 2}});
    // Edges move outwards: x from 1 to 3 becomes 0 to 4, and 5 to 7 becomes 4 to 8. The two then
    // meet and are joined.
    patch.Round(4, 2);
    EXPECT_EQ(Text(patch), "[(x=0, y=0, w=8, h=4)]");
    patch.Offset(1, 0);
    patch.Offset(0.5f, 0.5f);
    // The shift halves position and size: (1.5, 0.5, 8, 4) becomes (0.75, 0.25, 4, 2).
    patch >>= 1;
    EXPECT_EQ(patch.GetBounds(), FxRect(0.75f, 0.25f, 4.0f, 2.0f));
    // The integer rectangle is rounded outwards: 0.75 to 4.75 gives 0 to 5, and 0.25 to 2.25 gives
    // 0 to 3.
    EXPECT_EQ(patch.GetRect(0), Rect(0, 0, 5, 3));
}
