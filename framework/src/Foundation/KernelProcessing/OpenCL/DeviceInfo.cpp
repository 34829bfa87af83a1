#include <Vyk/Foundation/KernelProcessing/OpenCL/DeviceInfo.h>
#include <Vyk/Foundation/KernelProcessing/OpenCL/Library.h>

#include "Foundation/KernelProcessing/OpenCL/Driver.h"
#include "Foundation/Log/FrameworkLog.h"

namespace VykCL
{

namespace
{

constexpr const char* kListing = "VykCL::ListAvailableDevices";

/// Drivers can take seconds to load; the log says where the time went.
class Stages
{
public:
    void Add(const char* name) { stages_.push_back({name, GetRealTime()}); }

    void Log() const
    {
        Vyk::LogDebugFmt("  total : {} sec : ListDevices", stages_.back().time - stages_.front().time);
        for (std::size_t i = 1; i < stages_.size(); ++i)
            Vyk::LogDebugFmt("stage {} : {} sec : {}", i, stages_[i].time - stages_[i - 1].time,
                             stages_[i].name);
    }

private:
    struct Stage
    {
        const char* name;
        double time;
    };
    std::vector<Stage> stages_{{"Start", GetRealTime()}};
};

template <class Value>
bool Read(cl_device_id device, cl_device_info property, Value& value)
{
    return OpenCl().clGetDeviceInfo(device, property, sizeof value, &value, nullptr) >= 0;
}

bool IsTrue(cl_device_id device, cl_device_info property)
{
    cl_bool value = CL_FALSE;
    return Read(device, property, value) && value == CL_TRUE;
}

/// Null for a device that is usable.
const char* WhyUnusable(cl_device_id device)
{
    if (!IsTrue(device, CL_DEVICE_AVAILABLE) || !IsTrue(device, CL_DEVICE_COMPILER_AVAILABLE))
        return "not available";
    cl_device_exec_capabilities capabilities = 0;
    if (!Read(device, CL_DEVICE_EXECUTION_CAPABILITIES, capabilities) || !(capabilities & CL_EXEC_KERNEL))
        return "has not the required execution capabilities";
    if (!IsTrue(device, CL_DEVICE_IMAGE_SUPPORT)) return "does not have image support capability";
    return nullptr;
}

bool ReadIdentity(cl_platform_id platform, cl_device_id device, DeviceInfo& info)
{
    return Library::GetPlatformInfo(platform, CL_PLATFORM_NAME, info.platformName) &&
           Library::GetPlatformInfo(platform, CL_PLATFORM_VENDOR, info.platformVendor) &&
           Library::GetPlatformInfo(platform, CL_PLATFORM_VERSION, info.platformVersion) &&
           Read(device, CL_DEVICE_TYPE, info.deviceType) &&
           Library::GetDeviceInfo(device, CL_DEVICE_NAME, info.deviceName) &&
           Library::GetDeviceInfo(device, CL_DRIVER_VERSION, info.driverVersion) &&
           Library::GetDeviceInfo(device, CL_DEVICE_EXTENSIONS, info.extensions);
}

bool ReadLimits(cl_device_id device, DeviceInfo& info)
{
    return Read(device, CL_DEVICE_MAX_COMPUTE_UNITS, info.maxComputeUnits) &&
           Read(device, CL_DEVICE_MAX_CLOCK_FREQUENCY, info.maxClockFrequency) &&
           Read(device, CL_DEVICE_GLOBAL_MEM_SIZE, info.globalMemSize) &&
           Read(device, CL_DEVICE_MAX_MEM_ALLOC_SIZE, info.maxMemAllocSize) &&
           Read(device, CL_DEVICE_LOCAL_MEM_SIZE, info.localMemSize) &&
           Read(device, CL_DEVICE_MAX_WORK_GROUP_SIZE, info.maxWorkGroupSize) &&
           Read(device, CL_DEVICE_MAX_WORK_ITEM_DIMENSIONS, info.maxWorkItemDimensions) &&
           Read(device, CL_DEVICE_MAX_WORK_ITEM_SIZES, info.maxWorkItemSizes);
}

bool ReadNvidiaFields(cl_device_id device, DeviceInfo& info)
{
    if (info.extensions.find("cl_nv_device_attribute_query") == std::string::npos) return true;
    return Read(device, CL_DEVICE_COMPUTE_CAPABILITY_MAJOR_NV, info.nvComputeCapabilityMajor) &&
           Read(device, CL_DEVICE_COMPUTE_CAPABILITY_MINOR_NV, info.nvComputeCapabilityMinor) &&
           Read(device, CL_DEVICE_REGISTERS_PER_BLOCK_NV, info.nvRegistersPerBlock);
}

/// Completes a record that has its indices.
bool Describe(cl_platform_id platform, cl_device_id device, DeviceInfo& info)
{
    if (const char* reason = WhyUnusable(device))
    {
        Vyk::LogInfoFmt("{}::{} OpenCL device {}::{} {}.", kListing, __LINE__, info.platformIndex,
                        info.deviceIndex, reason);
        return false;
    }
    if (!ReadIdentity(platform, device, info) || !ReadLimits(device, info) || !ReadNvidiaFields(device, info))
        return false;
    Vyk::LogInfoFmt("OpenCL: platform {}, vendor {}, version {}, type {}, name {}, driver {}",
                    info.platformName, info.platformVendor, info.platformVersion, info.deviceType,
                    info.deviceName, info.driverVersion);
    return true;
}

/// False when the platform cannot tell which devices it has.
bool AppendDevices(const std::vector<cl_platform_id>& platforms, int platform, Stages& stages,
                   std::vector<DeviceInfo>& devices)
{
    std::vector<cl_device_id> ids;
    const cl_int status = ListDeviceIds(platforms[platform], ids);
    if (status < 0)
        Vyk::LogWarningFmt("{}::{} Can't get the device IDs from plateform #{}: error {}", kListing, __LINE__,
                           platform, status);
    if (ids.empty()) return status >= 0 || status == CL_DEVICE_NOT_FOUND;

    Vyk::LogDebugFmt("{}::{} platform #{} of {}: devices #{}", kListing, __LINE__, platform, platforms.size(),
                     ids.size());
    for (int device = 0; device < std::ssize(ids); ++device)
    {
        stages.Add("VykCL::List-DeviceInfoStart");
        DeviceInfo info;
        info.platformIndex = platform;
        info.deviceIndex = device;
        if (!Describe(platforms[platform], ids[device], info)) continue;
        devices.push_back(std::move(info));
        stages.Add("VykCL::List-DeviceInfoDone");
    }
    return true;
}

}  // namespace

bool ListAvailableDevices(std::vector<DeviceInfo>& devices)
{
    Stages stages;
    devices.clear();
    stages.Add("VykCL::List-Open");

    // A loader without drivers does not count zero platforms, it fails.
    std::vector<cl_platform_id> platforms;
    if (const cl_int status = ListPlatformIds(platforms); status < 0 && status != CL_PLATFORM_NOT_FOUND_KHR)
        return Vyk::FailFmt("{}::{} Can't get the platform IDs: error {}", kListing, __LINE__, status);
    if (platforms.empty())
    {
        Vyk::LogWarningFmt("{}::{} No OpenCL platforms available.", kListing, __LINE__);
        return true;
    }

    stages.Add("VykCL::List-clGetPlatformIDs");
    bool complete = true;
    for (int platform = 0; platform < std::ssize(platforms); ++platform)
        complete &= AppendDevices(platforms, platform, stages, devices);
    stages.Add("VykCL::List-DevicesListed");
    stages.Log();
    return complete || !devices.empty();
}

bool GetDeviceSignature(const DeviceInfo& device, std::string& signature)
{
    signature = device.platformName + "-" + device.deviceName + "-" + device.driverVersion;
    std::erase_if(signature, [](char c) { return c == ' ' || (c >= '\t' && c <= '\r'); });
    return true;
}

}  // namespace VykCL
