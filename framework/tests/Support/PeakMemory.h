#pragma once

#include "Support/TemporaryFolder.h"

#include <fstream>
#include <string>

#include <malloc.h>

namespace VykTest
{

/// How many more bytes the process holds while it does the work, at most.
template <class Work>
long MeasurePeakMemory(const Work& work)
{
    const auto readPeak = [] {
        const std::string name = "VmHWM:";
        const std::string status = ReadFile("/proc/self/status");
        return 1024 * std::stol(status.substr(status.find(name) + name.size()));
    };
    malloc_trim(0);  // what was freed before would serve again
    std::ofstream("/proc/self/clear_refs") << "5";  // forgets the peak
    const long before = readPeak();
    work();
    return readPeak() - before;
}

}  // namespace VykTest
