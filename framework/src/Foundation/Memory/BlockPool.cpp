#include "Foundation/Memory/BlockPool.h"

#include "Foundation/Memory/Pages.h"

#include <algorithm>
#include <bit>
#include <limits>
#include <new>

namespace Vyk
{

namespace
{

/// The largest alignment that helps, so that what is touched takes few pages.
std::uint64_t AlignmentFor(std::uint64_t size)
{
    constexpr std::uint64_t kLargePageSize = 2 * 1024 * 1024;
    return std::bit_ceil(std::min(size, kLargePageSize));
}

}  // namespace

std::shared_ptr<unsigned char> BlockPool::Allocate(std::uint64_t size)
{
    if (size > std::numeric_limits<std::uint64_t>::max() / 4) return nullptr;
    const std::uint64_t alignment = AlignmentFor(size);
    const std::uint64_t room = (size + alignment - 1) / alignment * alignment;
    Block block = Take(room);
    if (!block) return nullptr;

    constexpr std::uint64_t kCacheLine = 64;
    const std::uint64_t before = static_cast<std::uint64_t>(touchedShare_ * size) / kCacheLine * kCacheLine;
    unsigned char* const memory = block.release();
    return {memory + room - before, [room, memory, weak = weak_from_this()](unsigned char*) {
                Block owned(memory);
                if (const std::shared_ptr<BlockPool> pool = weak.lock()) pool->Keep(room, std::move(owned));
            }};
}

/// With room on both sides of the middle.
BlockPool::Block BlockPool::Take(std::uint64_t room)
{
    {
        const std::lock_guard guard(mutex_);
        if (const auto node = released_.extract(room)) return std::move(node.mapped());
    }
    Block block(static_cast<unsigned char*>(std::aligned_alloc(AlignmentFor(room), 2 * room)));
    if (block) AskForLargePages(block.get(), 2 * room);
    return block;
}

void BlockPool::Keep(std::uint64_t room, Block block) noexcept
{
    try
    {
        const std::lock_guard guard(mutex_);
        released_.emplace(room, std::move(block));
    }
    catch (const std::bad_alloc&)
    {
        // The block is freed.
    }
}

}  // namespace Vyk
