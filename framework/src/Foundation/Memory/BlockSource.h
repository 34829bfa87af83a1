#pragma once

#include <cstdint>
#include <memory>
#include <utility>

namespace Vyk
{

/// Gives memory in another way than the heap does.
class BlockSource
{
public:
    /// Makes MemoryBuffer take the memory of this thread from a source; from the heap when that is null.
    class Use
    {
    public:
        explicit Use(BlockSource* source) : previous_(std::exchange(current_, source)) {}
        Use(const Use&) = delete;
        Use& operator=(const Use&) = delete;
        ~Use() { current_ = previous_; }

    private:
        BlockSource* previous_;
    };

    static BlockSource* Current() { return current_; }

    BlockSource() = default;
    BlockSource(const BlockSource&) = delete;
    BlockSource& operator=(const BlockSource&) = delete;
    virtual ~BlockSource() = default;

    /// Null when there is no memory.
    virtual std::shared_ptr<unsigned char> Allocate(std::uint64_t size) = 0;

private:
    static inline thread_local BlockSource* current_ = nullptr;
};

}  // namespace Vyk
