#pragma once

#include <optional>

#include <sched.h>

namespace Vyk
{

/// A processor for a thread of ours that wakes. The system looks for an idle one only among those that share
/// a cache with the thread's last one, and some virtual machines do not tell which do. There, threads would
/// share a processor for milliseconds while others are idle, so each claims one of its own. Elsewhere this
/// does nothing.
class ProcessorClaim
{
public:
    /// For the calling thread.
    ProcessorClaim();
    ProcessorClaim(const ProcessorClaim&) = delete;
    ProcessorClaim& operator=(const ProcessorClaim&) = delete;
    ~ProcessorClaim() { Release(); }

    /// Called by another thread, which goes on working, while this one sleeps.
    void WakeOnIdleProcessor();

    /// The thread has woken, and may move on if the system finds a better place for it.
    void AllowToMove();

    void Release();

private:
    const pid_t thread_;
    int processor_ = -1;
    std::optional<cpu_set_t> allowed_;
};

}  // namespace Vyk
