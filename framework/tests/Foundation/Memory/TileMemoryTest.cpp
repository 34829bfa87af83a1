/*
 * Checks where frames are placed as the start of their tiles changes, for a small and a large
 * size. A frame begins the given share of its size before a common address, so the parts from the
 * tile start onwards fall on the same memory. A frame still held must not be overwritten
 * meanwhile.
 */
#include "Foundation/Memory/TileMemory.h"

#include <algorithm>

#include <gtest/gtest.h>

TEST(TileMemory, LaysFramesSoThatTheirTilesShareMemory)
{
    for (const std::uint64_t size : {std::uint64_t{256}, std::uint64_t{5} << 20})
    {
        Vyk::TileMemory tiles;
        const auto allocate = [&](int quarters) {
            tiles.SetStart(quarters / 4.0);
            std::shared_ptr<unsigned char> block = tiles.Allocate(size);
            std::fill_n(block.get(), size, static_cast<unsigned char>(quarters));
            return block;
        };
        const auto kept = allocate(1);
        const unsigned char* const released = allocate(0).get();
        // Both this frame and the one before are released at the end of their statements, which
        // frees the place for the next. Only their addresses are used.
        EXPECT_EQ(allocate(4).get() + size, released);
        const auto last = allocate(3);
        EXPECT_EQ(last.get() + size / 4 * 3, released);
        EXPECT_EQ(std::count(kept.get(), kept.get() + size, 1), static_cast<std::ptrdiff_t>(size));
    }
}
