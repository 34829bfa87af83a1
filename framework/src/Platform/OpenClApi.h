#pragma once

#define CL_TARGET_OPENCL_VERSION 120
#define CL_USE_DEPRECATED_OPENCL_1_1_APIS
#include <CL/cl.h>
#include <CL/cl_ext.h>

// clang-format off
#define VYK_OPENCL_FUNCTIONS(X) \
    X(clGetPlatformIDs) X(clGetPlatformInfo) X(clGetDeviceIDs) X(clGetDeviceInfo) \
    X(clCreateContext) X(clReleaseContext) X(clCreateCommandQueue) X(clReleaseCommandQueue) X(clFinish) \
    X(clCreateBuffer) X(clCreateImage2D) X(clReleaseMemObject) \
    X(clGetMemObjectInfo) X(clGetImageInfo) X(clGetSupportedImageFormats) \
    X(clCreateProgramWithSource) X(clCreateProgramWithBinary) X(clReleaseProgram) \
    X(clBuildProgram) X(clGetProgramInfo) X(clGetProgramBuildInfo) \
    X(clCreateKernel) X(clReleaseKernel) X(clSetKernelArg) X(clGetKernelInfo) X(clGetKernelWorkGroupInfo) \
    X(clRetainEvent) X(clReleaseEvent) X(clWaitForEvents) X(clGetEventProfilingInfo) \
    X(clEnqueueReadBuffer) X(clEnqueueWriteBuffer) X(clEnqueueReadBufferRect) X(clEnqueueWriteBufferRect) \
    X(clEnqueueReadImage) X(clEnqueueWriteImage) X(clEnqueueCopyBuffer) X(clEnqueueNDRangeKernel) \
    X(clEnqueueBarrier) X(clEnqueueBarrierWithWaitList) X(clEnqueueWaitForEvents)
// clang-format on

namespace Vyk
{

/// The functions of the OpenCL loader. It is not linked, so that the library also loads where there is none.
struct OpenClApi
{
#define VYK_OPENCL_ENTRY(name) decltype(&::name) name;
    VYK_OPENCL_FUNCTIONS(VYK_OPENCL_ENTRY)
#undef VYK_OPENCL_ENTRY
};

/// No entry is null: a function that is missing answers null or, like a loader without drivers,
/// CL_PLATFORM_NOT_FOUND_KHR. The loader stays open for good, since drivers leave threads behind.
OpenClApi OpenOpenClLoader(const char* fileName);

/// The system's loader. The first call opens it and starts the drivers.
OpenClApi& OpenCl();

}  // namespace Vyk
