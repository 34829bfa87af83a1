/*
 * Hands out room for a whole frame and points the caller at an address chosen so that the tile
 * starts on a large-page boundary. A frame is taken again once only the list owns it.
 */
#include "Foundation/Memory/TileMemory.h"

#include "Foundation/Memory/LargeMemory.h"

#include <algorithm>
#include <atomic>
#include <limits>

namespace Vyk
{

std::shared_ptr<unsigned char> TileMemory::Allocate(std::uint64_t size)
{
    constexpr std::uint64_t kCacheLine = 64;
    if (size > std::numeric_limits<std::uint64_t>::max() / 4) return nullptr;
    auto frame = std::ranges::find_if(frames_, [size](const Frame& candidate) {
        return candidate.size == size && candidate.memory.use_count() == 1;
    });
    std::atomic_thread_fence(std::memory_order_acquire);  // after the last use by another thread
    if (frame == frames_.end())
    {
        // Room on either side of the middle, where all tiles begin.
        std::shared_ptr<unsigned char> memory = TakeSharedMemory(2 * size + kLargePageSize);
        if (!memory) return nullptr;
        frame = frames_.insert(frame, {size, std::move(memory)});
    }
    unsigned char* middle = frame->memory.get() + size;
    middle += -reinterpret_cast<std::uintptr_t>(middle) % kLargePageSize;
    const auto before = static_cast<std::uint64_t>(start_ * static_cast<double>(size));
    // Shares ownership of the whole frame but points inside it. With size 6400 and a start of 0.5,
    // before is 3200, or 50 cache lines, so the block begins 3200 bytes ahead of middle.
    return {frame->memory, middle - before / kCacheLine * kCacheLine};
}

}  // namespace Vyk
