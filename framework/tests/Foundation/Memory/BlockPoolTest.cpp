/*
 * Checks where a pool places blocks of one size as the touched share changes. A block starts its
 * touched share of the size before a common address, so that the touched parts lie in the same
 * memory below it. The blocks must also keep their contents when the pool is gone.
 */
#include "Foundation/Memory/BlockPool.h"

#include <algorithm>

#include <gtest/gtest.h>

namespace
{

/// From the heap, and in large pages.
class BlockPoolTest : public testing::TestWithParam<std::uint64_t>
{
};

TEST_P(BlockPoolTest, LaysBlocksSoThatTheTouchedPartsShareMemory)
{
    const std::uint64_t size = GetParam();
    auto pool = std::make_shared<Vyk::BlockPool>();
    const auto allocate = [&](int quarters) {
        pool->SetTouchedShare(quarters / 4.0);
        std::shared_ptr<unsigned char> block = pool->Allocate(size);
        std::fill_n(block.get(), size, static_cast<unsigned char>(quarters));
        return block;
    };
    const auto isWhole = [&](const std::shared_ptr<unsigned char>& block, int quarters) {
        return std::all_of(block.get(), block.get() + size, [&](int byte) { return byte == quarters; });
    };
    const std::shared_ptr<unsigned char> kept = allocate(1);
    // The block is released at the end of this statement. Its address is only compared afterwards
    // and never read through. With a share of 0 the block starts at the common address itself.
    const unsigned char* const released = allocate(0).get();
    std::shared_ptr<unsigned char> last = allocate(4);
    EXPECT_EQ(last.get() + size, released);
    // Without this the old block would still be held while the next one is allocated, as an
    // assignment releases it only afterwards, and its place would not be free.
    last.reset();
    last = allocate(3);
    // A share of 3/4 puts the start 192 bytes before the common address for a block of 256.
    EXPECT_EQ(last.get() + size / 4 * 3, released);

    pool.reset();
    EXPECT_TRUE(isWhole(kept, 1));
    EXPECT_TRUE(isWhole(last, 3));
}

INSTANTIATE_TEST_SUITE_P(Sizes, BlockPoolTest, testing::Values(256, 5 << 20));

}  // namespace
