#include <Vyk/Foundation/KernelProcessing/OpenCL/Library.h>

#include "Foundation/KernelProcessing/OpenCL/Driver.h"
#include "Foundation/Log/FrameworkLog.h"

#include <atomic>
#include <chrono>

namespace VykCL
{

namespace
{

constinit std::atomic<bool> hasError = false;

std::string StatusName(cl_int status)
{
    switch (status)
    {
        case CL_DEVICE_NOT_FOUND: return "Device Not Found";
        case CL_DEVICE_NOT_AVAILABLE: return "Device Not Available";
        case CL_COMPILER_NOT_AVAILABLE: return "Compiler Not Available";
        case CL_MEM_OBJECT_ALLOCATION_FAILURE: return "Memory Object Allocation Failure";
        case CL_OUT_OF_RESOURCES: return "Out of Resources";
        case CL_OUT_OF_HOST_MEMORY: return "Out of Host Memory";
        case CL_PROFILING_INFO_NOT_AVAILABLE: return "Profiling Information Not Available";
        case CL_MEM_COPY_OVERLAP: return "Memory Copy Overlap";
        case CL_IMAGE_FORMAT_MISMATCH: return "Image Format Mismatch";
        case CL_IMAGE_FORMAT_NOT_SUPPORTED: return "Image Format Not Supported";
        case CL_BUILD_PROGRAM_FAILURE: return "Build Program Failure";
        case CL_MAP_FAILURE: return "Map Failure";
        case CL_INVALID_VALUE: return "Invalid Value";
        case CL_INVALID_DEVICE_TYPE: return "Invalid Device Type";
        case CL_INVALID_PLATFORM: return "Invalid Platform";
        case CL_INVALID_DEVICE: return "Invalid Device";
        case CL_INVALID_CONTEXT: return "Invalid Context";
        case CL_INVALID_QUEUE_PROPERTIES: return "Invalid Queue Properties";
        case CL_INVALID_COMMAND_QUEUE: return "Invalid Command Queue";
        case CL_INVALID_HOST_PTR: return "Invalid Host Pointer";
        case CL_INVALID_MEM_OBJECT: return "Invalid Memory Object";
        case CL_INVALID_IMAGE_FORMAT_DESCRIPTOR: return "Invalid Image Format Descriptor";
        case CL_INVALID_IMAGE_SIZE: return "Invalid Image Size";
        case CL_INVALID_SAMPLER: return "Invalid Sampler";
        case CL_INVALID_BINARY: return "Invalid Binary";
        case CL_INVALID_BUILD_OPTIONS: return "Invalid Build Options";
        case CL_INVALID_PROGRAM: return "Invalid Program";
        case CL_INVALID_PROGRAM_EXECUTABLE: return "Invalid Program Executable";
        case CL_INVALID_KERNEL_NAME: return "Invalid Kernel Name";
        case CL_INVALID_KERNEL_DEFINITION: return "Invalid Kernel Definition";
        case CL_INVALID_KERNEL: return "Invalid Kernel";
        case CL_INVALID_ARG_INDEX: return "Invalid Argument Index";
        case CL_INVALID_ARG_VALUE: return "Invalid Argument Value";
        case CL_INVALID_ARG_SIZE: return "Invalid Argument Size";
        case CL_INVALID_KERNEL_ARGS: return "Invalid Kernel Arguments";
        case CL_INVALID_WORK_DIMENSION: return "Invalid Work Dimension";
        case CL_INVALID_WORK_GROUP_SIZE: return "Invalid Work Group Size";
        case CL_INVALID_WORK_ITEM_SIZE: return "Invalid Work Item Size";
        case CL_INVALID_GLOBAL_OFFSET: return "Invalid Global Offset";
        case CL_INVALID_EVENT_WAIT_LIST: return "Invalid Event Wait List";
        case CL_INVALID_EVENT: return "Invalid Event";
        case CL_INVALID_OPERATION: return "Invalid Operation";
        case CL_INVALID_GL_OBJECT: return "Invalid GL Object";
        case CL_INVALID_BUFFER_SIZE: return "Invalid Buffer Size";
        case CL_INVALID_MIP_LEVEL: return "Invalid MIP Level";
        case CL_INVALID_GLOBAL_WORK_SIZE: return "Invalid Global Work Size";
        default: return fmt::format("Unknown OpenCL Error ({})", status);
    }
}

template <class Query, class Handle>
bool ReadText(const char* function, Query query, Handle handle, cl_uint property, std::string& value)
{
    const void* address = handle;
    std::size_t size = 0;
    if (const cl_int status = query(handle, property, 0, nullptr, &size); status < 0)
        return Vyk::FailFmt(
            "{}::{} Cannot get param_value_size for information #{} on platform {} : error {}.", function,
            __LINE__, property, address, status);
    std::string text(size, '\0');
    if (const cl_int status = query(handle, property, size, text.data(), nullptr); status < 0)
        return Vyk::FailFmt("{}::{} Cannot get information #{} on platform {} : error {}.", function,
                            __LINE__, property, address, status);
    value = text.c_str();
    return true;
}

}  // namespace

bool Library::CheckStatus(std::int32_t status, const char* file, int line, const char* function)
{
    if (status >= 0) return true;
    Vyk::LogErrorFmt("{}:{} - OpenCL error in function {} : {}", file, line, function, StatusName(status));
    hasError.store(true, std::memory_order_relaxed);
    return false;
}

bool Library::OpenclHasError() { return hasError.load(std::memory_order_relaxed); }
void Library::ResetOpenclError() { hasError.store(false, std::memory_order_relaxed); }

bool Library::GetDeviceInfo(cl_device_id device, std::uint32_t property, std::string& value)
{
    return ReadText("VykCL::Library::GetDeviceInfo", OpenCl().clGetDeviceInfo, device, property, value);
}

bool Library::GetPlatformInfo(cl_platform_id platform, std::uint32_t property, std::string& value)
{
    return ReadText("VykCL::Library::GetPlatformInfo", OpenCl().clGetPlatformInfo, platform, property, value);
}

double GetRealTime()
{
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

}  // namespace VykCL
