#pragma once

#include "Foundation/Memory/LargeMemory.h"
#include "Support/TemporaryFolder.h"

#include <fstream>
#include <string>

#include <malloc.h>

namespace VykTest
{

/// The most bytes that the process held since the last restart.
inline long GetPeakMemory()
{
    const std::string name = "VmHWM:";
    const std::string status = ReadFile("/proc/self/status");
    return 1024 * std::stol(status.substr(status.find(name) + name.size()));
}

/// Answers what the process holds now.
inline long RestartPeakMemory()
{
    std::ofstream("/proc/self/clear_refs") << "5";
    return GetPeakMemory();
}

/// How many more bytes the process holds while it does the work, at most.
template <class Work>
long MeasurePeakMemory(const Work& work)
{
    // What was freed before would serve again.
    Vyk::KeepReturnedMemory(false);
    Vyk::KeepReturnedMemory(true);
    malloc_trim(0);
    const long before = RestartPeakMemory();
    work();
    return GetPeakMemory() - before;
}

}  // namespace VykTest
