#include "Foundation/Memory/LargeMemory.h"

#include "Foundation/Math/DivideUp.h"
#include "Foundation/Threads/Forks.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <iterator>
#include <map>
#include <mutex>

#include <sys/mman.h>

namespace Vyk
{

namespace
{

constexpr std::uint64_t kPageSize = 4096;

/// To touch new memory takes longer than much of the work on pixels.
constexpr std::uint64_t kMostKept = 128 * 1024 * 1024;

#ifdef __SANITIZE_ADDRESS__
constexpr std::uint64_t kSmallest = UINT64_MAX;  // it watches the bounds of what comes from the heap
#else
constexpr std::uint64_t kSmallest = 128 * 1024;  // where the heap, too, begins to ask the system
#endif

constexpr std::uint64_t RoundDown(std::uint64_t value, std::uint64_t unit) { return value / unit * unit; }
constexpr std::uint64_t RoundUp(std::uint64_t value, std::uint64_t unit)
{
    return DivideUp(value, unit) * unit;
}

void Unmap(std::uint64_t first, std::uint64_t end) { munmap(reinterpret_cast<void*>(first), end - first); }

/// The end of new memory; 0 when there is none.
std::uint64_t MapLargePages(std::uint64_t size)
{
    const std::uint64_t room = size + kLargePageSize;
    void* const mapped = mmap(nullptr, room, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (mapped == MAP_FAILED) return 0;
    // As high as possible, where it may continue what was mapped before.
    const auto first = reinterpret_cast<std::uint64_t>(mapped);
    const std::uint64_t end = RoundDown(first + room, kLargePageSize);
    Unmap(first, end - size);
    if (end < first + room) Unmap(end, first + room);
    madvise(reinterpret_cast<void*>(end - size), size, MADV_HUGEPAGE);
    return end;
}

/// What was mapped and is not in use.
class KeptMemory
{
public:
    static KeptMemory& Instance()
    {
        // Never destroyed: memory may be returned while the process ends.
        static KeptMemory& instance = *new KeptMemory;
        return instance;
    }

    /// The start, or 0.
    std::uint64_t Take(std::uint64_t size)
    {
        const std::lock_guard guard(mutex_);
        auto range = FindSmallest(size);
        if (range == ranges_.end() && Map(size)) range = FindSmallest(size);
        if (range == ranges_.end()) return 0;
        const std::uint64_t first = range->second -= size;
        if (first == range->first) ranges_.erase(range);
        size_ -= size;
        return first;
    }

    void Return(std::uint64_t first, std::uint64_t end)
    {
        const std::lock_guard guard(mutex_);
        Keep(first, end);
        GiveBack(limit_);
    }

    void SetLimit(std::uint64_t limit)
    {
        const std::lock_guard guard(mutex_);
        limit_ = limit;
        GiveBack(limit);
    }

private:
    using Ranges = std::map<std::uint64_t, std::uint64_t>;

    KeptMemory() { LockOnFork(mutex_); }

    Ranges::iterator FindSmallest(std::uint64_t size)
    {
        // The difference is huge where the range is too small.
        const auto getRest = [size](const auto& range) { return range.second - range.first - size; };
        const auto range = std::ranges::min_element(ranges_, {}, getRest);
        return range != ranges_.end() && range->second - range->first >= size ? range : ranges_.end();
    }

    bool Map(std::uint64_t size)
    {
        // The process shall not hold what is too small beside what replaces it.
        GiveBack(size_ - std::min(size_, size));
        size = RoundUp(size, kLargePageSize);
        const std::uint64_t end = MapLargePages(size);
        if (end != 0) Keep(end - size, end);
        return end != 0;
    }

    /// Joins it with its neighbours.
    void Keep(std::uint64_t first, std::uint64_t end) noexcept
    try
    {
        if (first == end) return;
        size_ += end - first;
        if (const auto next = ranges_.find(end); next != ranges_.end())
        {
            end = next->second;
            ranges_.erase(next);
        }
        const auto next = ranges_.lower_bound(first);
        if (next != ranges_.begin() && std::prev(next)->second == first)
            std::prev(next)->second = end;
        else
            ranges_.emplace_hint(next, first, end);
    }
    catch (const std::bad_alloc&)
    {
        size_ -= end - first;
        Unmap(first, end);
    }

    /// Until no more is left than the limit, and parts of large pages: to release one would only split it.
    void GiveBack(std::uint64_t limit)
    {
        std::uint64_t start = 0;
        for (auto range = ranges_.begin(); size_ > limit && range != ranges_.end();
             range = ranges_.upper_bound(start))
        {
            start = range->first;
            const std::uint64_t stop = range->second, first = RoundUp(start, kLargePageSize);
            const std::uint64_t end =
                std::min(RoundDown(stop, kLargePageSize), first + RoundUp(size_ - limit, kLargePageSize));
            if (first >= end) continue;
            size_ -= stop - start;
            ranges_.erase(range);
            Unmap(first, end);
            Keep(start, first);
            Keep(end, stop);
        }
    }

    std::mutex mutex_;
    Ranges ranges_;           ///< the start of each, and its end
    std::uint64_t size_ = 0;  ///< of all ranges
    std::uint64_t limit_ = kMostKept;
};

}  // namespace

void* TakeMemory(std::uint64_t size) noexcept
try
{
    if (size < kSmallest) return std::malloc(size);
    if (size > PTRDIFF_MAX) return nullptr;
    return reinterpret_cast<void*>(KeptMemory::Instance().Take(RoundUp(size, kPageSize)));
}
catch (const std::bad_alloc&)
{
    return nullptr;
}

void ReturnMemory(void* memory, std::uint64_t size) noexcept
{
    if (size < kSmallest) return std::free(memory);
    const auto first = reinterpret_cast<std::uint64_t>(memory);
    if (memory) KeptMemory::Instance().Return(first, first + RoundUp(size, kPageSize));
}

std::shared_ptr<unsigned char> TakeSharedMemory(std::uint64_t size)
{
    return {static_cast<unsigned char*>(TakeMemory(size)),
            [size](unsigned char* memory) { ReturnMemory(memory, size); }};
}

void ClearMemory(void* memory, std::uint64_t size) noexcept
{
    const auto start = reinterpret_cast<std::uint64_t>(memory);
    const std::uint64_t first = RoundUp(start, kLargePageSize), end = RoundDown(start + size, kLargePageSize);
    if (first >= end) return static_cast<void>(std::memset(memory, 0, size));
    std::memset(memory, 0, first - start);
    // The system refuses this for memory that the host has locked, also after a part is cleared.
    if (madvise(reinterpret_cast<void*>(first), end - first, MADV_DONTNEED) != 0)
        std::memset(reinterpret_cast<void*>(first), 0, end - first);
    std::memset(reinterpret_cast<void*>(end), 0, start + size - end);
}

void KeepReturnedMemory(bool keeps) { KeptMemory::Instance().SetLimit(keeps ? kMostKept : 0); }

}  // namespace Vyk
