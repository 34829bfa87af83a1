#pragma once

#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

namespace Vyk
{

/// Memory for whole frames of which only a tile is written. They are laid so that all tiles share the pages
/// of one. For one thread, but what it gives may outlive it, and be released by any other.
class TileMemory
{
public:
    /// Makes MemoryBuffer take the memory of this thread from here, or as always when that is null.
    class Use
    {
    public:
        explicit Use(TileMemory* memory) : previous_(std::exchange(current_, memory)) {}
        Use(const Use&) = delete;
        Use& operator=(const Use&) = delete;
        ~Use() { current_ = previous_; }

    private:
        TileMemory* previous_;
    };

    static TileMemory* Current() { return current_; }

    /// At which share of its frame the next tile begins, from 0 to 1.
    void SetStart(double share) { start_ = share; }

    /// Null when there is no memory.
    std::shared_ptr<unsigned char> Allocate(std::uint64_t size);

private:
    struct Frame
    {
        std::uint64_t size;
        std::shared_ptr<unsigned char> memory;
    };

    static inline thread_local TileMemory* current_ = nullptr;

    double start_ = 0;
    std::vector<Frame> frames_;
};

}  // namespace Vyk
