/*
 * Checks how an axis or an image is cut into tiles of a fixed size, and how positions, rectangles
 * and patches are turned back into tile numbers. The 1D tests settle the cutting and the edge
 * cases, on which the row by row numbers of the 2D tests build.
 */
#include <Vyk/Core/Regions/RectSet.h>
#include <Vyk/Core/Regions/Tiler.h>

#include <gtest/gtest.h>

using Vyk::Rect;

TEST(Tiler, CutsAnAxis)
{
    // The last tile takes what is left, 300 - 2 * 128 = 44, and an empty axis still has one tile,
    // of size 0.
    const struct
    {
        int imageSize;
        std::vector<std::pair<int, int>> tiles;  // origin and size
    } cases[] = {{300, {{0, 128}, {128, 128}, {256, 44}}},
                 {256, {{0, 128}, {128, 128}}},
                 {100, {{0, 100}}},
                 {0, {{0, 0}}}};
    for (const auto& [imageSize, tiles] : cases)
    {
        const VYKTiler1D tiler(imageSize, 128);
        ASSERT_EQ(tiler.Count(), tiles.size());
        for (std::uint32_t i = 0; i < tiles.size(); ++i)
        {
            const VYKTile1D tile = tiler.GetTile(i);
            EXPECT_EQ(std::pair(tile.X(), tile.Size()), tiles[i]);
            EXPECT_EQ(std::pair(tile.Min(), tile.Max()), std::pair(0, tile.Size()));
        }
    }

    // An index behind the last tile is not clamped: it starts at 3 * 128 = 384, and 300 - 384
    // leaves -84.
    const VYKTile1D behind = VYKTiler1D(300, 128).GetTile(3);
    EXPECT_EQ(std::pair(behind.X(), behind.Max()), std::pair(384, -84));
}

TEST(Tiler, FindsTilesOfPositions)
{
    const VYKTiler1D tiler(300, 128);
    EXPECT_EQ(tiler.GetTileIndex(-1), UINT32_MAX);
    EXPECT_EQ(tiler.GetTileIndex(299), 2);
    // A position past the end gives the tile count.
    EXPECT_EQ(tiler.GetTileIndex(300), 3);
    // A range ends before its second number, so (0, 1) is tile 0 alone.
    EXPECT_EQ(tiler.GetTileRange(-10, 10), VYKRange(0, 1));
    EXPECT_EQ(tiler.GetTileRange(0, 100000), VYKRange(0, 3));
    EXPECT_EQ(tiler.GetTileRange(300, 400), VYKRange());
    EXPECT_EQ(tiler.GetTileRange(-10, -1), VYKRange());
    EXPECT_EQ(tiler.GetTileRange(140, 139), VYKRange());
}

TEST(Tiler, NumbersTilesRowByRow)
{
    const VYKTiler2D tiler(300, 200, 128);
    EXPECT_EQ(tiler.Count(), 6);
    // Three columns and two rows: tile 4 is row 1, column 1, with a height of 200 - 128 = 72.
    EXPECT_EQ(tiler.GetTile(4).Frame(), Rect(128, 128, 128, 72));
    EXPECT_TRUE(VYKTiler2D(0, 0, 128).GetTile(0).Bounds().IsEmpty());
    EXPECT_THROW(VYKTiler2D(300, 200, 0), std::runtime_error);

    EXPECT_EQ(tiler.GetTileIndices(tiler.Bounds()).ToSet(), (std::set<std::uint64_t>{0, 1, 2, 3, 4, 5}));
    EXPECT_EQ(tiler.GetTileIndices(Rect(130, 0, 10, 200)).ToSet(), (std::set<std::uint64_t>{1, 4}));
    // Reaches from 127.5 to 128.5, across the border between two tiles.
    EXPECT_EQ(tiler.GetTileIndices(Vyk::FxRect(127.5f, 0.0f, 1.0f, 1.0f)).ToSet(),
              (std::set<std::uint64_t>{0, 1}));
    EXPECT_TRUE(tiler.GetTileIndices(Rect(0, 200, 10, 10)).IsEmpty());
}

TEST(Tiler, ListsEachImpactedTileOnce)
{
    // The first and third rectangles both lie in the tile at (256, 128), which must be listed
    // once.
    VYKPatch patch(Rect(290, 150, 10, 10));
    patch.Add(Rect(0, 0, 4, 4));
    patch.Add(Rect(270, 130, 4, 4));
    EXPECT_EQ(VYKTiler2D(300, 200, 128).GetImpactedTiles(patch),
              (std::vector<Rect>{{0, 0, 128, 128}, {256, 128, 44, 72}}));
}
