/*
 * Serves requests of up to 512 KiB from three size classes and larger ones from TakeSharedMemory.
 * Each class keeps released blocks in a linked list under its own mutex. The deleter chosen in
 * Allocate decides whether a block returns to that list or is freed.
 */
#include "Foundation/Memory/AllocationManager.h"

#include "Foundation/Memory/LargeMemory.h"
#include "Foundation/Threads/Forks.h"

#include <algorithm>
#include <cstdlib>
#include <thread>

namespace Vyk
{

namespace
{

/// Smaller blocks are not worth keeping.
constexpr std::uint64_t kLargestUnrecycledSize = 4096;

}  // namespace

AllocationManager& AllocationManager::Instance()
{
    // Never destroyed: buffers may be released while the process ends.
    static AllocationManager& instance = *new AllocationManager;
    return instance;
}

AllocationManager::AllocationManager()
{
    for (SizeClass& sizeClass : sizeClasses_)
        LockOnFork(sizeClass.mutex);
}

std::shared_ptr<unsigned char> AllocationManager::Allocate(std::uint64_t size, bool recycle)
{
    // The limits grow, so the first match is the tightest: 100000 bytes get a block of 131072.
    const auto sizeClass =
        std::ranges::find_if(sizeClasses_, [&](const SizeClass& c) { return size <= c.limit; });
    if (sizeClass == sizeClasses_.end()) return TakeSharedMemory(size);

    unsigned char* block = sizeClass->Take();
    if (!block) return nullptr;
    if (!recycle || size <= kLargestUnrecycledSize) return {block, std::free};
    // The reference to the size class stays valid because the manager is never destroyed.
    return {block, [&kept = *sizeClass](unsigned char* released) { kept.Reclaim(released); }};
}

unsigned char* AllocationManager::SizeClass::Take()
{
    {
        const std::lock_guard guard(mutex);
        if (FreeBlock* block = firstFree)
        {
            firstFree = block->next;
            --freeCount;
            return reinterpret_cast<unsigned char*>(block);
        }
    }
    // Allocates the full limit instead of the requested size, so that the block suits any later
    // request of its class.
    return static_cast<unsigned char*>(std::malloc(limit));
}

void AllocationManager::SizeClass::Reclaim(unsigned char* block)
{
    static const std::size_t enough = 4 * std::size_t{std::thread::hardware_concurrency()};
    {
        const std::lock_guard guard(mutex);
        // With 8 hardware threads, enough is 32 and up to 33 blocks stay.
        if (freeCount <= enough)
        {
            // The link is written into the released block itself, so keeping it needs no further
            // memory.
            firstFree = new (block) FreeBlock{firstFree};
            ++freeCount;
            return;
        }
    }
    std::free(block);
}

}  // namespace Vyk
