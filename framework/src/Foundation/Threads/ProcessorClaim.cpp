#include "Foundation/Threads/ProcessorClaim.h"

#include <array>
#include <atomic>
#include <exception>
#include <fstream>
#include <string>

#include <unistd.h>

namespace Vyk
{

namespace
{

constinit std::array<std::atomic<bool>, CPU_SETSIZE> claimed{};

/// Those that share the last cache that the system knows: a list such as "0-7", or one number.
std::string ReadProcessorsOfCache()
{
    std::string processors;
    for (int cache = 0;; ++cache)
    {
        std::ifstream file("/sys/devices/system/cpu/cpu0/cache/index" + std::to_string(cache) +
                           "/shared_cpu_list");
        if (!std::getline(file, processors)) return processors;
    }
}

/// A thread that asks may have nobody to catch an exception.
bool SystemFindsIdleProcessors() noexcept
{
    static const bool finds = [] {
        try
        {
            return ReadProcessorsOfCache().find_first_of(",-") != std::string::npos;
        }
        catch (const std::exception&)
        {
            return true;
        }
    }();
    return finds;
}

/// Negative when unknown.
int CurrentProcessor()
{
    const int current = sched_getcpu();
    return current < CPU_SETSIZE ? current : -1;
}

bool Claim(int processor) { return !claimed[processor].exchange(true); }

/// The thread's last one, whose cache is warm, or any other. The caller's is the last choice, as it may go on
/// working. Negative when all are taken.
int ClaimProcessor(const cpu_set_t& allowed, int last)
{
    const int current = CurrentProcessor();
    const auto claim = [&](int i) { return CPU_ISSET(i, &allowed) && Claim(i); };
    if (last != current && claim(last)) return last;
    int left = CPU_COUNT(&allowed);
    for (int i = 0; left > 0; ++i)
    {
        if (!CPU_ISSET(i, &allowed)) continue;
        --left;
        if (i != current && Claim(i)) return i;
    }
    return current >= 0 && claim(current) ? current : -1;
}

bool Bind(pid_t thread, int processor)
{
    cpu_set_t one;
    CPU_ZERO(&one);
    CPU_SET(processor, &one);
    return sched_setaffinity(thread, sizeof(one), &one) == 0;
}

}  // namespace

ProcessorClaim& ProcessorClaim::OfThisThread()
{
    thread_local constinit ProcessorClaim claim;
    if (claim.thread_ == 0)
    {
        claim.isNeeded_ = !SystemFindsIdleProcessors();
        claim.process_ = getpid();
        claim.thread_ = gettid();
    }
    return claim;
}

void ProcessorClaim::Hold()
{
    const int current = isNeeded_ && !IsHeld() ? CurrentProcessor() : -1;
    if (current >= 0 && Claim(current)) processor_ = current;
}

void ProcessorClaim::Release()
{
    if (IsHeld()) claimed[processor_] = false;
    processor_ = -1;
}

void ProcessorClaim::BeforeSleep()
{
    AllowToMove();
    Release();
    if (isNeeded_) sleepsOn_ = CurrentProcessor();
}

void ProcessorClaim::AllowToMove()
{
    sleepsOn_ = -1;
    if (boundTo_ < 0) return;
    // Unless somebody else has decided meanwhile where it may run.
    cpu_set_t now;
    if (sched_getaffinity(0, sizeof(now), &now) == 0 && CPU_COUNT(&now) == 1 && CPU_ISSET(boundTo_, &now))
        sched_setaffinity(0, sizeof(allowed_), &allowed_);
    boundTo_ = -1;
}

void ProcessorClaim::WakeOnIdleProcessor()
{
    const int last = sleepsOn_.exchange(-1);
    if (last < 0) return;
    // After a fork, the threads that slept are those of the parent.
    if (getpid() != process_ || sched_getaffinity(thread_, sizeof(allowed_), &allowed_) != 0) return;
    processor_ = ClaimProcessor(allowed_, last);
    if (IsHeld() && Bind(thread_, processor_)) boundTo_ = processor_;
}

}  // namespace Vyk
