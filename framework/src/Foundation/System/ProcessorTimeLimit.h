#pragma once

#include <chrono>
#include <ctime>

namespace Vyk
{

/// Bounds the time that the thread computes, from now on. Waiting does not count.
class ProcessorTimeLimit
{
public:
    explicit ProcessorTimeLimit(std::chrono::nanoseconds allowance)
        : end_(ThreadTime() + allowance), earliestEnd_(std::chrono::steady_clock::now() + allowance)
    {
    }

    bool IsReached() const { return std::chrono::steady_clock::now() > earliestEnd_ && ThreadTime() > end_; }

private:
    static std::chrono::nanoseconds ThreadTime()
    {
        timespec time{};
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
    }

    std::chrono::nanoseconds end_;

    /// The thread cannot have used its time before this; that clock is much cheaper to read than its own.
    std::chrono::steady_clock::time_point earliestEnd_;
};

}  // namespace Vyk
