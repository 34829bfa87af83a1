#pragma once

#include <cstdint>
#include <cstdlib>
#include <memory>
#include <mutex>
#include <unordered_map>
#include <utility>

namespace Vyk
{

/// Keeps released blocks for the next ones of their size: to touch new memory takes longer than much of the
/// work on pixels. Blocks may be released by any thread, and after the pool has ended.
class BlockPool : public std::enable_shared_from_this<BlockPool>
{
public:
    /// Makes MemoryBuffer take the memory of this thread from a pool; from none when that is null.
    class Use
    {
    public:
        explicit Use(BlockPool* pool) : previous_(std::exchange(current_, pool)) {}
        Use(const Use&) = delete;
        Use& operator=(const Use&) = delete;
        ~Use() { current_ = previous_; }

    private:
        BlockPool* previous_;
    };

    static BlockPool* Current() { return current_; }

    /// For those who touch only a part of each block: lays the next ones so that the same memory serves the
    /// parts that begin at this share of their block, from 0 to 1. The rest takes none.
    void SetTouchedShare(double share) { touchedShare_ = share; }

    /// Null when there is no memory.
    std::shared_ptr<unsigned char> Allocate(std::uint64_t size);

private:
    struct Free
    {
        void operator()(unsigned char* block) const { std::free(block); }
    };
    using Block = std::unique_ptr<unsigned char, Free>;

    Block Take(std::uint64_t room);
    void Keep(std::uint64_t room, Block block) noexcept;

    static thread_local BlockPool* current_;

    double touchedShare_ = 0;
    std::mutex mutex_;
    std::unordered_multimap<std::uint64_t, Block> released_;
};

}  // namespace Vyk
