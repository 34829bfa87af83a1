#include "Foundation/KernelProcessing/OpenCL/Driver.h"

#include <Vyk/Foundation/KernelProcessing/OpenCL/Library.h>

#include "Foundation/Log/FunctionName.h"

#include <algorithm>

namespace VykCL
{

namespace
{

constexpr cl_uint kMaxIds = 10;

/// The count may exceed the room, and means nothing after a failure.
template <class Id, class Query>
cl_int ListIds(std::vector<Id>& ids, Query query)
{
    ids.assign(kMaxIds, nullptr);
    cl_uint count = 0;
    const cl_int status = query(ids.data(), &count);
    ids.resize(status < 0 ? 0 : std::min(count, kMaxIds));
    return status;
}

}  // namespace

bool ReportFailure(cl_int status, const std::source_location& caller)
{
    return Library::CheckStatus(status, caller.file_name(), static_cast<int>(caller.line()),
                                Vyk::FunctionNameFromSignature(caller.function_name()).c_str());
}

cl_int ListPlatformIds(std::vector<cl_platform_id>& platforms)
{
    return ListIds(platforms, [](cl_platform_id* ids, cl_uint* count) {
        return OpenCl().clGetPlatformIDs(kMaxIds, ids, count);
    });
}

cl_int ListDeviceIds(cl_platform_id platform, std::vector<cl_device_id>& devices)
{
    return ListIds(devices, [platform](cl_device_id* ids, cl_uint* count) {
        return OpenCl().clGetDeviceIDs(platform, CL_DEVICE_TYPE_ALL, kMaxIds, ids, count);
    });
}

}  // namespace VykCL
