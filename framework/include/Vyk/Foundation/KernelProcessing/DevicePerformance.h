#pragma once

#include <Vyk/Foundation/KernelProcessing/OpenCL/DeviceInfo.h>

namespace Vyk::Foundation::KernelProcessing
{

// These measure how fast memory is copied, in 10^9 bytes per second, read and written bytes both counted.
// 0.0 means that nothing could be measured.

/// The best of 1 to maxThreads threads, each of which takes 128 MiB meanwhile.
VYK_API double GetCPUPerformance(int maxThreads);

/// Takes 128 MiB of the device meanwhile.
VYK_API double GetOpenCLDevicePerformance(const VykCL::DeviceInfo& device);

}  // namespace Vyk::Foundation::KernelProcessing
