/*
 * Hands out consecutive slices of a shared block and starts a new one when the rest is too short.
 * Each slice shares ownership of its block, which lives until the last slice and whole_ have let
 * go.
 */
#include "Foundation/Memory/BlockCutter.h"

#include "Foundation/Math/DivideUp.h"
#include "Foundation/Memory/Pages.h"

#include <algorithm>

namespace Vyk
{

namespace
{

constexpr std::uint64_t kCacheLine = 64;

}  // namespace

/// With room for the alignment of the blocks.
BlockCutter::BlockCutter(std::uint64_t total)
    : capacity_(std::min<std::uint64_t>(total, 16 << 20) + kCacheLine * kCacheLine)
{
}

std::shared_ptr<unsigned char> BlockCutter::Allocate(std::uint64_t size)
{
    constexpr std::uint64_t kSmallestCapacity = 2 << 20;
    // Past this line a request is at most half the capacity, so it fits into a fresh block even
    // when rounded up.
    if (capacity_ < kSmallestCapacity || size > capacity_ / 2) return AllocateSharedBlock(size);

    const std::uint64_t length = DivideUp(size, kCacheLine) * kCacheLine;
    const std::lock_guard guard(mutex_);
    if (!whole_ || length > capacity_ - cut_)
    {
        whole_ = AllocateSharedBlock(capacity_);
        cut_ = 0;
        if (!whole_) return nullptr;
    }
    return {whole_, whole_.get() + std::exchange(cut_, cut_ + length)};
}

void BlockCutter::Reset()
{
    const std::lock_guard guard(mutex_);
    // The old cut_ does no harm: while whole_ is null, the next Allocate starts again at 0.
    whole_ = nullptr;
}

}  // namespace Vyk
