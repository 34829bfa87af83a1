/*
 * Takes blocks of very different sizes from a cutter, resets it halfway and destroys it, and then
 * checks that the blocks kept their contents. Each block is filled with its own number, so an
 * overlap would show as a wrong count.
 */
#include "Foundation/Memory/BlockCutter.h"

#include <algorithm>
#include <cstdint>
#include <vector>

#include <gtest/gtest.h>

using Vyk::BlockCutter;

TEST(BlockCutter, GivesBlocksThatOutliveIt)
{
    struct Piece
    {
        std::shared_ptr<unsigned char> block;
        std::uint64_t size;
    };
    std::vector<Piece> pieces;
    {
        BlockCutter cutter(20'000'000);
        for (const std::uint64_t size : {1u, 3'000'001u, 65u, 5'000'000u, 8'000'000u, 30'000'000u, 64u})
        {
            // Three blocks are still held at this point, so the cutter must not cut their memory
            // again after the reset.
            if (pieces.size() == 3) cutter.Reset();
            pieces.push_back({cutter.Allocate(size), size});
            ASSERT_TRUE(pieces.back().block) << size;
            std::fill_n(pieces.back().block.get(), size, static_cast<unsigned char>(pieces.size()));
        }
    }
    // The cutter is gone by now, and the blocks alone keep their memory alive.
    for (std::size_t i = 0; i < pieces.size(); ++i)
        EXPECT_EQ(std::count(pieces[i].block.get(), pieces[i].block.get() + pieces[i].size, i + 1),
                  static_cast<std::ptrdiff_t>(pieces[i].size))
            << i;
}
