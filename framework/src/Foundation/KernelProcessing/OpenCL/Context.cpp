#include <Vyk/Foundation/KernelProcessing/OpenCL/Context.h>
#include <Vyk/Foundation/KernelProcessing/OpenCL/Kernel.h>
#include <Vyk/Foundation/KernelProcessing/OpenCL/Library.h>
#include <Vyk/Foundation/KernelProcessing/OpenCL/MemoryObject.h>

#include "Foundation/KernelProcessing/OpenCL/Driver.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <algorithm>
#include <array>
#include <cstdio>

namespace VykCL
{

namespace
{

using Location = std::source_location;
using Triple = std::array<std::size_t, 3>;

constexpr std::size_t kMaxWorkGroupSize = 256;
constexpr Triple kNoOffset = {};

std::nullptr_t FailCreation(const char* step, cl_int status)
{
    return Vyk::FailFmt<nullptr>("{} failed {} (status: {})", "VykCL::Context::Create", step, status);
}

[[nodiscard]] bool CheckContext(const std::shared_ptr<Context>& context,
                                const Location& caller = Location::current())
{
    return context || Vyk::FailFmt("{} - invalid null context parameter",
                                   Vyk::FunctionNameFromSignature(caller.function_name()));
}

std::size_t HalvedUntilItDivides(std::size_t side, std::size_t global)
{
    while (side > 1 && global % side != 0)
        side /= 2;
    return std::max<std::size_t>(side, 1);
}

bool SmallerGroupMayDo(cl_int status)
{
    return status == CL_OUT_OF_RESOURCES || status == CL_MEM_OBJECT_ALLOCATION_FAILURE ||
           status == CL_INVALID_WORK_GROUP_SIZE;
}

Triple OriginOf(const Context::BufferRows& rows)
{
    if (rows.bufferPitch == 0) return {rows.offset, 0, 0};
    return {rows.offset % rows.bufferPitch, rows.offset / rows.bufferPitch, 0};
}

bool HasBarrierWithWaitList(cl_platform_id platform)
{
    std::string text;
    std::pair version(0, 0);
    return Library::GetPlatformInfo(platform, CL_PLATFORM_VERSION, text) &&
           std::sscanf(text.c_str(), "OpenCL %4d.%4d", &version.first, &version.second) == 2 &&
           version >= std::pair(1, 2);
}

}  // namespace

std::unique_ptr<Context> Context::Create(const DeviceInfo& device, std::uint64_t queueProperties)
{
    return Create(device.platformIndex, device.deviceIndex, queueProperties);
}

std::unique_ptr<Context> Context::Create(int platformIndex, int deviceIndex, std::uint64_t queueProperties)
{
    if (platformIndex < 0 || deviceIndex < 0) return nullptr;
    std::unique_ptr<Context> made(new (std::nothrow) Context);
    if (!made) return nullptr;

    std::vector<cl_platform_id> platforms;
    cl_int status = ListPlatformIds(platforms);
    if (platformIndex >= std::ssize(platforms)) return FailCreation("retrieving platforms ids", status);
    made->platform_ = platforms[platformIndex];

    std::vector<cl_device_id> devices;
    status = ListDeviceIds(made->platform_, devices);
    if (deviceIndex >= std::ssize(devices)) return FailCreation("retrieving devices ids", status);
    made->device_ = devices[deviceIndex];

    const cl_context_properties properties[] = {CL_CONTEXT_PLATFORM,
                                                reinterpret_cast<cl_context_properties>(made->platform_), 0};
    made->context_ = OpenCl().clCreateContext(properties, 1, &made->device_, nullptr, nullptr, &status);
    if (status < 0 || !made->context_) return FailCreation("creating context", status);

    made->queue_ = OpenCl().clCreateCommandQueue(made->context_, made->device_, queueProperties, &status);
    if (status < 0 || !made->queue_) return FailCreation("creating command queue", status);
    return made;
}

Context::~Context()
{
    if (queue_) Check(OpenCl().clReleaseCommandQueue(queue_));
    if (context_) Check(OpenCl().clReleaseContext(context_));
}

void Context::ComputeLocalWorkSize(const Kernel& kernel, const DeviceInfo& device, std::size_t globalWidth,
                                   std::size_t globalHeight, std::size_t& localWidth,
                                   std::size_t& localHeight)
{
    const bool empty = globalWidth == 0 || globalHeight == 0;
    const std::size_t items =
        empty ? 1 : std::min({device.maxWorkGroupSize, kMaxWorkGroupSize, kernel.GetWorkGroupSize()});
    localWidth =
        HalvedUntilItDivides(std::min({globalWidth, items, device.maxWorkItemSizes[0]}), globalWidth);
    localHeight =
        HalvedUntilItDivides(std::min(device.maxWorkItemSizes[1], items / localWidth), globalHeight);
}

Event Context::EnqueueKernel2D(const std::shared_ptr<Context>& context, const Kernel& kernel,
                               std::size_t globalWidth, std::size_t globalHeight, std::size_t localWidth,
                               std::size_t localHeight, const EventList& waitFor)
{
    if (!CheckContext(context)) return {};
    const auto [count, events] = waitFor.GetParams();
    const std::size_t global[] = {globalWidth, globalHeight};
    std::size_t local[] = {localWidth, localHeight};
    for (bool retry = false;; retry = true)
    {
        cl_event event = nullptr;
        const cl_int status = OpenCl().clEnqueueNDRangeKernel(context->queue_, kernel.kernel_, 2, nullptr,
                                                              global, local, count, events, &event);
        if (status >= 0) return {context, event};
        if (retry && local[0] <= 1 && local[1] <= 1)
        {
            Vyk::LogErrorFmt(
                "{} failed enqueuing kernel with a big enough work group "
                "(clEnqueueNDRangeKernel status: {}, size: {}x{})",
                VYK_FUNCTION, status, local[0], local[1]);
            return {};
        }
        if (!SmallerGroupMayDo(status))
        {
            Check(status);
            Vyk::LogErrorFmt("{} failed enqueuing kernel (status: {})", VYK_FUNCTION, status);
            return {};
        }
        for (std::size_t& side : local)
            side = std::max<std::size_t>(side / 2, 1);
        Vyk::LogDebugFmt("Enqueuing kernel failed, trying to decrease local workgroup size down to: {}x{}",
                         local[0], local[1]);
    }
}

/// The command gets the queue, and the three arguments about events that end each of OpenCL's calls.
template <class Command, class Caller>
Event Context::Enqueue(const std::shared_ptr<Context>& context, const EventList& waitFor,
                       const Caller& caller, Command command)
{
    if (!CheckContext(context, caller)) return {};
    const auto [count, events] = waitFor.GetParams();
    cl_event event = nullptr;
    if (!Check(command(context->queue_, count, events, &event), caller)) return {};
    return {context, event};
}

Event Context::EnqueueRead(const std::shared_ptr<Context>& context, const Buffer& buffer,
                           std::uint32_t blocking, std::size_t offset, std::size_t size, void* destination,
                           const EventList& waitFor)
{
    return Enqueue(context, waitFor, Location::current(), [&](cl_command_queue queue, auto... events) {
        return OpenCl().clEnqueueReadBuffer(queue, buffer.memory_, blocking, offset, size, destination,
                                            events...);
    });
}

Event Context::EnqueueWrite(const std::shared_ptr<Context>& context, const Buffer& buffer,
                            std::uint32_t blocking, std::size_t offset, std::size_t size, const void* source,
                            const EventList& waitFor)
{
    return Enqueue(context, waitFor, Location::current(), [&](cl_command_queue queue, auto... events) {
        return OpenCl().clEnqueueWriteBuffer(queue, buffer.memory_, blocking, offset, size, source,
                                             events...);
    });
}

Event Context::EnqueueRead(const std::shared_ptr<Context>& context, const Buffer& buffer,
                           std::uint32_t blocking, const BufferRows& rows, void* destination,
                           const EventList& waitFor)
{
    return Enqueue(context, waitFor, Location::current(), [&](cl_command_queue queue, auto... events) {
        return OpenCl().clEnqueueReadBufferRect(queue, buffer.memory_, blocking, OriginOf(rows).data(),
                                                kNoOffset.data(), Triple{rows.length, rows.count, 1}.data(),
                                                rows.bufferPitch, 0, rows.hostPitch, 0, destination,
                                                events...);
    });
}

Event Context::EnqueueWrite(const std::shared_ptr<Context>& context, const Buffer& buffer,
                            std::uint32_t blocking, const BufferRows& rows, const void* source,
                            const EventList& waitFor)
{
    return Enqueue(context, waitFor, Location::current(), [&](cl_command_queue queue, auto... events) {
        return OpenCl().clEnqueueWriteBufferRect(queue, buffer.memory_, blocking, OriginOf(rows).data(),
                                                 kNoOffset.data(), Triple{rows.length, rows.count, 1}.data(),
                                                 rows.bufferPitch, 0, rows.hostPitch, 0, source, events...);
    });
}

Event Context::EnqueueRead(const std::shared_ptr<Context>& context, const Image2D* image,
                           std::uint32_t blocking, std::size_t x, std::size_t y, std::size_t width,
                           std::size_t height, std::size_t hostPitch, void* destination,
                           const EventList& waitFor)
{
    if (context && !image) return {};
    return Enqueue(context, waitFor, Location::current(), [&](cl_command_queue queue, auto... events) {
        return OpenCl().clEnqueueReadImage(queue, image->memory_, blocking, Triple{x, y, 0}.data(),
                                           Triple{width, height, 1}.data(), hostPitch, 0, destination,
                                           events...);
    });
}

Event Context::EnqueueWrite(const std::shared_ptr<Context>& context, const Image2D* image,
                            std::uint32_t blocking, std::size_t x, std::size_t y, std::size_t width,
                            std::size_t height, std::size_t hostPitch, const void* source,
                            const EventList& waitFor)
{
    if (context && !image) return {};
    return Enqueue(context, waitFor, Location::current(), [&](cl_command_queue queue, auto... events) {
        return OpenCl().clEnqueueWriteImage(queue, image->memory_, blocking, Triple{x, y, 0}.data(),
                                            Triple{width, height, 1}.data(), hostPitch, 0, source, events...);
    });
}

Event Context::EnqueueCopy(const std::shared_ptr<Context>& context, std::size_t size, const Buffer& source,
                           const Buffer& destination)
{
    cl_int status = CL_SUCCESS;
    Event event = Enqueue(context, {}, Location::current(), [&](cl_command_queue queue, auto... events) {
        status =
            OpenCl().clEnqueueCopyBuffer(queue, source.memory_, destination.memory_, 0, 0, size, events...);
        return status;
    });
    if (status < 0) Vyk::LogErrorFmt("{} failed enqueuing copy (status: {})", VYK_FUNCTION, status);
    return event;
}

bool Context::EnqueueBarrier() { return Check(OpenCl().clEnqueueBarrier(queue_)); }

bool Context::EnqueueWait(const EventList& list)
{
    const auto [count, events] = list.GetParams();
    if (count == 0) return Check(CL_INVALID_VALUE);

    // Newer drivers need not have the older call, and one answers it by ending the process.
    if (HasBarrierWithWaitList(platform_))
        return Check(OpenCl().clEnqueueBarrierWithWaitList(queue_, count, events, nullptr));
    return Check(OpenCl().clEnqueueWaitForEvents(queue_, count, events));
}

bool Context::Finish() { return Check(OpenCl().clFinish(queue_)); }

bool Context::GetSupportedImageFormats(std::uint64_t memoryFlags, std::vector<cl_image_format>& formats) const
{
    formats.clear();
    const auto query = OpenCl().clGetSupportedImageFormats;
    cl_uint count = 0;
    if (!Check(query(context_, memoryFlags, CL_MEM_OBJECT_IMAGE2D, 0, nullptr, &count))) return false;
    formats.resize(count);
    return count == 0 ||
           Check(query(context_, memoryFlags, CL_MEM_OBJECT_IMAGE2D, count, formats.data(), nullptr));
}

}  // namespace VykCL
