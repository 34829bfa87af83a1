#pragma once

#include <cstddef>
#include <fstream>

#include <sys/resource.h>
#include <unistd.h>

namespace VykTest
{

/// Leaves the process so much memory beyond what it has. For death tests: it cannot be taken back.
inline void LimitMemory(std::size_t spareBytes)
{
    std::size_t pages = 0;
    std::ifstream("/proc/self/statm") >> pages;
    const rlim_t limit = pages * sysconf(_SC_PAGESIZE) + spareBytes;
    const rlimit limits{limit, limit};
    setrlimit(RLIMIT_AS, &limits);
}

}  // namespace VykTest
