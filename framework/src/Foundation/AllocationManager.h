#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include <tbb/concurrent_queue.h>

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
    struct SizeClass
    {
        std::uint64_t limit;
        tbb::concurrent_queue<unsigned char*> freeBlocks;
    };

    static void Reclaim(SizeClass& sizeClass, unsigned char* block);

    std::array<SizeClass, 5> sizeClasses_{
        {{32 << 10, {}}, {128 << 10, {}}, {512 << 10, {}}, {2 << 20, {}}, {8 << 20, {}}}};
};

}  // namespace Vyk
