#pragma once

#include <atomic>

#include <sched.h>

namespace Vyk
{

/// The processor that a thread works on for us. The system wakes a thread on an idle one only if that shares
/// a cache with the thread's last one, and some virtual machines do not tell which do. There, threads would
/// share a processor for milliseconds while others are idle, so each claims one of its own. Elsewhere this
/// does nothing.
class ProcessorClaim
{
public:
    static ProcessorClaim& OfThisThread();

    /// Claims the one that the thread runs on, unless another has.
    void Hold();
    bool IsHeld() const { return processor_ >= 0; }
    void Release();

    void BeforeSleep();

    /// For a thread that has woken, and waits for no lock any more: the system would choose where it goes on.
    void AllowToMove();

    /// Called by another thread, which wakes this one next. Does nothing when this one does not sleep.
    void WakeOnIdleProcessor();

private:
    constexpr ProcessorClaim() = default;

    pid_t process_ = 0;
    pid_t thread_ = 0;
    bool isNeeded_ = false;
    int processor_ = -1;
    int boundTo_ = -1;
    cpu_set_t allowed_{};             // before it was bound
    std::atomic<int> sleepsOn_ = -1;  // negative while awake
};

}  // namespace Vyk
