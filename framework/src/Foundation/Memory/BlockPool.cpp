/*
 * Lends out blocks from memory that is kept by exact size after its release. Allocate takes a
 * little over twice the requested size and places the block around an aligned middle. The returned
 * pointer owns a Loan, whose destructor passes the memory to Keep, or frees it if the pool has
 * ended.
 */
#include "Foundation/Memory/BlockPool.h"

#include "Foundation/Memory/Pages.h"

#include <cstdlib>
#include <limits>
#include <new>

#include <sys/mman.h>

namespace Vyk
{

namespace
{

constexpr std::uint64_t kCacheLine = 64;
constexpr std::uint64_t kLargePageSize = 2 * 1024 * 1024;

/// Larger memory doesn't come from the heap, which touches its ends: faults hold up the other threads.
constexpr std::uint64_t kLargestFromHeap = 2 * kLargePageSize;

}  // namespace

/// Gives the memory back to the pool, if that is still there.
class BlockPool::Loan
{
public:
    Loan(std::weak_ptr<BlockPool> pool, Memory memory) : pool_(std::move(pool)), memory_(std::move(memory)) {}
    Loan(const Loan&) = delete;
    Loan& operator=(const Loan&) = delete;
    ~Loan()
    {
        // Locking keeps the pool alive during Keep. If it has ended, memory_ frees itself as a
        // member.
        if (const std::shared_ptr<BlockPool> pool = pool_.lock()) pool->Keep(std::move(memory_));
    }

private:
    std::weak_ptr<BlockPool> pool_;
    Memory memory_;
};

void BlockPool::Free::operator()(unsigned char* start) const
{
    // Must test the same limit as Take, since this alone tells heap memory from mapped memory.
    if (size <= kLargestFromHeap)
        std::free(start);
    else
        munmap(start, size);
}

std::shared_ptr<unsigned char> BlockPool::Allocate(std::uint64_t size)
{
    // Room to lay the block on either side of a middle.
    if (size > std::numeric_limits<std::uint64_t>::max() / 4) return nullptr;
    const std::uint64_t alignment = size < kLargePageSize ? kCacheLine : kLargePageSize;
    Memory memory = Take(2 * size + alignment);
    if (!memory) return nullptr;
    unsigned char* middle = memory.get() + size;
    // Moves up to the next multiple of the alignment: address 100 with alignment 64 gets 28 more
    // and becomes 128. The extra alignment in the request covers this step.
    middle += -reinterpret_cast<std::uintptr_t>(middle) % alignment;
    // Whole cache lines only, so the block stays aligned to one. For a share of 0.25 and a size of
    // 1000, 250 becomes 192: the block starts 192 bytes before the middle, and its touched part
    // begins 58 bytes after it.
    const std::uint64_t before = static_cast<std::uint64_t>(touchedShare_ * size) / kCacheLine * kCacheLine;
    return {std::make_shared<Loan>(weak_from_this(), std::move(memory)), middle - before};
}

BlockPool::Memory BlockPool::Take(std::uint64_t size)
{
    {
        const std::lock_guard guard(mutex_);
        // Only memory of exactly this size matches; without any, the node is empty.
        if (const auto node = released_.extract(size)) return std::move(node.mapped());
    }
    if (size <= kLargestFromHeap) return Memory(static_cast<unsigned char*>(std::malloc(size)), {size});
    constexpr int kFlags = MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE;
    void* const start = mmap(nullptr, size, PROT_READ | PROT_WRITE, kFlags, -1, 0);
    if (start == MAP_FAILED) return nullptr;
    AskForLargePages(start, size);
    return Memory(static_cast<unsigned char*>(start), {size});
}

// Runs inside the destructor of Loan, so a failure to grow the map must not escape.
void BlockPool::Keep(Memory memory) noexcept
{
    try
    {
        const std::uint64_t size = memory.get_deleter().size;
        const std::lock_guard guard(mutex_);
        released_.emplace(size, std::move(memory));
    }
    catch (const std::bad_alloc&)
    {
        // It is freed.
    }
}

}  // namespace Vyk
