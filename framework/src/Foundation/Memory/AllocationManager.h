#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <mutex>

namespace Vyk
{

/// Gives blocks of a few fixed sizes, so that released ones can serve later requests.
class AllocationManager
{
public:
    static AllocationManager& Instance();

    /// Null when there is no memory. A recycled block comes back here instead of being freed.
    std::shared_ptr<unsigned char> Allocate(std::uint64_t size, bool recycle);

private:
    AllocationManager();

    /// What a block holds while it waits for its next use.
    struct FreeBlock
    {
        FreeBlock* next;
    };

    struct SizeClass
    {
        std::uint64_t limit;
        std::mutex mutex{};
        FreeBlock* firstFree = nullptr;
        std::size_t freeCount = 0;

        unsigned char* Take();
        void Reclaim(unsigned char* block);
    };

    std::array<SizeClass, 3> sizeClasses_{{{32 << 10}, {128 << 10}, {512 << 10}}};
};

}  // namespace Vyk
