#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Foundation/KernelProcessing/OpenCL/Types.h>

#include <cstdint>
#include <string>

namespace VykCL
{

class VYK_API Library
{
public:
    /// A negative status is logged, sets the error flag and gives false.
    static bool CheckStatus(std::int32_t status, const char* file, int line, const char* function);

    /// One flag for the whole process; only ResetOpenclError clears it.
    static bool OpenclHasError();
    static void ResetOpenclError();

    /// Read a property that is a text. A failure is logged and leaves the value and the error flag alone.
    static bool GetDeviceInfo(cl_device_id device, std::uint32_t property, std::string& value);
    static bool GetPlatformInfo(cl_platform_id platform, std::uint32_t property, std::string& value);
};

/// Seconds since an arbitrary moment.
VYK_API double GetRealTime();

}  // namespace VykCL
