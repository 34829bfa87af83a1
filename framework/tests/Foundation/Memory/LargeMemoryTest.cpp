/*
 * Exercises the store that hands out large blocks and keeps returned ones for reuse: how much it
 * holds back, whether it works across threads and forks, how exactly it clears a range and how it
 * answers impossible sizes. TakeFilled writes to every byte it takes, which both makes the memory
 * count as used and reveals a block given to two owners.
 */
#include "Foundation/Memory/LargeMemory.h"
#include "Support/ForkedProcess.h"
#include "Support/PeakMemory.h"

#include <algorithm>
#include <atomic>
#include <random>
#include <thread>

#include <gtest/gtest.h>
#include <sys/mman.h>

namespace
{

constexpr std::uint64_t kMegabyte = 1024 * 1024;

std::shared_ptr<unsigned char> TakeFilled(std::uint64_t size, int value)
{
    std::shared_ptr<unsigned char> memory = Vyk::TakeSharedMemory(size);
    std::fill_n(memory.get(), size, static_cast<unsigned char>(value));
    return memory;
}

/// Takes and returns blocks of any size. False when one was given out twice.
bool Work(int seed)
{
    std::minstd_rand random(seed);
    std::vector<std::pair<std::shared_ptr<unsigned char>, std::uint64_t>> blocks(8);
    for (int i = 0; i < 400; ++i)
    {
        // The new block is taken before the old one in this slot is released, so the two must
        // differ. Sizes run from 1 byte to 4,194,304 + 4,999.
        auto& [memory, size] = blocks[random() % blocks.size()];
        const int value = (seed + i) % 256;
        size = (std::uint64_t{1} << (random() % 23)) + random() % 5000;
        memory = TakeFilled(size, value);
        // Gives other threads a chance to write into the block, should they have received it too.
        std::this_thread::yield();
        if (std::count(memory.get(), memory.get() + size, value) != static_cast<std::ptrdiff_t>(size))
            return false;
    }
    return true;
}

}  // namespace

TEST(LargeMemory, KeepsNoMoreThanAFixedSum)
{
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "The sanitizer keeps what was freed.";
#endif
    // Gives back what earlier tests left in the store, so that it is not part of the starting
    // figure.
    Vyk::KeepReturnedMemory(false);
    const long before = VykTest::RestartPeakMemory();
    const auto getHeld = [&] {
        return (VykTest::RestartPeakMemory() - before) / static_cast<long>(kMegabyte);
    };
    Vyk::KeepReturnedMemory(true);
    std::vector<std::shared_ptr<unsigned char>> blocks;
    // The sizes grow in steps of half a megabyte and add up to 820 / 2 = 410 megabytes.
    for (int i = 1; i <= 40; ++i)
        blocks.push_back(TakeFilled(i * kMegabyte / 2 + i, i));
    EXPECT_GT(getHeld(), 400);
    // In any order.
    std::ranges::shuffle(blocks, std::minstd_rand(1));
    while (!blocks.empty())
        blocks.pop_back();
    EXPECT_NEAR(getHeld(), 128, 8);
    // The sum stays at 128 because the block comes out of what is already held. Were it new
    // memory, the sum would rise by 100.
    const auto reused = TakeFilled(100 * kMegabyte, 1);
    EXPECT_NEAR(getHeld(), 128, 8);
    // Only the memory not in use is given up, so the 100 megabytes of the live block remain.
    Vyk::KeepReturnedMemory(false);
    EXPECT_NEAR(getHeld(), 100, 8);
    Vyk::KeepReturnedMemory(true);
}

TEST(LargeMemory, ServesManyThreadsAndAForkedChild)
{
    VYK_SKIP_WITHOUT_FORKS();
    std::atomic<int> failures = 0;
    std::vector<std::jthread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([&, i] { failures += !Work(i); });
    // The child has only the thread that forked. A lock held by one of the other threads at that
    // moment would stay locked there for good, so Work in the child would hang if the store did
    // not provide for it.
    for (int i = 0; i < 5; ++i)
        EXPECT_EQ(VykTest::ResultInFork([i] { return Work(i); }), 1);
    // Joins the threads, so that the count is final when it is read.
    threads.clear();
    EXPECT_EQ(failures, 0);
}

TEST(LargeMemory, IsClearedToTheByte)
{
    const std::uint64_t size = 9 * kMegabyte;
    // Neither bound lies on a page boundary, so the pages at both ends are cleared in part and
    // their other bytes must stay 7.
    const std::uint64_t first = 1'000'001, end = 8'000'003;
    for (const bool isPartLocked : {false, true})
    {
        const auto memory = TakeFilled(size, 7);
        unsigned char* const middle = memory.get() + size / 2;
        // The system does not discard a locked page, so dropping pages would not clear this one.
        // It lies at 4,718,592, well inside the range.
        if (isPartLocked && mlock(middle, 1) != 0) GTEST_SKIP() << "The system locks no memory.";
        Vyk::ClearMemory(memory.get() + first, end - first);
        for (std::uint64_t i = 0; i < size; ++i)
            ASSERT_EQ(memory.get()[i], i >= first && i < end ? 0 : 7) << i << ' ' << isPartLocked;
        // The block may be handed out again, and must not stay locked then.
        munlock(middle, 1);
    }
}

TEST(LargeMemory, IsNotThereForImpossibleSizes)
{
    // Close to the largest number, rounding up or adding to the size could wrap round to a small
    // one that would succeed. The answer is a null pointer, not an exception.
    for (const std::uint64_t size :
         {UINT64_MAX, UINT64_MAX - 5000, std::uint64_t{1} << 63, std::uint64_t{1} << 50})
        EXPECT_EQ(Vyk::TakeMemory(size), nullptr) << size;
}
