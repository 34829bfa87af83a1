/*
 * Serves buffers from size classes and keeps released blocks in a queue per class for reuse.
 */
#include "Foundation/AllocationManager.h"

#include <algorithm>
#include <cstdlib>
#include <thread>

namespace Vyk
{

namespace
{

/// Smaller blocks are not worth keeping.
constexpr std::uint64_t kLargestUnrecycledSize = 4096;

std::shared_ptr<unsigned char> AllocateFreed(std::uint64_t size)
{
    return {static_cast<unsigned char*>(std::malloc(size)), std::free};
}

}  // namespace

AllocationManager& AllocationManager::Instance()
{
    // Never destroyed: buffers may be released while the process ends.
    static AllocationManager& instance = *new AllocationManager;
    return instance;
}

std::shared_ptr<unsigned char> AllocationManager::Allocate(std::uint64_t size, bool recycle)
{
    // The limits ascend, so the first match is the tightest: 100000 bytes get a block of 131072.
    // Requests above 8 MiB get their exact size and are never kept.
    const auto sizeClass =
        std::ranges::find_if(sizeClasses_, [&](const SizeClass& c) { return size <= c.limit; });
    if (sizeClass == sizeClasses_.end()) return AllocateFreed(size);

    unsigned char* block = nullptr;
    // Allocates the full limit, not the size asked for, so the block can later serve any request
    // of its class.
    if (!sizeClass->freeBlocks.try_pop(block))
        block = static_cast<unsigned char*>(std::malloc(sizeClass->limit));
    if (!block) return nullptr;
    if (!recycle || size <= kLargestUnrecycledSize) return {block, std::free};
    // The deleter refers to the size class, which therefore must outlive every buffer.
    return {block, [&kept = *sizeClass](unsigned char* released) { Reclaim(kept, released); }};
}

void AllocationManager::Reclaim(SizeClass& sizeClass, unsigned char* block)
{
    const std::size_t mostKept = 4 * std::size_t{std::thread::hardware_concurrency()};
    // Other threads may change the queue meanwhile, so this bound is approximate.
    if (sizeClass.freeBlocks.unsafe_size() > mostKept)
        std::free(block);
    else
        sizeClass.freeBlocks.push(block);
}

}  // namespace Vyk
