#include "Foundation/Memory/Pages.h"

#include <cstddef>

#include <sys/mman.h>

namespace Vyk
{

namespace
{

/// For the whole pages inside.
void Advise(void* block, std::uint64_t size, std::uint64_t pageSize, int advice)
{
    const std::uint64_t gap = -reinterpret_cast<std::uintptr_t>(block) % pageSize;
    if (size >= gap + pageSize)
        madvise(static_cast<std::byte*>(block) + gap, (size - gap) / pageSize * pageSize, advice);
}

}  // namespace

void AskForLargePages(void* block, std::uint64_t size)
{
    constexpr std::uint64_t kLargePageSize = 2 * 1024 * 1024;
    Advise(block, size, kLargePageSize, MADV_HUGEPAGE);
}

void ReleasePages(void* block, std::uint64_t size)
{
    constexpr std::uint64_t kPageSize = 4096;
    Advise(block, size, kPageSize, MADV_DONTNEED);
}

}  // namespace Vyk
