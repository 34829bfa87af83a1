#include "Foundation/Threads/ProcessorClaim.h"

#include <array>
#include <atomic>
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

bool SystemFindsIdleProcessors()
{
    static const bool finds = ReadProcessorsOfCache().find_first_of(",-") != std::string::npos;
    return finds;
}

/// Negative when all are taken.
int ClaimProcessor(const cpu_set_t& allowed)
{
    const int current = sched_getcpu();
    int left = CPU_COUNT(&allowed);
    for (int i = 0; left > 0; ++i)
    {
        if (!CPU_ISSET(i, &allowed)) continue;
        --left;
        if (i != current && !claimed[i].exchange(true)) return i;
    }
    return -1;
}

}  // namespace

ProcessorClaim::ProcessorClaim() : thread_(gettid()) {}

void ProcessorClaim::WakeOnIdleProcessor()
{
    cpu_set_t allowed;
    if (SystemFindsIdleProcessors() || gettid() == thread_ ||
        sched_getaffinity(thread_, sizeof(allowed), &allowed) != 0)
        return;
    processor_ = ClaimProcessor(allowed);
    if (processor_ < 0) return;
    cpu_set_t one;
    CPU_ZERO(&one);
    CPU_SET(processor_, &one);
    if (sched_setaffinity(thread_, sizeof(one), &one) == 0) allowed_ = allowed;
}

void ProcessorClaim::AllowToMove()
{
    if (allowed_) sched_setaffinity(thread_, sizeof(*allowed_), &*allowed_);
    allowed_.reset();
}

void ProcessorClaim::Release()
{
    if (processor_ >= 0) claimed[processor_] = false;
    processor_ = -1;
}

}  // namespace Vyk
