/*
 * Checks aligned buffers: their address and size, the errors for requests that cannot be met, and
 * the reuse of released blocks. AllocationError turns a failed allocation into its message for the
 * plain tests. The recycling tests use a fixture that turns on two feature toggles for their
 * duration, as the toggles are shared by the whole process.
 */
#include <Vyk/Foundation/FeatureToggles.h>
#include <Vyk/Foundation/Memory/MemoryBuffer.h>

#include "Support/LogCapture.h"
#include "Support/MemoryLimit.h"

#include <cstdlib>
#include <thread>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

// An empty result means that the allocation succeeded. The buffer is dropped at once.
std::string AllocationError(std::uint64_t count, std::uint64_t alignment)
{
    try
    {
        MemoryBuffer::AllocAligned_throws(count, alignment);
    }
    catch (const std::runtime_error& error)
    {
        return error.what();
    }
    return "";
}

class RecyclingMemoryBuffer : public testing::Test
{
protected:
    void SetUp() override
    {
        FeatureToggles::Enable(FeatureToggles::Key::EnableMultiThreadFriendlyAllocation);
        FeatureToggles::Enable(FeatureToggles::Key::EnableAllocationRecycling);
    }
    // Without this, tests that run later would also get recycled blocks.
    void TearDown() override
    {
        FeatureToggles::Disable(FeatureToggles::Key::EnableMultiThreadFriendlyAllocation);
        FeatureToggles::Disable(FeatureToggles::Key::EnableAllocationRecycling);
    }
};

}  // namespace

TEST(MemoryBuffer, StartsAtAMultipleOfTheAlignment)
{
    const MemoryBuffer buffer = MemoryBuffer::AllocAligned_throws(100, 64);
    EXPECT_EQ(reinterpret_cast<std::uintptr_t>(buffer.GetBuffer()) % 64, 0u);
    // 64 - 1 spare bytes let the start move up to the next multiple of 64: 100 + 63 = 163.
    EXPECT_EQ(buffer.GetAllocatedSize(), 163u);
    // A copy refers to the same memory, not to a duplicate.
    EXPECT_EQ(MemoryBuffer(buffer).GetBuffer(), buffer.GetBuffer());
}

TEST(MemoryBuffer, RefusesWhatCannotBeAllocated)
{
    // Both arguments are wrong here, and the alignment is the one reported.
    EXPECT_EQ(AllocationError(0, 3), "Vyk::IsPowerOf2(bufferAlignment) ; condition failed.");
    EXPECT_EQ(AllocationError(0, 4), "count > 0 ; condition failed.");
    const VykTest::LogCapture log;
    // Adding the 31 spare bytes to this count would wrap round to 30. The request must fail all
    // the same, and the message must give the count as it was asked for.
    EXPECT_EQ(
        AllocationError(~0ull, 32),
        "Vyk::MemoryBuffer::AllocAligned_throws: failed to allocate buffer of size 18446744073709551615");
    EXPECT_TRUE(
        log.Contains("failed to allocate buffer of size 18446744073709551615. Current callstack:\n  "));
    EXPECT_NE(AllocationError(1ull << 60, 32), "");
}

TEST(MemoryBuffer, ThrowsWhenMemoryHasRunOut)
{
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "The sanitizer needs the memory.";
#endif
    const auto allocate = [] {
        // The limit applies to the whole process, so this may run only in the child of the death
        // test.
        VykTest::LimitMemory(0);
        try
        {
            MemoryBuffer::AllocAligned_throws(100 << 20, 32);
        }
        catch (const std::exception&)
        {
            // Only the exception leads to this exit. If the allocation succeeded, the lambda would
            // return and the death test would fail.
            std::exit(0);
        }
    };
    // In this style the child starts the test program afresh, so it does not depend on threads of
    // the parent.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT(allocate(), testing::ExitedWithCode(0), "");
}

TEST_F(RecyclingMemoryBuffer, GivesReleasedBlocksToRequestsOfTheSameClass)
{
    // The buffer is released at the end of the statement, and the pointer serves for comparison
    // only.
    const unsigned char* first = MemoryBuffer::AllocAligned_throws(40'000, 16).GetBuffer();
    const MemoryBuffer small = MemoryBuffer::AllocAligned_throws(30'000, 16);
    EXPECT_NE(small.GetBuffer(), first);
    // The block first given for 40,000 bytes now serves 130,000, so a block must be as large as
    // its class allows and not just as large as its first request.
    EXPECT_EQ(MemoryBuffer::AllocAligned_throws(130'000, 16).GetBuffer(), first);
}

TEST_F(RecyclingMemoryBuffer, ServesManyThreads)
{
    std::vector<std::thread> threads;
    std::atomic<int> damaged = 0;
    for (int thread = 0; thread < 8; ++thread)
        threads.emplace_back([&damaged, thread] {
            for (int i = 0; i < 500; ++i)
            {
                // Sizes run from 5,000 to 54,900, so that the threads use several classes and meet
                // in the same ones.
                const MemoryBuffer buffer = MemoryBuffer::AllocAligned_throws(5'000 + 100 * i, 32);
                std::fill_n(buffer.GetBuffer(), 5'000, static_cast<unsigned char>(thread));
                // Another number among the bytes means that two threads held the block at once.
                damaged += std::count(buffer.GetBuffer(), buffer.GetBuffer() + 5'000, thread) != 5'000;
            }
        });
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_EQ(damaged, 0);
}
