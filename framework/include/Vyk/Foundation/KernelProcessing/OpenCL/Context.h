#pragma once

#include <Vyk/Foundation/KernelProcessing/BufferRows.h>
#include <Vyk/Foundation/KernelProcessing/OpenCL/DeviceInfo.h>
#include <Vyk/Foundation/KernelProcessing/OpenCL/Event.h>

namespace VykCL
{

class Buffer;
class Image2D;
class Kernel;

/// One device with its context and one command queue. Whatever is made on it keeps it alive.
///
/// In all of VykCL, flags and properties are OpenCL's numbers. A call that fails is logged, and gives false,
/// null or an invalid event; see also Library::OpenclHasError.
class VYK_API Context
{
public:
    using BufferRows = Vyk::Foundation::KernelProcessing::BufferRows;

    static std::unique_ptr<Context> Create(const DeviceInfo& device, std::uint64_t queueProperties);
    static std::unique_ptr<Context> Create(int platformIndex, int deviceIndex, std::uint64_t queueProperties);
    Context(const Context&) = delete;
    Context& operator=(const Context&) = delete;
    ~Context();

    /// A work group of at most 256 items whose sides divide the global size. Sides are found by halving, so
    /// large odd sizes often get 1 x 1, which is slow: pad them.
    static void ComputeLocalWorkSize(const Kernel& kernel, const DeviceInfo& device, std::size_t globalWidth,
                                     std::size_t globalHeight, std::size_t& localWidth,
                                     std::size_t& localHeight);

    /// Halves the work group for as long as the device refuses its size or lacks the resources for it.
    static Event EnqueueKernel2D(const std::shared_ptr<Context>& context, const Kernel& kernel,
                                 std::size_t globalWidth, std::size_t globalHeight, std::size_t localWidth,
                                 std::size_t localHeight, const EventList& waitFor);

    static Event EnqueueRead(const std::shared_ptr<Context>& context, const Buffer& buffer,
                             std::uint32_t blocking, std::size_t offset, std::size_t size, void* destination,
                             const EventList& waitFor);
    static Event EnqueueWrite(const std::shared_ptr<Context>& context, const Buffer& buffer,
                              std::uint32_t blocking, std::size_t offset, std::size_t size,
                              const void* source, const EventList& waitFor);

    /// Neither pitch may be less than the length of the rows.
    static Event EnqueueRead(const std::shared_ptr<Context>& context, const Buffer& buffer,
                             std::uint32_t blocking, const BufferRows& rows, void* destination,
                             const EventList& waitFor);
    static Event EnqueueWrite(const std::shared_ptr<Context>& context, const Buffer& buffer,
                              std::uint32_t blocking, const BufferRows& rows, const void* source,
                              const EventList& waitFor);

    static Event EnqueueRead(const std::shared_ptr<Context>& context, const Image2D* image,
                             std::uint32_t blocking, std::size_t x, std::size_t y, std::size_t width,
                             std::size_t height, std::size_t hostPitch, void* destination,
                             const EventList& waitFor);
    static Event EnqueueWrite(const std::shared_ptr<Context>& context, const Image2D* image,
                              std::uint32_t blocking, std::size_t x, std::size_t y, std::size_t width,
                              std::size_t height, std::size_t hostPitch, const void* source,
                              const EventList& waitFor);

    static Event EnqueueCopy(const std::shared_ptr<Context>& context, std::size_t size, const Buffer& source,
                             const Buffer& destination);

    bool EnqueueBarrier();

    /// Later commands wait for the events. An empty list is an error.
    bool EnqueueWait(const EventList& events);
    bool Finish();

    /// Those of two-dimensional images.
    bool GetSupportedImageFormats(std::uint64_t memoryFlags, std::vector<cl_image_format>& formats) const;

private:
    friend class Buffer;
    friend class Image2D;
    friend class Kernel;
    friend class Program;

    Context() = default;

    template <class Command, class Caller>
    static Event Enqueue(const std::shared_ptr<Context>& context, const EventList& waitFor,
                         const Caller& caller, Command command);

    cl_platform_id platform_ = nullptr;
    cl_device_id device_ = nullptr;
    cl_context context_ = nullptr;
    cl_command_queue queue_ = nullptr;
};

}  // namespace VykCL
