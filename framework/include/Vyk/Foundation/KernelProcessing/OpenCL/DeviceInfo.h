#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

namespace VykCL
{

/// Holds no handle: the two indices find the device again.
struct DeviceInfo
{
    std::int32_t platformIndex = 0;
    std::string platformName;
    std::string platformVendor;
    std::string platformVersion;
    std::int32_t deviceIndex = 0;
    std::uint64_t deviceType = 0;  ///< 2 CPU, 4 GPU, 8 accelerator
    std::string deviceName;
    std::string spareText;
    std::string driverVersion;
    std::string extensions;
    std::uint32_t maxComputeUnits = 0;
    std::uint32_t maxClockFrequency = 0;  ///< MHz
    std::uint64_t globalMemSize = 0;
    std::uint64_t maxMemAllocSize = 0;
    std::uint64_t localMemSize = 0;
    std::size_t maxWorkGroupSize = 0;
    std::uint32_t maxWorkItemDimensions = 0;
    std::size_t maxWorkItemSizes[3] = {};
    std::uint32_t nvComputeCapabilityMajor = 0;
    std::uint32_t nvComputeCapabilityMinor = 0;
    std::uint32_t nvRegistersPerBlock = 0;
};

/// The devices that are available and have a compiler, kernels and images, among the first 10 of the first 10
/// platforms. A machine without OpenCL gives true and no device; false means that no device could be listed.
///
/// The first call loads the installed drivers, which may start threads. Signal handlers stay those of the host,
/// so a kernel that divides an integer by zero on the processor ends the process, as it does in C++.
VYK_API bool ListAvailableDevices(std::vector<DeviceInfo>& devices);

/// "platform-device-driver" without white space: what a cached program binary is good for.
VYK_API bool GetDeviceSignature(const DeviceInfo& device, std::string& signature);

}  // namespace VykCL
