/*
 * Keeps the moment from which the times of recordings count, shared by all threads through an
 * atomic.
 */
#include "Diagnostics/Recording/RecordOrigin.h"

#include <Vyk/Diagnostics/Recording/CallRecording.h>

#include <algorithm>
#include <atomic>

namespace Vyk
{

namespace
{

// Set at compile time, so it is usable before other statics are built. Until the first restart,
// times count from the steady clock's own zero.
constinit std::atomic<std::chrono::nanoseconds> recordOrigin{std::chrono::nanoseconds(0)};

}  // namespace

void RestartRecordOrigin() { recordOrigin = ReadSteadyClock(); }

std::chrono::nanoseconds TimeSinceRecordOrigin(std::chrono::nanoseconds moment)
{
    // With the origin at 500, a moment of 300 gives 0 instead of -200.
    return std::max(moment - recordOrigin.load(), std::chrono::nanoseconds(0));
}

std::chrono::nanoseconds ComputeTimePointSinceRecordOrigin()
{
    // In this order the result is never negative.
    const std::chrono::nanoseconds origin = recordOrigin;
    return ReadSteadyClock() - origin;
}

}  // namespace Vyk
