#pragma once

#include <chrono>

namespace Vyk
{

inline std::chrono::nanoseconds ReadSteadyClock()
{
    return std::chrono::steady_clock::now().time_since_epoch();
}

/// From now on, the time stamps of recorded calls count from this moment.
void RestartRecordOrigin();

/// By the steady clock; 0 for a moment before the origin.
std::chrono::nanoseconds TimeSinceRecordOrigin(std::chrono::nanoseconds moment);

}  // namespace Vyk
