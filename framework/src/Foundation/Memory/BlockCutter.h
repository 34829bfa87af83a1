#pragma once

#include "Foundation/Memory/BlockSource.h"

#include <mutex>

namespace Vyk
{

/// Cuts blocks that live about equally long out of larger ones: alone, most are too small for large pages.
class BlockCutter : public BlockSource
{
public:
    /// All blocks together will hardly need more.
    explicit BlockCutter(std::uint64_t total);

    std::shared_ptr<unsigned char> Allocate(std::uint64_t size) override;

    /// Lets the memory go with the blocks that were cut from it.
    void Reset();

private:
    const std::uint64_t capacity_;
    std::mutex mutex_;
    std::shared_ptr<unsigned char> whole_;
    std::uint64_t cut_ = 0;
};

}  // namespace Vyk
