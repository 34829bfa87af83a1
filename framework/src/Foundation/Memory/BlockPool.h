#pragma once

#include "Foundation/Memory/BlockSource.h"

#include <memory>
#include <mutex>
#include <unordered_map>

namespace Vyk
{

/// Keeps released blocks for the next ones of their size: to touch new memory takes longer than much of the
/// work on pixels. Blocks may be released by any thread, and after the pool has ended.
class BlockPool : public BlockSource, public std::enable_shared_from_this<BlockPool>
{
public:
    /// For those who touch only a part of each block: lays the next ones so that the same memory serves the
    /// parts that begin at this share of their block, from 0 to 1. The rest takes none.
    void SetTouchedShare(double share) { touchedShare_ = share; }

    std::shared_ptr<unsigned char> Allocate(std::uint64_t size) override;

private:
    struct Free
    {
        std::uint64_t size = 0;
        void operator()(unsigned char* start) const;
    };
    using Memory = std::unique_ptr<unsigned char, Free>;
    class Loan;

    Memory Take(std::uint64_t size);
    void Keep(Memory memory) noexcept;

    double touchedShare_ = 0;
    std::mutex mutex_;
    std::unordered_multimap<std::uint64_t, Memory> released_;
};

}  // namespace Vyk
