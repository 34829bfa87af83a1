#include "Foundation/Memory/BlockPool.h"

#include <new>

namespace Vyk
{

thread_local BlockPool* BlockPool::current_ = nullptr;

std::shared_ptr<unsigned char> BlockPool::Allocate(std::uint64_t size)
{
    Block block = Take(size);
    if (!block) return nullptr;
    return {block.release(), [size, weak = weak_from_this()](unsigned char* released) {
                Block owned(released);
                if (const std::shared_ptr<BlockPool> pool = weak.lock()) pool->Keep(size, std::move(owned));
            }};
}

BlockPool::Block BlockPool::Take(std::uint64_t size)
{
    {
        const std::lock_guard guard(mutex_);
        if (const auto node = released_.extract(size)) return std::move(node.mapped());
    }
    return Block(static_cast<unsigned char*>(std::malloc(size)));
}

void BlockPool::Keep(std::uint64_t size, Block block) noexcept
{
    try
    {
        const std::lock_guard guard(mutex_);
        released_.emplace(size, std::move(block));
    }
    catch (const std::bad_alloc&)
    {
        // The block is freed.
    }
}

}  // namespace Vyk
