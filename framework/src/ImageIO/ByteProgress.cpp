/*
 * Adds up byte counts and turns them into steps of a Progress, holding back steps that are too
 * small.
 */
#include "ImageIO/ByteProgress.h"

#include <Vyk/Foundation/Threads/Progress.h>

#include <algorithm>

namespace Vyk
{

ByteProgress::ByteProgress(Progress* progress, std::uint64_t expectedBytes)
    : progress_(expectedBytes > 0 ? progress : nullptr), expectedBytes_(expectedBytes)
{
}

void ByteProgress::Add(std::uint64_t byteCount)
{
    byteCount_ += byteCount;
    if (IsCaller()) Do();
}

void ByteProgress::Do()
{
    constexpr double kShare = 0.95;
    constexpr double kStep = 0.01;
    if (!progress_) return;
    const double part = static_cast<double>(byteCount_) / static_cast<double>(expectedBytes_);
    // Half of the expected bytes aims at 0.95 * 0.5 = 0.475. Surplus bytes are capped, and a small
    // remainder waits for the next call.
    const double delta = kShare * std::min(part, 1.0) - reported_;
    if (delta < kStep) return;
    reported_ += delta;
    progress_->AddCurrentProgress(delta);
}

}  // namespace Vyk
