#include "Foundation/Memory/Pages.h"

#include <cstddef>
#include <cstdlib>

#include <sys/mman.h>

namespace Vyk
{

namespace
{

constexpr std::uint64_t kLargePageSize = 2 * 1024 * 1024;

/// For the whole pages inside.
void Advise(void* block, std::uint64_t size, std::uint64_t pageSize, int advice)
{
    const std::uint64_t gap = -reinterpret_cast<std::uintptr_t>(block) % pageSize;
    if (size >= gap + pageSize)
        madvise(static_cast<std::byte*>(block) + gap, (size - gap) / pageSize * pageSize, advice);
}

}  // namespace

void* AllocateBlock(std::uint64_t size)
{
    // Smaller blocks would leave too many gaps in the heap.
    constexpr std::uint64_t kSmallestAligned = 8 * kLargePageSize;
    if (size < kSmallestAligned)
    {
        void* const block = std::malloc(size);
        if (block) AskForLargePages(block, size);
        return block;
    }
    // The end gets a large page too where that adds little.
    const std::uint64_t gap = -size % kLargePageSize;
    const std::uint64_t fullSize = size + (gap <= size / 16 ? gap : 0);
    void* block = nullptr;
    if (fullSize < size || posix_memalign(&block, kLargePageSize, fullSize) != 0) return nullptr;
    AskForLargePages(block, fullSize);
    return block;
}

std::shared_ptr<unsigned char> AllocateSharedBlock(std::uint64_t size)
{
    return {static_cast<unsigned char*>(AllocateBlock(size)), std::free};
}

void KeepFreedMemory()
{
    constexpr std::size_t kLargestThatCounts = 32 * 1024 * 1024 - 64 * 1024;
    void* volatile block = std::malloc(kLargestThatCounts);  // else the compiler leaves both calls out
    std::free(block);
}

void AskForLargePages(void* block, std::uint64_t size) { Advise(block, size, kLargePageSize, MADV_HUGEPAGE); }

/// To release a part of a large page would split it, and its small pages cost more when they are used again.
void ReleasePages(void* block, std::uint64_t size) { Advise(block, size, kLargePageSize, MADV_DONTNEED); }

}  // namespace Vyk
